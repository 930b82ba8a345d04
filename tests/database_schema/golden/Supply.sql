CREATE TABLE "Area_Type" (
  "area_type" INTEGER NOT NULL PRIMARY KEY,
  "name" TEXT NOT NULL DEFAULT '',
  "notes" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Zone" (
  "zone" INTEGER NOT NULL PRIMARY KEY,
  "x" REAL NULL DEFAULT 0,
  "y" REAL NULL DEFAULT 0,
  "z" REAL NULL DEFAULT 0,
  "area_type" INTEGER NOT NULL DEFAULT 0,
  "percent_white" REAL NULL DEFAULT 0,
  "percent_black" REAL NULL DEFAULT 0,
  "hh_inc_avg" REAL NULL DEFAULT 0,
  "area" REAL NULL DEFAULT 0,
  "entertainment_area" REAL NULL DEFAULT 0,
  "industrial_area" REAL NULL DEFAULT 0,
  "institutional_area" REAL NULL DEFAULT 0,
  "mixed_use_area" REAL NULL DEFAULT 0,
  "office_area" REAL NULL DEFAULT 0,
  "other_area" REAL NULL DEFAULT 0,
  "residential_area" REAL NULL DEFAULT 0,
  "retail_area" REAL NULL DEFAULT 0,
  "school_area" REAL NULL DEFAULT 0,
  "pop_households" INTEGER NOT NULL DEFAULT 0,
  "pop_persons" INTEGER NOT NULL DEFAULT 0,
  "pop_group_quarters" INTEGER NOT NULL DEFAULT 0,
  "employment_total" INTEGER NOT NULL DEFAULT 0,
  "employment_retail" INTEGER NOT NULL DEFAULT 0,
  "employment_government" INTEGER NOT NULL DEFAULT 0,
  "employment_manufacturing" INTEGER NOT NULL DEFAULT 0,
  "employment_services" INTEGER NOT NULL DEFAULT 0,
  "employment_industrial" INTEGER NOT NULL DEFAULT 0,
  "employment_other" INTEGER NOT NULL DEFAULT 0,
  "electric_grid_transmission" INTEGER NOT NULL DEFAULT 0,
  "electricity_provider" INTEGER NOT NULL DEFAULT 0);
CREATE INDEX "Zone_zone_i"
  ON "Zone" ("zone");
CREATE TABLE "Node" (
  "node" INTEGER NOT NULL PRIMARY KEY,
  "x" REAL NULL DEFAULT 0,
  "y" REAL NULL DEFAULT 0,
  "z" REAL NULL DEFAULT 0,
  "zone" INTEGER NOT NULL DEFAULT 0);
CREATE INDEX "Node_node_i"
  ON "Node" ("node");
CREATE TABLE "Link" (
  "link" INTEGER NOT NULL PRIMARY KEY,
  "node_a" INTEGER NOT NULL DEFAULT 0,
  "node_b" INTEGER NOT NULL DEFAULT 0,
  "length" REAL NULL DEFAULT 0,
  "setback_a" REAL NULL DEFAULT 0,
  "setback_b" REAL NULL DEFAULT 0,
  "bearing_a" INTEGER NOT NULL DEFAULT 0,
  "bearing_b" INTEGER NOT NULL DEFAULT 0,
  "type" TEXT NOT NULL DEFAULT '',
  "area_type" INTEGER NOT NULL DEFAULT 0,
  "use" TEXT NOT NULL DEFAULT '',
  "grade" REAL NULL DEFAULT 0,
  "lanes_ab" INTEGER NOT NULL DEFAULT 0,
  "fspd_ab" REAL NULL DEFAULT 0,
  "cap_ab" INTEGER NOT NULL DEFAULT 0,
  "lanes_ba" INTEGER NOT NULL DEFAULT 0,
  "fspd_ba" REAL NULL DEFAULT 0,
  "cap_ba" INTEGER NOT NULL DEFAULT 0,
  "toll_counterpart" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Link_Overrides" (
  "link_change_id" INTEGER NOT NULL PRIMARY KEY,
  "link" INTEGER NOT NULL DEFAULT 0,
  "field" TEXT NOT NULL DEFAULT '',
  "data_value" INTEGER NOT NULL DEFAULT 0,
  "from_time" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Restricted_Lanes" (
  "link" INTEGER NOT NULL DEFAULT 0,
  "direction" INTEGER NOT NULL DEFAULT 0,
  "use" TEXT NOT NULL DEFAULT '',
  "lanes" INTEGER NOT NULL DEFAULT 0,
  "speed" REAL NULL DEFAULT 0,
  "capacity" REAL NULL DEFAULT 0);
CREATE TABLE "Toll_Pricing" (
  "link" INTEGER NOT NULL,
  "dir" INTEGER NOT NULL,
  "start_time" INTEGER NOT NULL DEFAULT 0,
  "end_time" INTEGER NOT NULL DEFAULT 0,
  "price" REAL NULL DEFAULT 0,
  "md_price" REAL NULL,
  "hd_price" REAL NULL);
CREATE TABLE "Traffic_Incident" (
  "link" INTEGER NOT NULL,
  "dir" INTEGER NOT NULL,
  "start_time" INTEGER NOT NULL DEFAULT 0,
  "end_time" INTEGER NOT NULL DEFAULT 0,
  "capacity_scale" REAL NULL DEFAULT 0);
CREATE TABLE "Transit_Agencies" (
  "agency_id" INTEGER NOT NULL PRIMARY KEY);
CREATE TABLE "Transit_Zones" (
  "transit_zone_id" INTEGER NOT NULL PRIMARY KEY,
  "agency_id" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Transit_Routes" (
  "route_id" INTEGER NOT NULL PRIMARY KEY,
  "agency_id" INTEGER NOT NULL DEFAULT 0,
  "type" INTEGER NOT NULL DEFAULT 0,
  "seated_capacity" INTEGER NULL DEFAULT 0,
  "total_capacity" INTEGER NOT NULL DEFAULT 0,
  "design_capacity" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Transit_Fare_Attributes" (
  "fare_id" INTEGER NOT NULL PRIMARY KEY,
  "agency_id" INTEGER NOT NULL DEFAULT 0,
  "price" REAL NULL DEFAULT 0,
  "currency" TEXT NOT NULL DEFAULT '',
  "payment_method" INTEGER NOT NULL DEFAULT 0,
  "transfer" INTEGER NOT NULL DEFAULT 0,
  "transfer_duration" REAL NULL DEFAULT 0);
CREATE TABLE "Transit_Fare_Rules" (
  "fare_id" INTEGER NOT NULL,
  "route_id" INTEGER NOT NULL,
  "origin" INTEGER NOT NULL,
  "destination" INTEGER NOT NULL,
  "contains" INTEGER NOT NULL,
  CONSTRAINT "fare_id_fk"
    FOREIGN KEY ("fare_id")
    REFERENCES "Transit_Fare_Attributes" ("fare_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "route_id_fk"
    FOREIGN KEY ("route_id")
    REFERENCES "Transit_Routes" ("route_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "origin_fk"
    FOREIGN KEY ("origin")
    REFERENCES "Transit_Zones" ("transit_zone_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "destination_fk"
    FOREIGN KEY ("destination")
    REFERENCES "Transit_Zones" ("transit_zone_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "contains_fk"
    FOREIGN KEY ("contains")
    REFERENCES "Transit_Zones" ("transit_zone_id")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Transit_Stops" (
  "stop_id" INTEGER NOT NULL PRIMARY KEY,
  "agency_id" INTEGER NOT NULL DEFAULT 0,
  "zone" INTEGER NOT NULL DEFAULT 0,
  "transit_zone_id" INTEGER NOT NULL DEFAULT 0,
  "x" REAL NULL DEFAULT 0,
  "y" REAL NULL DEFAULT 0,
  "z" REAL NULL DEFAULT 0,
  "has_parking" INTEGER NOT NULL DEFAULT 0);
CREATE INDEX "Transit_Stops_stop_id_i"
  ON "Transit_Stops" ("stop_id");
CREATE TABLE "Transit_Links" (
  "transit_link" INTEGER NOT NULL PRIMARY KEY,
  "from_node" INTEGER NOT NULL,
  "to_node" INTEGER NOT NULL,
  "pattern_id" INTEGER NOT NULL,
  "length" REAL NULL DEFAULT 0,
  "type" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Transit_Walk" (
  "walk_link" INTEGER NOT NULL PRIMARY KEY,
  "from_node" INTEGER NULL,
  "to_node" INTEGER NOT NULL,
  "bearing_a" INTEGER NOT NULL DEFAULT 0,
  "bearing_b" INTEGER NOT NULL DEFAULT 0,
  "length" REAL NULL DEFAULT 0);
CREATE TABLE "Transit_Bike" (
  "bike_link" INTEGER NOT NULL PRIMARY KEY,
  "from_node" INTEGER NULL,
  "to_node" INTEGER NOT NULL,
  "bearing_a" INTEGER NOT NULL DEFAULT 0,
  "bearing_b" INTEGER NOT NULL DEFAULT 0,
  "length" REAL NULL DEFAULT 0);
CREATE TABLE "Transit_Patterns" (
  "pattern_id" INTEGER NOT NULL PRIMARY KEY,
  "route_id" INTEGER NOT NULL,
  "seated_capacity" INTEGER NULL DEFAULT 0,
  "total_capacity" INTEGER NOT NULL DEFAULT 0,
  "design_capacity" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Transit_Pattern_Links" (
  "pattern_id" INTEGER NOT NULL,
  "index" INTEGER NOT NULL DEFAULT 0,
  "transit_link" INTEGER NOT NULL);
CREATE TABLE "Transit_Pattern_Mapping" (
  "pattern_id" INTEGER NOT NULL,
  "index" INTEGER NOT NULL DEFAULT 0,
  "link" INTEGER NOT NULL DEFAULT 0,
  "dir" INTEGER NOT NULL DEFAULT 0,
  "stop_id" INTEGER NOT NULL,
  "offset" REAL NULL DEFAULT 0,
  CONSTRAINT "pattern_id_fk"
    FOREIGN KEY ("pattern_id")
    REFERENCES "Transit_Patterns" ("pattern_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "stop_id_fk"
    FOREIGN KEY ("stop_id")
    REFERENCES "Transit_Stops" ("stop_id")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Transit_Priors" (
  "pattern_id" INTEGER NOT NULL,
  "arrival_hour" REAL NULL DEFAULT 0,
  "link_id" INTEGER NOT NULL DEFAULT 0,
  "seq_num" INTEGER NOT NULL DEFAULT 0,
  "cnt" INTEGER NOT NULL DEFAULT 0,
  "alpha" REAL NULL DEFAULT 0,
  "beta" REAL NULL DEFAULT 0,
  CONSTRAINT "pattern_id_fk"
    FOREIGN KEY ("pattern_id")
    REFERENCES "Transit_Patterns" ("pattern_id")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Transit_Trips" (
  "trip_id" INTEGER NOT NULL PRIMARY KEY,
  "dir" INTEGER NULL DEFAULT 0,
  "pattern_id" INTEGER NOT NULL,
  "seated_capacity" INTEGER NOT NULL DEFAULT 0,
  "total_capacity" INTEGER NOT NULL DEFAULT 0,
  "design_capacity" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Transit_Trips_Schedule" (
  "trip_id" INTEGER NOT NULL,
  "index" INTEGER NOT NULL DEFAULT 0,
  "arrival" REAL NULL DEFAULT 0,
  "departure" REAL NULL DEFAULT 0);
CREATE TABLE "Transit_Trip_Mods" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "trip_id" INTEGER NOT NULL,
  "begin" INTEGER NULL DEFAULT 0,
  "end" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "trip_id_fk"
    FOREIGN KEY ("trip_id")
    REFERENCES "Transit_Trips" ("trip_id")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Micromobility_Agencies" (
  "agency_id" INTEGER NOT NULL PRIMARY KEY);
CREATE TABLE "Micromobility_Docks" (
  "dock_id" INTEGER NOT NULL PRIMARY KEY,
  "agency_id" INTEGER NOT NULL,
  "zone" INTEGER NULL,
  "x" REAL NULL DEFAULT 0,
  "y" REAL NULL DEFAULT 0,
  "z" REAL NULL DEFAULT 0,
  "regular_docks" INTEGER NOT NULL DEFAULT 0,
  "charging_docks" INTEGER NOT NULL DEFAULT 0,
  "has_parking" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "agency_id_fk"
    FOREIGN KEY ("agency_id")
    REFERENCES "Micromobility_Agencies" ("agency_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "zone_fk"
    FOREIGN KEY ("zone")
    REFERENCES "Zone" ("zone")
    DEFERRABLE INITIALLY DEFERRED);
CREATE INDEX "Micromobility_Docks_dock_id_i"
  ON "Micromobility_Docks" ("dock_id");
CREATE TABLE "Pocket" (
  "pocket" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "link" INTEGER NOT NULL,
  "dir" INTEGER NOT NULL,
  "type" TEXT NOT NULL DEFAULT '',
  "lanes" INTEGER NOT NULL DEFAULT 0,
  "length" REAL NULL DEFAULT 0,
  "offset" REAL NULL DEFAULT 0);
CREATE TABLE "Lane_Use" (
  "lane_use" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "link" INTEGER NOT NULL DEFAULT 0,
  "dir" INTEGER NOT NULL DEFAULT 0,
  "lanes" INTEGER NOT NULL DEFAULT 0,
  "use" INTEGER NOT NULL DEFAULT 0,
  "type" INTEGER NOT NULL DEFAULT 0,
  "min_type" INTEGER NOT NULL DEFAULT 0,
  "max_type" INTEGER NOT NULL DEFAULT 0,
  "min_trav" INTEGER NOT NULL DEFAULT 0,
  "max_trav" INTEGER NOT NULL DEFAULT 0,
  "start" REAL NULL DEFAULT 0,
  "end" REAL NULL DEFAULT 0,
  "offset" REAL NULL DEFAULT 0,
  "length" REAL NULL DEFAULT 0,
  "toll" INTEGER NOT NULL DEFAULT 0,
  "rate" REAL NULL DEFAULT 0,
  "min_delay" REAL NULL DEFAULT 0,
  "max_delay" REAL NULL DEFAULT 0);
CREATE TABLE "Connection" (
  "conn" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "link" INTEGER NOT NULL,
  "dir" INTEGER NOT NULL,
  "to_link" INTEGER NOT NULL,
  "to_dir" INTEGER NOT NULL DEFAULT 0,
  "lanes" TEXT NOT NULL DEFAULT '',
  "to_lanes" TEXT NOT NULL DEFAULT '',
  "type" TEXT NOT NULL DEFAULT '',
  "penalty" INTEGER NOT NULL DEFAULT 0,
  "speed" REAL NULL DEFAULT 0,
  "capacity" INTEGER NOT NULL DEFAULT 0,
  "in_high" INTEGER NOT NULL DEFAULT 0,
  "out_high" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Parking" (
  "zone" INTEGER NOT NULL DEFAULT 0,
  "space" INTEGER NOT NULL DEFAULT 0,
  "parking" INTEGER NOT NULL PRIMARY KEY,
  "setback" INTEGER NOT NULL DEFAULT 0,
  "walk_link" INTEGER NOT NULL,
  "link" INTEGER NOT NULL,
  "offset" REAL NULL DEFAULT 0,
  "walk_offset" REAL NULL DEFAULT 0,
  "type" TEXT NOT NULL DEFAULT '',
  "dir" INTEGER NOT NULL,
  "num_escooters" INTEGER NOT NULL DEFAULT 0,
  "close_time" INTEGER NOT NULL DEFAULT 0);
CREATE INDEX "Parking_parking_i"
  ON "Parking" ("parking");
CREATE TABLE "Parking_Rule" (
  "parking_rule" INTEGER NOT NULL PRIMARY KEY,
  "parking" INTEGER NOT NULL DEFAULT 0,
  "rule_type" INTEGER NOT NULL DEFAULT 0,
  "rule_priority" INTEGER NOT NULL DEFAULT 0,
  "min_cost" REAL NULL DEFAULT 0,
  "min_duration" REAL NULL DEFAULT 0,
  "max_duration" REAL NULL DEFAULT 0);
CREATE TABLE "Parking_Pricing" (
  "parking" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "parking_rule" INTEGER NOT NULL DEFAULT 0,
  "entry_start" INTEGER NOT NULL DEFAULT 0,
  "entry_end" INTEGER NOT NULL DEFAULT 0,
  "price" REAL NULL DEFAULT 0);
CREATE TABLE "Land_Use" (
  "land_use" TEXT NOT NULL PRIMARY KEY,
  "is_home" INTEGER NOT NULL,
  "is_work" INTEGER NOT NULL,
  "is_school" INTEGER NOT NULL,
  "is_discretionary" INTEGER NOT NULL,
  "notes" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Location" (
  "location" INTEGER NOT NULL PRIMARY KEY,
  "link" INTEGER NOT NULL,
  "dir" INTEGER NOT NULL,
  "offset" REAL NULL DEFAULT 0,
  "setback" REAL NULL DEFAULT 0,
  "zone" INTEGER NOT NULL DEFAULT 0,
  "area_type" INTEGER NOT NULL DEFAULT 0,
  "notes" TEXT NOT NULL DEFAULT '',
  "popsyn_region" INTEGER NOT NULL,
  "county" INTEGER NOT NULL DEFAULT 0,
  "x" REAL NULL DEFAULT 0,
  "y" REAL NULL DEFAULT 0,
  "avg_parking_cost" REAL NULL DEFAULT 0,
  "res_charging" REAL NULL DEFAULT 0,
  "land_use" TEXT NOT NULL DEFAULT '',
  "walk_link" INTEGER NOT NULL,
  "walk_offset" REAL NULL DEFAULT 0,
  "walk_setback" REAL NULL DEFAULT 0,
  "bike_link" INTEGER NOT NULL,
  "bike_offset" REAL NULL DEFAULT 0,
  "bike_setback" REAL NULL DEFAULT 0,
  "Stop_Flag" INTEGER NOT NULL DEFAULT 0);
CREATE INDEX "Location_location_i"
  ON "Location" ("location");
CREATE TABLE "Location_Parking" (
  "distance" REAL NULL DEFAULT 0,
  "location" INTEGER NOT NULL DEFAULT 0,
  "parking" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Location_Links" (
  "distance" REAL NULL DEFAULT 0,
  "location" INTEGER NOT NULL DEFAULT 0,
  "link" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Sensor" (
  "unit_id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "sensorType" TEXT NOT NULL DEFAULT '',
  "link" INTEGER NOT NULL DEFAULT 0,
  "dir" INTEGER NOT NULL DEFAULT 0,
  "position" REAL NULL DEFAULT 0,
  "collected_info" TEXT NOT NULL DEFAULT '',
  "logging_interval_seconds" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "RoadSideUnit" (
  "unit_id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "link" INTEGER NOT NULL,
  "dir" INTEGER NOT NULL,
  "position" REAL NULL DEFAULT 0,
  "power" REAL NULL DEFAULT 0,
  "collected_info" TEXT NOT NULL DEFAULT '',
  "logging_interval_seconds" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Sign" (
  "sign_id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "link" INTEGER NOT NULL DEFAULT 0,
  "dir" INTEGER NOT NULL DEFAULT 0,
  "sign" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Signal" (
  "signal" INTEGER NOT NULL PRIMARY KEY,
  "group" INTEGER NOT NULL DEFAULT 0,
  "times" INTEGER NOT NULL DEFAULT 0,
  "nodes" INTEGER NOT NULL DEFAULT 0,
  "type" TEXT NOT NULL DEFAULT '',
  "offset" INTEGER NOT NULL DEFAULT 0);
CREATE INDEX "Signal_signal_i"
  ON "Signal" ("signal");
CREATE TABLE "Signal_nested_records" (
  "object_id" INTEGER NOT NULL,
  "index" INTEGER NOT NULL,
  "value_start" REAL NULL DEFAULT 0,
  "value_end" REAL NULL DEFAULT 0,
  "value_timing" INTEGER NOT NULL DEFAULT 0,
  "value_phasing" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "object_id_fk"
    FOREIGN KEY ("object_id")
    REFERENCES "Signal" ("signal")
    ON DELETE CASCADE);
CREATE INDEX "Signal_nested_records_object_id_i"
  ON "Signal_nested_records" ("object_id");
CREATE INDEX "Signal_nested_records_index_i"
  ON "Signal_nested_records" ("index");
CREATE TABLE "Timing" (
  "timing_id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "signal" INTEGER NULL,
  "timing" INTEGER NOT NULL DEFAULT 0,
  "type" INTEGER NOT NULL DEFAULT 0,
  "cycle" INTEGER NOT NULL DEFAULT 0,
  "offset" INTEGER NOT NULL DEFAULT 0,
  "phases" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "signal_fk"
    FOREIGN KEY ("signal")
    REFERENCES "Signal" ("signal")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Timing_nested_records" (
  "object_id" INTEGER NOT NULL,
  "index" INTEGER NOT NULL,
  "value_phase" INTEGER NOT NULL DEFAULT 0,
  "value_barrier" INTEGER NOT NULL DEFAULT 0,
  "value_ring" INTEGER NOT NULL DEFAULT 0,
  "value_position" INTEGER NOT NULL DEFAULT 0,
  "value_minimum" INTEGER NOT NULL DEFAULT 0,
  "value_maximum" INTEGER NOT NULL DEFAULT 0,
  "value_extend" INTEGER NOT NULL DEFAULT 0,
  "value_yellow" INTEGER NOT NULL DEFAULT 0,
  "value_red" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "object_id_fk"
    FOREIGN KEY ("object_id")
    REFERENCES "Timing" ("timing_id")
    ON DELETE CASCADE);
CREATE INDEX "Timing_nested_records_object_id_i"
  ON "Timing_nested_records" ("object_id");
CREATE INDEX "Timing_nested_records_index_i"
  ON "Timing_nested_records" ("index");
CREATE TABLE "Phasing" (
  "phasing_id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "signal" INTEGER NULL,
  "phasing" INTEGER NOT NULL DEFAULT 0,
  "phase" INTEGER NOT NULL DEFAULT 0,
  "movements" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "signal_fk"
    FOREIGN KEY ("signal")
    REFERENCES "Signal" ("signal")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Phasing_nested_records" (
  "object_id" INTEGER NOT NULL,
  "index" INTEGER NOT NULL,
  "value_movement" TEXT NOT NULL DEFAULT '',
  "value_link" INTEGER NOT NULL DEFAULT 0,
  "value_dir" INTEGER NOT NULL DEFAULT 0,
  "value_to_link" INTEGER NOT NULL DEFAULT 0,
  "value_protect" TEXT NOT NULL DEFAULT '',
  CONSTRAINT "object_id_fk"
    FOREIGN KEY ("object_id")
    REFERENCES "Phasing" ("phasing_id")
    ON DELETE CASCADE);
CREATE INDEX "Phasing_nested_records_object_id_i"
  ON "Phasing_nested_records" ("object_id");
CREATE INDEX "Phasing_nested_records_index_i"
  ON "Phasing_nested_records" ("index");
CREATE TABLE "Use_Code" (
  "use_code" TEXT NOT NULL PRIMARY KEY,
  "rank" INTEGER NOT NULL DEFAULT 0,
  "routable" INTEGER NOT NULL DEFAULT 0,
  "subset_of" TEXT NOT NULL DEFAULT '',
  "superset_of" TEXT NOT NULL DEFAULT '',
  "alternative_labels" TEXT NOT NULL DEFAULT '',
  "notes" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Electricity_Grid_Transmission" (
  "Transmission_Bus_ID" INTEGER NOT NULL PRIMARY KEY,
  "name" TEXT NOT NULL DEFAULT '');
CREATE INDEX "Electricity_Grid_Transmission_Transmission_Bus_ID_i"
  ON "Electricity_Grid_Transmission" ("Transmission_Bus_ID");
CREATE TABLE "Electricity_Provider" (
  "Provider_ID" INTEGER NOT NULL PRIMARY KEY,
  "name" TEXT NOT NULL DEFAULT '',
  "fixed_fee_per_kWh" REAL NULL DEFAULT 0);
CREATE INDEX "Electricity_Provider_Provider_ID_i"
  ON "Electricity_Provider" ("Provider_ID");
CREATE TABLE "Electricity_Provider_Pricing" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "Provider_ID" INTEGER NOT NULL DEFAULT 0,
  "type" TEXT NOT NULL DEFAULT '',
  "start_seconds" INTEGER NOT NULL DEFAULT 0,
  "end_seconds" INTEGER NOT NULL DEFAULT 0,
  "unit_price" REAL NULL DEFAULT 0);
CREATE INDEX "Electricity_Provider_Pricing_Provider_ID_i"
  ON "Electricity_Provider_Pricing" ("Provider_ID");
CREATE TABLE "EV_Charging_Stations" (
  "ID" INTEGER NOT NULL PRIMARY KEY,
  "Station_Type" INTEGER NULL DEFAULT 0,
  "location" INTEGER NOT NULL DEFAULT 0,
  "zone" INTEGER NOT NULL DEFAULT 0);
CREATE INDEX "EV_Charging_Stations_ID_i"
  ON "EV_Charging_Stations" ("ID");
CREATE TABLE "EV_Charging_Station_Plugs" (
  "plug_count" INTEGER NOT NULL PRIMARY KEY,
  "Station_ID" INTEGER NOT NULL DEFAULT 0,
  "plug_type" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "EV_Charging_Station_Plug_Types" (
  "power_source" TEXT NOT NULL DEFAULT '',
  "plug_type_id" INTEGER NOT NULL PRIMARY KEY,
  "power_level" REAL NULL DEFAULT 0);
CREATE INDEX "EV_Charging_Station_Plug_Types_plug_type_id_i"
  ON "EV_Charging_Station_Plug_Types" ("plug_type_id");
CREATE TABLE "EV_Charging_Station_Service_Bays" (
  "Station_ID" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "service_bay_count" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "EV_Charging_Station_Pricing" (
  "Station_ID" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "time_hour" INTEGER NOT NULL DEFAULT 0,
  "unit_price" REAL NULL DEFAULT 0);
CREATE TABLE "Counties" (
  "county" INTEGER NULL DEFAULT 0,
  "x" REAL NULL DEFAULT 0,
  "y" REAL NULL DEFAULT 0,
  "name" TEXT NOT NULL DEFAULT '',
  "statefp" TEXT NOT NULL DEFAULT '',
  "state" TEXT NOT NULL DEFAULT '');
