/*
 * Creates the signs and radios from their tables, then at a fixed interval passes them the active
 * events and works out which areas the enabled sensors connect. Each run schedules the next one,
 * so a single call of `_Initialize` keeps it going. `_network_event_manager` must be set before
 * the first run, which uses it at once.
 */
#include "traffic_simulator/events/Simple_TMC.h"

#include <cstdint>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "database_schema/its/Devices.h"
#include "io/Tables.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/events/Advisory_Devices.h"
#include "traffic_simulator/events/Event_Kinds.h"
#include "traffic_simulator/events/Network_Event_Manager.h"

using namespace velmora;

namespace {

constexpr std::uint32_t iterations_between_runs = 300;

// A device isn't tied to a link, so only the number of rows matters.
template <class Record, class Device>
void read_devices(odb::database& db, const char* label, Network& network, std::vector<Device*>& devices) {
  Log::info(label);
  io::read_rows<Record>(db, "", [&](const Record&) { devices.push_back(network.make<Device>()); });
}

}  // namespace

// The three reads share one transaction, which only reads and so is never committed. An ODB error
// in any of them ends the run.
void Simple_TMC::_Read_Database(Network& network) {
  const io::Database db = the_scenario().open_input_databases();
  const odb::transaction never_committed(db->begin());
  Log::info("Reading Components:");
  try {
    read_devices<io::VSS>(*db, "VSS", network, _variable_speed_signs);
    read_devices<io::VMS>(*db, "VWS", network, _variable_word_signs);
    read_devices<io::HAR>(*db, "HAR", network, _advisory_radios);
  } catch (const odb::exception& error) {
    THROW_FATAL_ERROR("\"use_tmc\" needs the tables VSS, VMS and HAR in the supply database: " << error.what());
  }
}

void Simple_TMC::_Initialize() { Load_Event(TMC_Conditional, 0, sub_iteration::traffic_management_center); }

void Simple_TMC::TMC_Conditional(::Simple_TMC* center, Event_Response& response) {
  // Counted from the current iteration: a run at 600 asks for 900, in the same sub-iteration.
  response.next_revision =
      Revision::raw(World::Instance().iteration() + iterations_between_runs, sub_iteration::traffic_management_center);
  std::vector<Network_Event*> active;
  center->_network_event_manager->_Get_Network_Events(active);
  center->_Load_New_Events(active);
  // Computed afresh each time, so a sensor that is switched on or off shows up at the next run.
  center->_sensor_areas = center->_Analyze_Sensors();
  center->_DecideOnEventsToBeDisplayed(active);
}

// Devices of all three kinds get the whole list here; what they display is chosen separately.
void Simple_TMC::_Load_New_Events(const std::vector<Network_Event*>& active) {
  for (auto* radio : _advisory_radios) radio->_current_events = active;
  for (auto* sign : _variable_word_signs) sign->_current_events = active;
  for (auto* sign : _variable_speed_signs) sign->_current_events = active;
}

// With one weather event and one accident active, a radio displays the first and a word sign both.
// Speed signs are given nothing to display.
void Simple_TMC::_DecideOnEventsToBeDisplayed(const std::vector<Network_Event*>& active) {
  std::vector<Network_Event*> weather = active;
  std::erase_if(weather, [](const auto* event) { return event->_component_id != Weather_Network_Event::component_id; });
  for (auto* radio : _advisory_radios) radio->_displayed_events = weather;
  for (auto* sign : _variable_word_signs) sign->_displayed_events = active;
}

// Intersections are the nodes and observed links the edges. Sensors on links 1 to 2, 2 to 3 and 7
// to 8 give two areas. An intersection that no enabled sensor touches is in none.
Traffic_Management_Center_Components::Types::WeakCC Simple_TMC::_Analyze_Sensors() const {
  Types::Digraph graph;
  for (const Traffic_Sensor* sensor : _traffic_sensors)
    if (sensor->enabled)
      graph.add_edge(sensor->link->upstream_intersection->uuid, sensor->link->downstream_intersection->uuid);
  return Types::WeakCC(graph);
}
