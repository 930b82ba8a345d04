/*
 * Checks the lifetime, settings and database handling of the demand object that Model::demand
 * points at while a city is loaded. Both tests load a city first, as the pointer is null again
 * once the region ends. The second then calls _Initialize directly, with a database of its own.
 */
#include "traveler_simulator/Demand.h"

#include <gmock/gmock.h>

#include "loaded_city/Loaded_City.h"
#include "repository/HDF5_Read_Write.h"
#include "scenario_manager/Scenario.h"
#include "support/Test_Database.h"

namespace {

using Model = MasterType_IntegratedModel;
using support::run_sql;

TEST(Demand_Object, LivesAsLongAsItsRegionAndIsScheduled) {
  city::City city;
  city.scenario["write_demand_to_database"] = "true";
  city.scenario["trajectory_write_interval"] = "0.5";
  {
    const city::Loaded_City loaded(city);
    Demand& demand = *Model::demand;
    EXPECT_FALSE(demand.records().is_open()) << "a host that only asks for routes writes nothing";
    EXPECT_EQ(demand.next_revision(), velmora::Revision(300, 57));
    // The scenario's text 0.5 arrives as a float; 0.5 is exact in binary, so plain equality holds.
    EXPECT_EQ(velmora::HDF5_Read_Write::write_interval, 0.5f);
  }
  // The global pointer must be reset with the region, or it would dangle.
  EXPECT_EQ(Model::demand, nullptr);
}

TEST(Demand_Object, EmptiesOnlyTheTripsOfItsDatabase) {
  const city::Loaded_City loaded{city::City()};
  const support::Test_Database output("Demand");
  loaded.scenario().write_demand_to_database = true;
  loaded.scenario().output_demand_database_name = output.file;
  run_sql(output.handle, "INSERT INTO Trip (hhold) VALUES (1)");
  run_sql(output.handle, "INSERT INTO MM_Trip (MM_trip_id) VALUES (7)");

  Model::demand->_Initialize(loaded.scenario());
  EXPECT_EQ(run_sql(output.handle, "SELECT * FROM Trip"), "");
  EXPECT_EQ(run_sql(output.handle, "SELECT MM_trip_id FROM MM_Trip"), "7");

  // Without the table the rows cannot be deleted, and that must be fatal.
  run_sql(output.handle, "DROP TABLE Trip");
  EXPECT_FATAL(Model::demand->_Initialize(loaded.scenario()), "DB error in accessing demand database '\"");
}

}  // namespace
