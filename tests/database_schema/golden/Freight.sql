CREATE TABLE "About_Model" (
  "infoname" TEXT NOT NULL DEFAULT '',
  "infovalue" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Migrations" (
  "migration_id" TEXT NOT NULL DEFAULT '',
  "description" TEXT NOT NULL DEFAULT '',
  "applied_at" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Naics_Landuses" (
  "naics" INTEGER NULL DEFAULT 0,
  "land_use" TEXT NOT NULL DEFAULT '');
CREATE TABLE "County_Skims" (
  "county_orig" INTEGER NOT NULL DEFAULT 0,
  "county_dest" INTEGER NOT NULL DEFAULT 0,
  "gcd_miles" REAL NULL DEFAULT 0,
  "hwy_miles" REAL NULL DEFAULT 0);
CREATE TABLE "Railport" (
  "railport" INTEGER NOT NULL DEFAULT 0,
  "name" TEXT NOT NULL DEFAULT '',
  "capacity" REAL NULL DEFAULT 0,
  "x" REAL NULL DEFAULT 0,
  "y" REAL NULL DEFAULT 0);
CREATE TABLE "Railport_Locations" (
  "railport" INTEGER NOT NULL DEFAULT 0,
  "location" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Rail_Operator" (
  "rail_operator" INTEGER NOT NULL DEFAULT 0,
  "name" TEXT NOT NULL DEFAULT '',
  "short_name" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Rail_Operator_Counties" (
  "rail_operator" INTEGER NOT NULL DEFAULT 0,
  "county" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Rail_Operator_Railports" (
  "rail_operator" INTEGER NOT NULL DEFAULT 0,
  "railport" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Airport" (
  "airport" INTEGER NOT NULL DEFAULT 0,
  "x" REAL NULL DEFAULT 0,
  "y" REAL NULL DEFAULT 0,
  "name" TEXT NOT NULL DEFAULT '',
  "capacity" REAL NULL DEFAULT 0);
CREATE TABLE "Airport_Locations" (
  "airport" INTEGER NOT NULL DEFAULT 0,
  "location" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Truck_Poe" (
  "internal_county" INTEGER NOT NULL DEFAULT 0,
  "external_county" INTEGER NOT NULL DEFAULT 0,
  "location" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "International_Port" (
  "international_port" INTEGER NOT NULL DEFAULT 0,
  "name" TEXT NOT NULL DEFAULT '',
  "county" INTEGER NOT NULL DEFAULT 0,
  "x" REAL NULL DEFAULT 0,
  "y" REAL NULL DEFAULT 0,
  "imports" REAL NULL DEFAULT 0,
  "exports" REAL NULL DEFAULT 0,
  "is_rail" INTEGER NOT NULL,
  "is_air" INTEGER NOT NULL);
CREATE TABLE "International_Port_Locations" (
  "international_port" INTEGER NOT NULL DEFAULT 0,
  "location" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Establishment" (
  "establishment" INTEGER NULL DEFAULT 0,
  "firm" INTEGER NOT NULL DEFAULT 0,
  "naics" INTEGER NOT NULL DEFAULT 0,
  "county" INTEGER NOT NULL DEFAULT 0,
  "location" INTEGER NOT NULL DEFAULT 0,
  "employees" INTEGER NOT NULL DEFAULT 0,
  "medium_duty_trucks" INTEGER NOT NULL DEFAULT 0,
  "heavy_duty_trucks" INTEGER NOT NULL DEFAULT 0,
  "production" REAL NULL DEFAULT 0,
  "consumption" REAL NULL DEFAULT 0);
CREATE TABLE "Firm" (
  "firm" INTEGER NULL DEFAULT 0,
  "naics" INTEGER NOT NULL DEFAULT 0,
  "total_establishments" INTEGER NOT NULL DEFAULT 0,
  "total_employees" INTEGER NOT NULL DEFAULT 0,
  "dc_total_area" REAL NULL DEFAULT 0,
  "revenue" REAL NULL DEFAULT 0);
CREATE TABLE "Trade_Flow" (
  "trade_pair" INTEGER NULL DEFAULT 0,
  "supplier" INTEGER NOT NULL DEFAULT 0,
  "receiver" INTEGER NOT NULL DEFAULT 0,
  "commodity" INTEGER NOT NULL DEFAULT 0,
  "annual_demand" REAL NULL DEFAULT 0,
  "trade_type" INTEGER NOT NULL DEFAULT 0,
  "external_zone" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Shipment" (
  "shipment" INTEGER NULL DEFAULT 0,
  "trade_pair" INTEGER NOT NULL DEFAULT 0,
  "mode" INTEGER NOT NULL DEFAULT 0,
  "total_cost" REAL NULL DEFAULT 0,
  "shipment_size" REAL NULL DEFAULT 0,
  "order_interval" REAL NULL DEFAULT 0,
  "use_distribution" INTEGER NOT NULL,
  "is_in_simulation_day" INTEGER NOT NULL,
  "is_sampled" INTEGER NOT NULL);
CREATE TABLE "Shipment_Legs" (
  "carrier" INTEGER NOT NULL DEFAULT 0,
  "carrier_location" INTEGER NOT NULL DEFAULT 0,
  "shipment" INTEGER NOT NULL DEFAULT 0,
  "leg" INTEGER NOT NULL DEFAULT 0,
  "truckload" INTEGER NOT NULL DEFAULT 0,
  "leg_type" INTEGER NOT NULL DEFAULT 0,
  "origin_location" INTEGER NOT NULL DEFAULT 0,
  "destination_location" INTEGER NOT NULL DEFAULT 0,
  "truckload_size" REAL NULL DEFAULT 0);
CREATE TABLE "Delivery" (
  "tour" INTEGER NOT NULL DEFAULT 0,
  "leg" INTEGER NOT NULL DEFAULT 0,
  "origin_location" INTEGER NOT NULL DEFAULT 0,
  "destination_location" INTEGER NOT NULL DEFAULT 0,
  "volume" REAL NULL DEFAULT 0,
  "is_e_commerce" INTEGER NOT NULL,
  "pickup_trip" INTEGER NOT NULL,
  "off_hour_delivery" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Shipment_Delivery" (
  "shipment" INTEGER NOT NULL DEFAULT 0,
  "shipment_leg" INTEGER NOT NULL DEFAULT 0,
  "tour" INTEGER NOT NULL DEFAULT 0,
  "tour_leg" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Port_Share" (
  "port" INTEGER NOT NULL DEFAULT 0,
  "shipment" INTEGER NOT NULL DEFAULT 0,
  "leg" INTEGER NOT NULL DEFAULT 0,
  "weight" REAL NULL DEFAULT 0,
  "mode" INTEGER NOT NULL DEFAULT 0);
