#include "Day.h"

#include <odb/exception.hxx>
#include <stdexcept>
#include <string>

#include "Escooters.h"
#include "Freight.h"
#include "Households.h"
#include "Progress.h"
#include "Ride_Hailing.h"
#include "core/Lack_Of_Memory.h"

namespace day {
namespace {

// The host's own types of agent have to be known before the world is.
quendar::Region start_region(const Options& options) {
  using velmora::Execution_Component_Manager;
  [[maybe_unused]] static const bool registered =
      velmora::Register_Components<Execution_Component_Manager<Progress>, Execution_Component_Manager<Trip_Starter>>();
  return quendar::Region(options.scenario_file, quendar::Start_Settings::for_a_day(options.workers));
}

}  // namespace

Day::Day(const Options& options) : region_(start_region(options)) {
  try {
    velmora::report_if_memory_runs_out([&] {
      add_households();
      add_freight_vehicles(options.freight_vehicles);
      add_escooters(options.escooters);
      add_ride_hailing_cars(options.ride_hailing_cars);
      vehicle_trips_.emplace();
    });
  } catch (const odb::exception& error) {  // which tells of a table, but not whose
    throw std::runtime_error(std::string("The demand database can't be used: ") + error.what());
  }
}

}  // namespace day
