CREATE TABLE "About_Model" (
  "infoname" TEXT NOT NULL PRIMARY KEY,
  "infovalue" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Migrations" (
  "migration_id" TEXT NOT NULL PRIMARY KEY,
  "description" TEXT NOT NULL DEFAULT '',
  "applied_at" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Selection" (
  "selection" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "hhold" INTEGER NOT NULL DEFAULT 0,
  "person" INTEGER NOT NULL DEFAULT 0,
  "tour" INTEGER NOT NULL DEFAULT 0,
  "trip" INTEGER NOT NULL DEFAULT 0,
  "type" INTEGER NOT NULL DEFAULT 0,
  "partition" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Household" (
  "household" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "hhold" INTEGER NOT NULL,
  "location" INTEGER NOT NULL,
  "persons" INTEGER NOT NULL DEFAULT 0,
  "workers" INTEGER NOT NULL DEFAULT 0,
  "vehicles" INTEGER NOT NULL DEFAULT 0,
  "type" INTEGER NOT NULL DEFAULT 0,
  "income" INTEGER NOT NULL DEFAULT 0,
  "bikes" INTEGER NOT NULL DEFAULT 0,
  "housing_unit_type" INTEGER NOT NULL DEFAULT 0,
  "ecom" INTEGER NOT NULL DEFAULT 0,
  "delRat" REAL NULL DEFAULT 0,
  "dispose_veh" INTEGER NOT NULL,
  "Has_Residential_Charging" INTEGER NOT NULL DEFAULT 0,
  "num_groceries" INTEGER NOT NULL DEFAULT 0,
  "num_meals" INTEGER NOT NULL DEFAULT 0,
  "time_in_home" REAL NULL DEFAULT 0);
CREATE TABLE "Person_Gaps" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "person" INTEGER NULL,
  "avg_gap" REAL NULL DEFAULT 0,
  CONSTRAINT "person_fk"
    FOREIGN KEY ("person")
    REFERENCES "Person" ("person")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Person" (
  "person" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "id" INTEGER NOT NULL DEFAULT 0,
  "school_location_id" INTEGER NOT NULL DEFAULT 0,
  "work_location_id" INTEGER NOT NULL DEFAULT 0,
  "age" INTEGER NOT NULL DEFAULT 0,
  "worker_class" INTEGER NOT NULL DEFAULT 0,
  "education" INTEGER NOT NULL DEFAULT 0,
  "industry" INTEGER NOT NULL DEFAULT 0,
  "employment" INTEGER NOT NULL DEFAULT 0,
  "gender" INTEGER NOT NULL DEFAULT 0,
  "income" INTEGER NOT NULL DEFAULT 0,
  "journey_to_work_arrival_time" INTEGER NOT NULL DEFAULT 0,
  "journey_to_work_mode" INTEGER NOT NULL DEFAULT 0,
  "journey_to_work_travel_time" INTEGER NOT NULL DEFAULT 0,
  "journey_to_work_vehicle_occupancy" INTEGER NOT NULL DEFAULT 0,
  "marital_status" INTEGER NOT NULL DEFAULT 0,
  "race" INTEGER NOT NULL DEFAULT 0,
  "school_enrollment" INTEGER NOT NULL DEFAULT 0,
  "school_grade_level" INTEGER NOT NULL DEFAULT 0,
  "work_hours" INTEGER NOT NULL DEFAULT 0,
  "telecommute_level" INTEGER NOT NULL DEFAULT 0,
  "transit_pass" INTEGER NOT NULL,
  "disability" INTEGER NOT NULL DEFAULT 0,
  "time_in_job" REAL NULL DEFAULT 0,
  "is_long_term_chooser" INTEGER NOT NULL,
  "escooter_use_level" INTEGER NOT NULL DEFAULT 0,
  "household" INTEGER NOT NULL,
  CONSTRAINT "household_fk"
    FOREIGN KEY ("household")
    REFERENCES "Household" ("household")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Fleet" (
  "fleet" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "name" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Powertrain_Type" (
  "type_id" INTEGER NOT NULL PRIMARY KEY,
  "type" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Vehicle_Class" (
  "class_id" INTEGER NOT NULL PRIMARY KEY,
  "class_type" TEXT NOT NULL DEFAULT '',
  "capacity" INTEGER NOT NULL DEFAULT 0,
  "length" REAL NULL DEFAULT 0,
  "max_speed" REAL NULL DEFAULT 0,
  "max_accel" REAL NULL DEFAULT 0,
  "max_decel" REAL NULL DEFAULT 0,
  "ev_ml_class" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Fuel_Type" (
  "type_id" INTEGER NOT NULL PRIMARY KEY,
  "type" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Automation_Type" (
  "type_id" INTEGER NOT NULL PRIMARY KEY,
  "type" TEXT NOT NULL DEFAULT '',
  "acc" INTEGER NOT NULL,
  "cacc" INTEGER NOT NULL,
  "connected_signal" INTEGER NOT NULL,
  "fully_autonomous" INTEGER NOT NULL);
CREATE TABLE "Connectivity_Type" (
  "type_id" INTEGER NOT NULL PRIMARY KEY,
  "type" TEXT NOT NULL DEFAULT '');
CREATE TABLE "EV_Features" (
  "ev_features_id" INTEGER NOT NULL PRIMARY KEY,
  "veh_class" INTEGER NULL,
  "veh_pwt" INTEGER NULL,
  "veh_fuel" INTEGER NULL,
  "veh_autolvl" INTEGER NULL,
  "veh_vintagelvl" INTEGER NULL,
  "veh_mass" REAL NULL DEFAULT 0,
  "veh_whl_roll1" REAL NULL DEFAULT 0,
  "veh_chas_fa" REAL NULL DEFAULT 0,
  "veh_chas_cd" REAL NULL DEFAULT 0,
  "veh_accelec_pwr" REAL NULL DEFAULT 0,
  "veh_fd_ratio" REAL NULL DEFAULT 0,
  "veh_eng_pwrmax" REAL NULL DEFAULT 0,
  "veh_eng_effmax" REAL NULL DEFAULT 0,
  "veh_mot_pwrmax" REAL NULL DEFAULT 0,
  "veh_mot_effmax" REAL NULL DEFAULT 0,
  "veh_mot2_pwrmax" REAL NULL DEFAULT 0,
  "veh_mot2_effmax" REAL NULL DEFAULT 0,
  "veh_ess_pwrmax" REAL NULL DEFAULT 0,
  "veh_ess_energy" REAL NULL DEFAULT 0,
  "veh_gb_nb" REAL NULL DEFAULT 0,
  "veh_gb_effmax" REAL NULL DEFAULT 0,
  CONSTRAINT "veh_class_fk"
    FOREIGN KEY ("veh_class")
    REFERENCES "Vehicle_Class" ("class_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "veh_pwt_fk"
    FOREIGN KEY ("veh_pwt")
    REFERENCES "Powertrain_Type" ("type_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "veh_fuel_fk"
    FOREIGN KEY ("veh_fuel")
    REFERENCES "Fuel_Type" ("type_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "veh_autolvl_fk"
    FOREIGN KEY ("veh_autolvl")
    REFERENCES "Automation_Type" ("type_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "veh_vintagelvl_fk"
    FOREIGN KEY ("veh_vintagelvl")
    REFERENCES "Vintage_Type" ("type_id")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Mode" (
  "mode_id" INTEGER NOT NULL PRIMARY KEY,
  "mode_description" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Vintage_Type" (
  "type_id" INTEGER NOT NULL PRIMARY KEY,
  "type" TEXT NOT NULL DEFAULT '');
CREATE TABLE "Vehicle_Type" (
  "type_id" INTEGER NOT NULL PRIMARY KEY,
  "vehicle_class" INTEGER NULL,
  "connectivity_type" INTEGER NULL,
  "powertrain_type" INTEGER NULL,
  "automation_type" INTEGER NULL,
  "fuel_type" INTEGER NULL,
  "vintage_type" INTEGER NULL,
  "ev_features_id" INTEGER NULL,
  "operating_cost_per_mile" REAL NULL DEFAULT 0,
  CONSTRAINT "vehicle_class_fk"
    FOREIGN KEY ("vehicle_class")
    REFERENCES "Vehicle_Class" ("class_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "connectivity_type_fk"
    FOREIGN KEY ("connectivity_type")
    REFERENCES "Connectivity_Type" ("type_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "powertrain_type_fk"
    FOREIGN KEY ("powertrain_type")
    REFERENCES "Powertrain_Type" ("type_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "automation_type_fk"
    FOREIGN KEY ("automation_type")
    REFERENCES "Automation_Type" ("type_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "fuel_type_fk"
    FOREIGN KEY ("fuel_type")
    REFERENCES "Fuel_Type" ("type_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "vintage_type_fk"
    FOREIGN KEY ("vintage_type")
    REFERENCES "Vintage_Type" ("type_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "ev_features_id_fk"
    FOREIGN KEY ("ev_features_id")
    REFERENCES "EV_Features" ("ev_features_id")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Vehicle" (
  "vehicle_id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "hhold" INTEGER NOT NULL DEFAULT 0,
  "parking" INTEGER NOT NULL DEFAULT 0,
  "L3_wtp" INTEGER NOT NULL DEFAULT 0,
  "L4_wtp" INTEGER NOT NULL DEFAULT 0,
  "type" INTEGER NOT NULL,
  "fleet" INTEGER NOT NULL,
  "subtype" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Activity" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "seq_num" INTEGER NOT NULL DEFAULT 0,
  "location_id" INTEGER NOT NULL DEFAULT 0,
  "start_time" REAL NULL DEFAULT 0,
  "duration" REAL NULL DEFAULT 0,
  "mode" TEXT NOT NULL DEFAULT '',
  "type" TEXT NOT NULL DEFAULT '',
  "person" INTEGER NOT NULL,
  "trip" INTEGER NOT NULL,
  "origin_id" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "person_fk"
    FOREIGN KEY ("person")
    REFERENCES "Person" ("person")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Planned_Activity" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "seq_num" INTEGER NOT NULL DEFAULT 0,
  "location_id" INTEGER NOT NULL DEFAULT 0,
  "start_time" REAL NULL DEFAULT 0,
  "duration" REAL NULL DEFAULT 0,
  "mode" TEXT NOT NULL DEFAULT '',
  "type" TEXT NOT NULL DEFAULT '',
  "person" INTEGER NOT NULL,
  "trip" INTEGER NOT NULL,
  "origin_id" INTEGER NOT NULL DEFAULT 0,
  "status" INTEGER NOT NULL DEFAULT 0,
  "plan_time" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "person_fk"
    FOREIGN KEY ("person")
    REFERENCES "Person" ("person")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Plan" (
  "plan" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "depart" REAL NULL DEFAULT 0,
  "arrive" REAL NULL DEFAULT 0,
  "activity" REAL NULL DEFAULT 0,
  "walk" REAL NULL DEFAULT 0,
  "drive" REAL NULL DEFAULT 0,
  "transit" REAL NULL DEFAULT 0,
  "wait" REAL NULL DEFAULT 0,
  "other" REAL NULL DEFAULT 0,
  "length" REAL NULL DEFAULT 0,
  "cost" REAL NULL DEFAULT 0,
  "impedance" INTEGER NOT NULL DEFAULT 0,
  "leg_mode" INTEGER NOT NULL DEFAULT 0,
  "leg_type" INTEGER NOT NULL DEFAULT 0,
  "leg_id" INTEGER NOT NULL DEFAULT 0,
  "leg_time" REAL NULL DEFAULT 0,
  "leg_length" REAL NULL DEFAULT 0,
  "leg_cost" REAL NULL DEFAULT 0,
  "leg_imp" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Traveler" (
  "traveler" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "hhold" INTEGER NOT NULL DEFAULT 0,
  "person" INTEGER NOT NULL DEFAULT 0,
  "tour" INTEGER NOT NULL DEFAULT 0,
  "trip" INTEGER NOT NULL DEFAULT 0,
  "mode" INTEGER NOT NULL DEFAULT 0,
  "time" REAL NULL DEFAULT 0,
  "distance" REAL NULL DEFAULT 0,
  "speed" REAL NULL DEFAULT 0,
  "link" INTEGER NOT NULL DEFAULT 0,
  "dir" INTEGER NOT NULL DEFAULT 0,
  "lane" INTEGER NOT NULL DEFAULT 0,
  "offset" REAL NULL DEFAULT 0,
  "route" INTEGER NOT NULL DEFAULT 0);
CREATE TABLE "Trip" (
  "trip_id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "hhold" INTEGER NOT NULL DEFAULT 0,
  "path" INTEGER NOT NULL DEFAULT 0,
  "path_multimodal" INTEGER NOT NULL DEFAULT 0,
  "tour" INTEGER NOT NULL DEFAULT 0,
  "trip" INTEGER NOT NULL DEFAULT 0,
  "start" REAL NULL DEFAULT 0,
  "end" REAL NULL DEFAULT 0,
  "duration" REAL NULL DEFAULT 0,
  "experienced_gap" REAL NULL DEFAULT 0,
  "origin" INTEGER NOT NULL DEFAULT 0,
  "destination" INTEGER NOT NULL DEFAULT 0,
  "purpose" INTEGER NOT NULL DEFAULT 0,
  "mode" INTEGER NOT NULL DEFAULT 0,
  "constraint" INTEGER NOT NULL DEFAULT 0,
  "priority" INTEGER NOT NULL DEFAULT 0,
  "vehicle" INTEGER NULL,
  "passengers" INTEGER NOT NULL DEFAULT 0,
  "type" INTEGER NOT NULL DEFAULT 0,
  "partition" INTEGER NOT NULL DEFAULT 0,
  "person" INTEGER NULL,
  "travel_distance" REAL NULL DEFAULT 0,
  "skim_travel_time" REAL NULL DEFAULT 0,
  "routed_travel_time" REAL NULL DEFAULT 0,
  "access_egress_ovtt" REAL NULL DEFAULT 0,
  "toll" REAL NULL DEFAULT 0,
  "has_artificial_trip" INTEGER NOT NULL DEFAULT 0,
  "number_of_switches" INTEGER NOT NULL DEFAULT 0,
  "request" INTEGER NOT NULL DEFAULT 0,
  "monetary_cost" REAL NULL DEFAULT 0,
  "initial_energy_level" REAL NULL DEFAULT 0,
  "final_energy_level" REAL NULL DEFAULT 0,
  CONSTRAINT "vehicle_fk"
    FOREIGN KEY ("vehicle")
    REFERENCES "Vehicle" ("vehicle_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "person_fk"
    FOREIGN KEY ("person")
    REFERENCES "Person" ("person")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Transit_Vehicle" (
  "transit_vehicle_trip" INTEGER NOT NULL PRIMARY KEY,
  "vehicle" INTEGER NULL,
  "mode" INTEGER NOT NULL DEFAULT 0,
  "Est_Departure_Time" INTEGER NOT NULL DEFAULT 0,
  "Act_Departure_Time" INTEGER NOT NULL DEFAULT 0,
  "Est_Arrival_Time" INTEGER NOT NULL DEFAULT 0,
  "Act_Arrival_Time" INTEGER NOT NULL DEFAULT 0,
  "Est_Travel_Time" INTEGER NOT NULL DEFAULT 0,
  "Act_Travel_Time" INTEGER NOT NULL DEFAULT 0,
  "Seated_Capacity" INTEGER NOT NULL DEFAULT 0,
  "Standing_Capacity" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "vehicle_fk"
    FOREIGN KEY ("vehicle")
    REFERENCES "Vehicle" ("vehicle_id")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Transit_Vehicle_links" (
  "object_id" INTEGER NOT NULL,
  "index" INTEGER NOT NULL,
  "value_transit_vehicle_trip" INTEGER NOT NULL,
  "value_transit_vehicle_stop_sequence" INTEGER NOT NULL DEFAULT 0,
  "value_link" INTEGER NOT NULL DEFAULT 0,
  "value_dir" INTEGER NOT NULL,
  "value_link_type" INTEGER NOT NULL DEFAULT 0,
  "value_Est_Arrival_Time" INTEGER NOT NULL DEFAULT 0,
  "value_Act_Arrival_Time" INTEGER NOT NULL DEFAULT 0,
  "value_Est_Departure_Time" INTEGER NOT NULL DEFAULT 0,
  "value_Act_Departure_Time" INTEGER NOT NULL DEFAULT 0,
  "value_Est_Dwell_Time" REAL NULL DEFAULT 0,
  "value_Act_Dwell_Time" REAL NULL DEFAULT 0,
  "value_Est_Travel_Time" REAL NULL DEFAULT 0,
  "value_Act_Travel_Time" REAL NULL DEFAULT 0,
  "value_Boardings" INTEGER NOT NULL DEFAULT 0,
  "value_Alightings" INTEGER NOT NULL DEFAULT 0,
  "value_Seated_Load" INTEGER NOT NULL DEFAULT 0,
  "value_Seated_Capacity" INTEGER NOT NULL DEFAULT 0,
  "value_Standing_Load" INTEGER NOT NULL DEFAULT 0,
  "value_Standing_Capacity" INTEGER NOT NULL DEFAULT 0,
  "value_start_position" REAL NULL DEFAULT 0,
  "value_exit_position" REAL NULL DEFAULT 0,
  "value_length" REAL NULL DEFAULT 0,
  "value_speed" REAL NULL DEFAULT 0,
  CONSTRAINT "object_id_fk"
    FOREIGN KEY ("object_id")
    REFERENCES "Transit_Vehicle" ("transit_vehicle_trip")
    ON DELETE CASCADE);
CREATE INDEX "Transit_Vehicle_links_object_id_i"
  ON "Transit_Vehicle_links" ("object_id");
CREATE INDEX "Transit_Vehicle_links_index_i"
  ON "Transit_Vehicle_links" ("index");
CREATE TABLE "EV_Charging" (
  "Station_ID" INTEGER NULL DEFAULT 0,
  "Location" INTEGER NOT NULL DEFAULT 0,
  "Charging_Fleet_Type" TEXT NOT NULL DEFAULT '',
  "Charging_Station_Type" TEXT NOT NULL DEFAULT '',
  "Has_Residential_Charging" INTEGER NOT NULL DEFAULT 0,
  "vehicle" INTEGER NULL,
  "person" INTEGER NULL,
  "Input_Power" REAL NULL DEFAULT 0,
  "Time_In" INTEGER NOT NULL DEFAULT 0,
  "Time_Start" INTEGER NOT NULL DEFAULT 0,
  "Time_Out" INTEGER NOT NULL DEFAULT 0,
  "Energy_In_Wh" REAL NULL DEFAULT 0,
  "Energy_Out_Wh" REAL NULL DEFAULT 0,
  "Battery_In" REAL NULL DEFAULT 0,
  "Battery_Out" REAL NULL DEFAULT 0,
  "Charged_Money" REAL NULL DEFAULT 0,
  "Miles_In" REAL NULL DEFAULT 0,
  "Miles_Out" REAL NULL DEFAULT 0,
  "Is_Negative_Battery" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "vehicle_fk"
    FOREIGN KEY ("vehicle")
    REFERENCES "Vehicle" ("vehicle_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "person_fk"
    FOREIGN KEY ("person")
    REFERENCES "Person" ("person")
    DEFERRABLE INITIALLY DEFERRED);
CREATE INDEX "EV_Charging_Station_ID_i"
  ON "EV_Charging" ("Station_ID");
CREATE TABLE "TNC_Servicing" (
  "Station_ID" INTEGER NULL DEFAULT 0,
  "Latitude" REAL NULL DEFAULT 0,
  "Longitude" REAL NULL DEFAULT 0,
  "vehicle" INTEGER NULL,
  "Time_In" INTEGER NOT NULL DEFAULT 0,
  "Time_Out" INTEGER NOT NULL DEFAULT 0,
  "Location_Type" TEXT NOT NULL DEFAULT '',
  "Is_TNC_Vehicle" INTEGER NOT NULL DEFAULT 0,
  "Is_Cleaning_Only" INTEGER NOT NULL DEFAULT 0,
  "Is_Artificial_Move" INTEGER NOT NULL DEFAULT 0,
  "Time_Start" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "vehicle_fk"
    FOREIGN KEY ("vehicle")
    REFERENCES "Vehicle" ("vehicle_id")
    DEFERRABLE INITIALLY DEFERRED);
CREATE INDEX "TNC_Servicing_Station_ID_i"
  ON "TNC_Servicing" ("Station_ID");
CREATE TABLE "TNC_Trip" (
  "TNC_trip_id_int" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "TNC_trip_id" INTEGER NOT NULL,
  "path" INTEGER NOT NULL DEFAULT 0,
  "path_multimodal_id" INTEGER NOT NULL DEFAULT 0,
  "tour" INTEGER NOT NULL DEFAULT 0,
  "start" REAL NULL DEFAULT 0,
  "end" REAL NULL DEFAULT 0,
  "duration" REAL NULL DEFAULT 0,
  "origin" INTEGER NOT NULL DEFAULT 0,
  "destination" INTEGER NOT NULL DEFAULT 0,
  "purpose" INTEGER NOT NULL DEFAULT 0,
  "mode" INTEGER NOT NULL DEFAULT 0,
  "type" INTEGER NOT NULL DEFAULT 0,
  "vehicle" INTEGER NULL,
  "passengers" INTEGER NOT NULL DEFAULT 0,
  "travel_distance" REAL NULL DEFAULT 0,
  "skim_travel_time" REAL NULL DEFAULT 0,
  "routed_travel_time" REAL NULL DEFAULT 0,
  "request_time" REAL NULL DEFAULT 0,
  "init_status" INTEGER NOT NULL DEFAULT 0,
  "final_status" INTEGER NOT NULL DEFAULT 0,
  "init_battery" REAL NULL DEFAULT 0,
  "final_battery" REAL NULL DEFAULT 0,
  "fare" REAL NULL DEFAULT 0,
  "person" INTEGER NULL,
  "request" INTEGER NOT NULL DEFAULT 0,
  "toll" REAL NULL DEFAULT 0,
  "tnc_operator" TEXT NOT NULL DEFAULT '',
  "has_artificial_trip" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "vehicle_fk"
    FOREIGN KEY ("vehicle")
    REFERENCES "Vehicle" ("vehicle_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "person_fk"
    FOREIGN KEY ("person")
    REFERENCES "Person" ("person")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "TNC_Request" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "tnc_operator" TEXT NOT NULL DEFAULT '',
  "TNC_request_id" INTEGER NOT NULL DEFAULT 0,
  "request_time" REAL NULL DEFAULT 0,
  "reserve_time" REAL NULL DEFAULT 0,
  "assignment_time" REAL NULL DEFAULT 0,
  "pickup_time" REAL NULL DEFAULT 0,
  "dropoff_time" REAL NULL DEFAULT 0,
  "access_walk_duration" REAL NULL DEFAULT 0,
  "egress_walk_duration" REAL NULL DEFAULT 0,
  "origin_location" INTEGER NOT NULL DEFAULT 0,
  "destination_location" INTEGER NOT NULL DEFAULT 0,
  "origin_link" INTEGER NOT NULL DEFAULT 0,
  "destination_link" INTEGER NOT NULL DEFAULT 0,
  "adjusted_origin_location" INTEGER NOT NULL DEFAULT 0,
  "adjusted_destination_location" INTEGER NOT NULL DEFAULT 0,
  "adjusted_origin_link" INTEGER NOT NULL DEFAULT 0,
  "adjusted_destination_link" INTEGER NOT NULL DEFAULT 0,
  "origin_zone" INTEGER NOT NULL DEFAULT 0,
  "destination_zone" INTEGER NOT NULL DEFAULT 0,
  "service_mode" INTEGER NOT NULL DEFAULT 0,
  "pooled_service" INTEGER NOT NULL DEFAULT 0,
  "party_size" INTEGER NOT NULL DEFAULT 0,
  "estimated_od_travel_time" REAL NULL DEFAULT 0,
  "person" INTEGER NULL,
  "assigned_vehicle" INTEGER NULL,
  "number_of_attempts" INTEGER NOT NULL DEFAULT 0,
  "fare" REAL NULL DEFAULT 0,
  "distance" REAL NULL DEFAULT 0,
  "discount" REAL NULL DEFAULT 0,
  "added_time_for_pickup" REAL NULL DEFAULT 0,
  "added_time_for_dropoff" REAL NULL DEFAULT 0,
  "service_type" INTEGER NOT NULL DEFAULT 0,
  "seating_type" INTEGER NOT NULL DEFAULT 0,
  "prep_duration" REAL NULL DEFAULT 0,
  CONSTRAINT "person_fk"
    FOREIGN KEY ("person")
    REFERENCES "Person" ("person")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "assigned_vehicle_fk"
    FOREIGN KEY ("assigned_vehicle")
    REFERENCES "Vehicle" ("vehicle_id")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "MM_Trip" (
  "MM_trip_id_int" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "MM_trip_id" INTEGER NOT NULL,
  "path" INTEGER NOT NULL DEFAULT 0,
  "path_multimodal" INTEGER NOT NULL DEFAULT 0,
  "start" REAL NULL DEFAULT 0,
  "end" REAL NULL DEFAULT 0,
  "origin" INTEGER NOT NULL DEFAULT 0,
  "destination" INTEGER NOT NULL DEFAULT 0,
  "mode" INTEGER NOT NULL DEFAULT 0,
  "type" INTEGER NOT NULL DEFAULT 0,
  "vehicle" INTEGER NULL,
  "travel_distance" REAL NULL DEFAULT 0,
  "skim_travel_time" REAL NULL DEFAULT 0,
  "routed_travel_time" REAL NULL DEFAULT 0,
  "status" INTEGER NOT NULL DEFAULT 0,
  "person" INTEGER NULL,
  CONSTRAINT "vehicle_fk"
    FOREIGN KEY ("vehicle")
    REFERENCES "Vehicle" ("vehicle_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "person_fk"
    FOREIGN KEY ("person")
    REFERENCES "Person" ("person")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Parking_Records" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "Parking_ID" INTEGER NOT NULL DEFAULT 0,
  "Location_ID" INTEGER NOT NULL DEFAULT 0,
  "Link_ID" INTEGER NOT NULL DEFAULT 0,
  "vehicle" INTEGER NULL,
  "person" INTEGER NULL,
  "Time_In" INTEGER NOT NULL DEFAULT 0,
  "Time_Out" INTEGER NOT NULL DEFAULT 0,
  "Is_TNC_Vehicle" INTEGER NOT NULL DEFAULT 0,
  "Cost" REAL NULL DEFAULT 0,
  "Choice_ID" INTEGER NOT NULL DEFAULT 0,
  "Escooter_Borrowed" INTEGER NOT NULL,
  CONSTRAINT "vehicle_fk"
    FOREIGN KEY ("vehicle")
    REFERENCES "Vehicle" ("vehicle_id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "person_fk"
    FOREIGN KEY ("person")
    REFERENCES "Person" ("person")
    DEFERRABLE INITIALLY DEFERRED);
CREATE INDEX "Parking_Records_id_i"
  ON "Parking_Records" ("id");
CREATE TABLE "Parking_Choice_Records" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "choice_id" INTEGER NOT NULL DEFAULT 0,
  "person" INTEGER NULL,
  "choice_event_time" INTEGER NOT NULL DEFAULT 0,
  "is_depart_pk" INTEGER NOT NULL DEFAULT 0,
  "act_dur_hr" REAL NULL DEFAULT 0,
  "female" INTEGER NOT NULL DEFAULT 0,
  "hhsize" INTEGER NOT NULL DEFAULT 0,
  "ln_hhinc" REAL NULL DEFAULT 0,
  "urgent" INTEGER NOT NULL DEFAULT 0,
  "age_above_60" INTEGER NOT NULL DEFAULT 0,
  "ln_dest_empdens" REAL NULL DEFAULT 0,
  "ln_dest_popdens" REAL NULL DEFAULT 0,
  "destination" INTEGER NOT NULL DEFAULT 0,
  "type" INTEGER NOT NULL DEFAULT 0,
  "distance_to_G" REAL NULL DEFAULT 0,
  "parking_fee" REAL NULL DEFAULT 0,
  "chosen" INTEGER NOT NULL DEFAULT 0,
  "garage_id" INTEGER NOT NULL DEFAULT 0,
  "reserved_or_not" INTEGER NOT NULL DEFAULT 0,
  "num_garage_choices" INTEGER NOT NULL DEFAULT 0,
  "garage_choices_existed" INTEGER NOT NULL DEFAULT 0,
  "can_use_escooter" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "person_fk"
    FOREIGN KEY ("person")
    REFERENCES "Person" ("person")
    DEFERRABLE INITIALLY DEFERRED);
CREATE INDEX "Parking_Choice_Records_id_i"
  ON "Parking_Choice_Records" ("id");
