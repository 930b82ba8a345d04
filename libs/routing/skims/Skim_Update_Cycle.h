#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "core/Allocation.h"
#include "core/Model.h"
#include "routing/skims/Skim_Table_Updater.h"
#include "traffic_simulator/skims/Skim_Row.h"

namespace velmora {

// Measures the skims of a running world, period by period, on the skimmer's event. Trees grow during a period. In its
// last iteration the updaters turn them into rows, which take the table's place at once; the table is written for the
// next run, and released unless it is the last. Travellers may read skims all the while.
//
// A first period that ends at 0 is measured at iteration 0: first the roads, then transit, which is judged by them. In
// a run that reads no skims it fills every table, and so takes transit in the middle of the timetable: at midnight
// hardly anything runs.
class Skim_Update_Cycle {
 public:
  // Makes the routers and updaters, and schedules the skimmer. It has to live as long as the world runs.
  explicit Skim_Update_Cycle(Network_Skimmer& skimmer);

  static void Skim_Table_Update_Conditional(Network_Skimmer* skimmer, Event_Response& response);

  // Once the world has stopped: writes the periods that it didn't complete. The one under way is measured by the trees
  // that have grown; zones without one, and later periods, keep the skims with which the run began. A
  // period that has none is left out after a stop.
  void close();

 private:
  void _Allocate_Skim_Trees();

  // The three steps of a period; each returns when the next is due.
  Revision start_period();
  Revision dispatch_updaters();
  Revision finish_update();

  bool fills_every_table(std::uint32_t update_iteration) const;
  void schedule_road_trees(std::uint32_t last_iteration);
  void schedule_transit_trees(std::uint32_t last_iteration);
  void schedule(Skim_Router& router, std::uint32_t last_iteration) const;
  float measured_end() const;  // of the period, as far as the run goes
  void put_rows_in_place();
  void write_table() const;
  bool report_unreachable_pairs() const;

  Network_Skimmer& skimmer_;
  Skim_Trees trees_;
  std::vector<Owned<Skim_Table_Updater>> _updaters;
  std::size_t _update_index = 0;  // the period that is being measured
  bool is_under_way_ = false;     // its trees may be growing
  bool transit_follows_ = false;  // once the roads are in place
  std::shared_ptr<Skim_Rows> new_rows_;
  std::vector<std::shared_ptr<const Skim_Rows>> replaced_rows_;  // kept for their readers until the next iteration
};

// Once the network has its skimmer: gives the zones the summary of the skims, for travellers and for the result
// database, and has a world with workers update the skims. A host that only asks for routes gets neither.
void start_skim_updates(Network& network);

// For a run that has ended: writes the skims of the periods that it didn't complete.
void end_skim_updates(const Network& network);

}  // namespace velmora
