#include "quendar/Run.h"

#include <exception>

#include "activity_simulator/mover/Person_Mover.h"
#include "core/Attempts.h"
#include "core/World.h"
#include "core/engine/Step_Gate.h"
#include "routing/skims/Skim_Update_Cycle.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "tnc_operator/TNC_Operator.h"
#include "traffic_flow/outputs/End_Iteration.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Parking.h"
#include "traffic_simulator/places/charging/Charging_Network.h"
#include "traveler_simulator/Demand.h"
#include "traveler_simulator/Transit_Records.h"

namespace quendar {
namespace {

using velmora::World;

void end_traffic() { velmora::end_traffic(the_network()); }

void end_station_visits() { the_network()._charging->end_all_visits(); }

void end_home_charging() { the_demand().end_home_charging(); }

// Cars that were parked in the last seconds, or when the run failed, get their records too.
void end_parking_stays() {
  for (Parking* facility : the_network()._parking_container) facility->unpark_all();
}

void write_remaining_records() { the_demand().write_remaining_records(); }

// The last of the slow steps: a user who has stopped the run may lose patience again, and should lose only this.
void write_unfinished_skims() { velmora::end_skim_updates(the_network()); }

void close_text_files() { the_run_files().close_output_files(); }

constexpr void (*closing_steps[])() = {
    end_traffic,
    velmora::end_ride_hailing,
    Person_Mover::end_all_trips,  // once no vehicle holds a traveller, and before stops and facilities are recorded
    end_station_visits,
    end_home_charging,
    end_parking_stays,
    velmora::record_transit_vehicle_trips,
    write_remaining_records,
    write_unfinished_skims,
    close_text_files,
};

// After a failure on a worker it throws what the worker threw. The world's own exception only says that there was one.
void turn_world() {
  World& world = World::Instance();
  try {
    world.Start_Turning(the_scenario().output_directory);
  } catch (...) {
    if (world.worker_failure()) std::rethrow_exception(world.worker_failure());
    throw;
  }
}

}  // namespace

void run_and_close() {
  velmora::Attempts attempts;
  attempts.make(turn_world);
  for (const auto step : closing_steps) {
    const velmora::Gate_Guard guard;  // others may look at the world until the region ends
    attempts.make(step);
  }
  attempts.throw_first_failure();
}

}  // namespace quendar
