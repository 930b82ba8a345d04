#include "network_reader/control/Operation.h"

#include <algorithm>
#include <cstddef>
#include <sstream>
#include <unordered_map>
#include <vector>

#include "core/Error_Context.h"
#include "core/Fatal_Error.h"
#include "core/Faults.h"
#include "core/Logging.h"
#include "core/Progress_Counter.h"
#include "database_schema/supply/Roadside.h"
#include "io/Tables.h"
#include "network_reader/control/Signal_Reader.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/control/Intersection_Control.h"

namespace Operation_Components::Implementations {
namespace {

using namespace Intersection_Components::Types;

void validate_signals(const Network& network) {
  Log::info("Validating signals");
  std::stringstream errors;
  bool valid = true;
  for (const Intersection* node : network._intersections_container) valid &= node->_Validate_Control(errors);
  if (valid) return;
  const Error_Context context(
      "a turn at a signal has to stand once in Connection and in each phasing plan of Phasing_nested_records, as have "
      "those of the restricted lanes beside it, whose links have ids of their own");
  THROW_FATAL_ERROR(errors.str());
}

// With as many signs as roads in, everybody stops and a signal keeps its plans. Any other number makes a two-way stop,
// even of a signal.
void make_stop(Network& network, Intersection& node, std::ptrdiff_t signs) {
  if (!node.intersection_control) network.make<Intersection_Control>(network, node)->add_plan(ALL_WAY_STOP_SIGN);
  const bool all_way = signs == std::ranges::count_if(node.road_inbound_links, &Link::is_road);
  node.intersection_type = all_way ? ALL_WAY_STOP_SIGN : TWO_WAY_STOP_SIGN;
  if (all_way) return;
  for (Control_Plan* plan : node.intersection_control->control_plans) plan->control_type = TWO_WAY_STOP_SIGN;
}

// Every row is a stop sign, whatever its text.
void read_signs(const io::Database& db, Network& network) {
  Log::info("Reading Signs");
  std::unordered_map<const Intersection*, std::ptrdiff_t> signs;
  std::vector<Intersection*> signed_nodes;
  velmora::Faults strays, repeats;
  LogarithmicCountingLogger progress(10000);
  io::for_each_row<io::Sign>(db, "Sign", [&](const io::Sign& record) {
    progress.increment();
    Link* const link = network.get_link_ptr({record.link, record.dir}, /*allow_missing=*/true);
    if (!link) {
      strays.note(static_cast<std::int64_t>(record.sign_id));
      return;
    }
    if (link->has_stop_sign) repeats.note(static_cast<std::int64_t>(record.sign_id));
    link->has_stop_sign = true;
    if (++signs[link->downstream_intersection] == 1) signed_nodes.push_back(link->downstream_intersection);
  });
  strays.warn("rows of the Sign table are skipped", "row", "there is no road with this \"link\" and \"dir\".");
  repeats.warn("rows of the Sign table name a road that an earlier one names", "row",
               "each counts as another road, by which a two-way stop may become an all-way one. Delete them.");

  velmora::Faults lost_signals;
  for (Intersection* node : signed_nodes) {
    const bool has_signal = node->intersection_type == PRE_TIMED_SIGNAL_CONTROL;
    make_stop(network, *node, signs[node]);
    if (has_signal && node->intersection_type == TWO_WAY_STOP_SIGN) lost_signals.note(node->dbid);
  }
  lost_signals.warn("signals have no effect", "that at node",
                    "a row of the Sign table for some of the roads there makes it a two-way stop. Delete these rows.");
}

}  // namespace

void Operation::_read_intersection_control_data(Network& network) const {
  const io::Database db = the_scenario().open_input_databases();
  const odb::transaction never_committed(db->begin());
  read_signals(db, network);
  validate_signals(network);
  read_signs(db, network);
  add_default_controls(network);
}

}  // namespace Operation_Components::Implementations
