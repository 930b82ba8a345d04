/*
 * Builds the network's events from three database tables and later tells which of them are active.
 * The variables and link ids of all events are gathered by event id first, since an event needs
 * its links when it is initialized and its variables right after that. The rows of the events
 * themselves then each choose a factory by the name of their kind. What comes out is filed by
 * component id, and a query filters those lists by `_active`. Rows that lead to nothing are
 * logged, while a variable that its event refuses ends the run.
 */
#include "traffic_simulator/events/Network_Event_Manager.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <set>
#include <stdexcept>
#include <string_view>
#include <type_traits>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "io/Tables.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/events/Event_Kinds.h"

namespace Network_Event_Components::Implementations {
namespace {

// What the other two tables say about one event, in the order of their rows.
struct Event_Details {
  std::vector<io::Event_Variable> variables;
  std::vector<int> link_ids;
};

// Each instance has the same signature whatever its `Kind`, so a table can hold them all as plain
// function pointers. The links and times go in before the variables.
template <class Kind>
Network_Event* make_event(Network& network, const io::Event_Instance& row, const Event_Details& details) {
  Kind* const event = network.make<Kind>();
  // Only accidents are scaled. With a setting of 0.5, an accident that lasts 3600 seconds by its
  // row is over after 1800.
  const float duration_factor =
      std::is_same_v<Kind, ::Accident_Network_Event> ? the_scenario().accident_event_duration_reduction : 1;
  event->_Base_Initialize(network, row, details.link_ids, duration_factor);

  for (const io::Event_Variable& variable : details.variables) {
    // `std::invalid_argument` and `std::out_of_range` are both logic errors, so they end up in a
    // message that names the row. Exceptions of other families pass through unchanged.
    try {
      event->set_variable(variable.key, variable.value);
    } catch (const std::logic_error& error) {
      THROW_FATAL_ERROR("Event_Variable " << variable.id << ", column \"value\": " << error.what());
    }
  }
  return event;
}

// Names are compared exactly, including case and the space in "Lane Closure". The pointer type is
// taken from one instance, and the others match it.
constexpr std::pair<std::string_view, decltype(&make_event<::Weather_Network_Event>)> kinds[] = {
    {"Weather", make_event<::Weather_Network_Event>},
    {"Accident", make_event<::Accident_Network_Event>},
    {"Congestion", make_event<::Congestion_Network_Event>},
    {"Lane Closure", make_event<::Lane_Closure_Network_Event>}};

// The kinds of weather that have several degrees, and the variable that tells them.
constexpr std::pair<std::string_view, std::string_view> measures_of_weather[] = {{"rain", "precipm"},
                                                                                 {"snow", "snowdepthm"},
                                                                                 {"temperature", "temperature"},
                                                                                 {"wind", "wind"},
                                                                                 {"visibility", "vism"}};

void warn_of_unmeasured_weather(int id, const std::vector<io::Event_Variable>& variables) {
  // If several rows have the key "type", the last one counts. The view points into `variables`,
  // which outlives it.
  std::string_view type;
  for (const io::Event_Variable& variable : variables)
    if (variable.key == "type") type = variable.value;
  const auto found = std::ranges::find(measures_of_weather, type, [](const auto& row) { return row.first; });
  // A type that isn't in the table has no measure to ask for, so it passes without a warning.
  if (found == std::end(measures_of_weather)) return;
  if (std::ranges::count(variables, found->second, &io::Event_Variable::key) > 0) return;
  Log::warnStream() << "Event_Instance " << id << ": no row of Event_Variable has the key '" << found->second
                    << "', which says how bad the weather of type '" << type << "' is, so 0 is taken.";
}

// An id with both links and variables is reported once, under Affected_Link.
void warn_of_rows_without_event(const std::map<int, Event_Details>& details, const std::set<int>& events) {
  for (const auto& [id, rows] : details)
    if (!events.contains(id))
      Log::warnStream() << (rows.link_ids.empty() ? "Event_Variable" : "Affected_Link") << ", column \"event\": the "
                        << "Event_Instance table doesn't have " << id << "; what is said of it has no effect.";
}

}  // namespace

void Network_Event_Manager::_Read_DB(Network& network) {
  Log::notice("Reading Network Events from Database");
  const io::Database db = the_scenario().open_input_databases();
  // The tables are only read, so the transaction may roll back when it goes out of scope.
  const odb::transaction never_committed(db->begin());

  std::map<int, Event_Details> details;
  io::for_each_row<io::Event_Variable>(db, "Event_Variable",
                                       [&](const auto& row) { details[row.event].variables.push_back(row); });
  io::for_each_row<io::Affected_Link>(db, "Affected_Link",
                                      [&](const auto& row) { details[row.event].link_ids.push_back(row.link); });
  int rows = 0;
  std::set<int> ids;
  io::for_each_row<io::Event_Instance>(db, "Event_Instance", [&](const io::Event_Instance& row) {
    ++rows;
    // Noted before the kind is looked up, so that the details of an event of unknown kind don't
    // also bring a warning that the event is missing.
    ids.insert(row.id);
    const auto kind = std::ranges::find(kinds, row.event, [](const auto& named) { return named.first; });
    if (kind == std::end(kinds)) {
      Log::warnStream() << "Event_Instance " << row.id << ", column \"event\": '" << row.event
                        << "' has no effect. There are Weather, Accident, Congestion and Lane Closure.";
      return;
    }
    // For an event without details, `[]` adds an empty entry. That can't cause a warning later,
    // because the id is already in `ids`.
    Network_Event* const event = kind->second(network, row, details[row.id]);
    if (row.event == "Weather") warn_of_unmeasured_weather(row.id, details[row.id].variables);
    if (event->_affected_links.empty())
      Log::warnStream() << "Event_Instance " << row.id
                        << " has no effect: no row of Affected_Link names a road for it, or -1 for all.";
    // An event without links is listed too, after its warning.
    _events_by_component_id[event->_component_id].push_back(event);
  });
  warn_of_rows_without_event(details, ids);
  // The count includes rows whose kind is unknown.
  Log::noticeStream() << rows << " events read from database.";
}

// What `active` already holds stays in it, so a caller who wants only the current events passes an
// empty vector.
void Network_Event_Manager::_Get_Network_Events(std::vector<Network_Event*>& active) const {
  for (const auto& [kind, events] : _events_by_component_id)
    for (Network_Event* event : events)
      if (event->_active) active.push_back(event);
}

}  // namespace Network_Event_Components::Implementations
