// The databases of a full run, and the tables that they take over from its inputs.
#include "core/Logging.h"
#include "database_schema/demand/About_Model.h"
#include "database_schema/demand/Migrations.h"
#include "database_schema/demand/Vehicle_Properties.h"
#include "database_schema/demand/Vehicles.h"
#include "database_schema/freight/Model_Data.h"
#include "database_schema/freight/Ports.h"
#include "database_schema/freight/Trade.h"
#include "io/Database.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "scenario_manager/outputs/Table_Copy.h"

namespace velmora {
namespace {

namespace freight = io::freight;

void log_copying(const char* kind, const std::filesystem::path& input, const std::filesystem::path& output) {
  Log::infoStream() << "Copying tables from  input " << kind << ": " << input;
  Log::infoStream() << "                 to output " << kind << ": " << output;
}

void copy_demand_tables(const Scenario& s, odb::database& output) {
  log_copying("demand", s.input_demand_database_name, s.output_demand_database_name);
  const io::Database input = io::open_sqlite_database_single(s.input_demand_database_name);
  Table_Copy::run(*input, output, [](Table_Copy& tables) {
    tables.copy<io::About_Model>("About_Model");
    tables.copy<io::Migrations>("Migrations");
    tables.copy<io::Automation_Type>("Automation_Type");
    tables.copy<io::Connectivity_Type>("Connectivity_Type");
    tables.copy<io::Fuel_Type>("Fuel_Type");
    tables.copy<io::Powertrain_Type>("Powertrain_Type");
    tables.copy<io::Vehicle_Class>("Vehicle_Class");
    tables.copy<io::Vintage_Type>("Vintage_Type");
    tables.copy<io::Vehicle_Type>("Vehicle_Type");
    tables.copy<io::EV_Features>("EV_Features");
    tables.copy<io::Mode>("Mode");
  });
}

// The tables that the run fills itself stay empty, but the input has to have them all the same.
void copy_freight_tables(const Scenario& s, odb::database& output) {
  log_copying("freight", s.input_freight_database_name, s.output_freight_database_name);
  const io::Database input = io::open_sqlite_database_single(s.input_freight_database_name);
  const bool shipments = !s.synthesize_b2b_demand;
  const bool deliveries = !s.model_b2b_delivery;
  Table_Copy::run(*input, output, [&](Table_Copy& tables) {
    tables.copy<freight::About_Model>("About_Model");
    tables.copy<freight::Migrations>("Migrations");
    tables.copy<freight::Establishment_DB>("Establishment", shipments);
    tables.copy<freight::Firm_DB>("Firm");
    tables.copy<freight::Trade_Flow_DB>("Trade_Flow");
    tables.copy<freight::Naics_Landuses>("Naics_Landuses");
    tables.copy<freight::County_Skims>("County_Skims");
    tables.copy<freight::Railport_DB>("Railport");
    tables.copy<freight::Railport_Locations>("Railport_Locations");
    tables.copy<freight::Rail_Operator_DB>("Rail_Operator");
    tables.copy<freight::Rail_Operator_Counties>("Rail_Operator_Counties");
    tables.copy<freight::Rail_Operator_Railports>("Rail_Operator_Railports");
    tables.copy<freight::Airport_DB>("Airport");
    tables.copy<freight::Airport_Locations>("Airport_Locations");
    tables.copy<freight::Truck_Poe>("Truck_Poe");
    tables.copy<freight::International_Port_DB>("International_Port");
    tables.copy<freight::International_Port_Locations>("International_Port_Locations");
    tables.copy<freight::Shipment_DB>("Shipment", shipments);
    tables.copy<freight::Shipment_Legs>("Shipment_Legs", shipments);
    tables.copy<freight::Port_Share>("Port_Share", shipments);
    tables.copy<freight::Delivery>("Delivery", deliveries);
    tables.copy<freight::Shipment_Delivery>("Shipment_Delivery", deliveries);
  });
}

}  // namespace

void Run_Files::open_output_databases() {
  result_db = io::create_sqlite_database(scenario_.output_result_database_name, "Result");
  demand_db = io::create_sqlite_database(scenario_.output_demand_database_name, "Demand");
  if (!scenario_.output_popsyn_database_name.empty())
    popsyn_db = io::create_sqlite_database(scenario_.output_popsyn_database_name, "Popsyn");
  if (scenario_.use_freight_model)
    freight_db = io::create_sqlite_database(scenario_.output_freight_database_name, "Freight");

  copy_demand_tables(scenario_, *demand_db);
  if (scenario_.use_freight_model) copy_freight_tables(scenario_, *freight_db);
}

}  // namespace velmora
