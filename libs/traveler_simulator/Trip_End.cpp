// The end of a movement plan.
#include <algorithm>
#include <vector>

#include "core/Clock.h"
#include "core/Logging.h"
#include "core/Text_Forms.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traveler_simulator/Demand.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Traveller.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace Movement_Plan_Components::Implementations {
namespace {

// Stands in for the gap where there is no routed time to measure against, and is the least that an
// artificial trip gets.
constexpr float gap_of_failed_trip = 2;

// Such trips still get their arrival time in `_arrive_to_destination`, but no trip row from there.
bool is_recorded_by_operator(const Movement_Plan& plan) {
  return plan.trip_type == Trip_Types::TNC_VEHICLE ||
         (the_scenario().use_micromobility && plan.mode() == Vehicle_Type_Keys::MICROM_NODOCK);
}

}  // namespace

// With the clock at 1000, an adjustment of 4 and a departure at 998, the arrival is 998 and not
// 996, so the trip's duration can't be negative.
void Movement_Plan::stamp_arrival() {
  // A run may be cut short in the very second within which a trip departs.
  arrival_time = std::max(now() - arrival_time_adjustment, departed_time);
}

void Movement_Plan::_arrive_to_destination(bool record_path) {
  // The plan isn't stamped on this branch, and `record_path` goes no further: both matters are the
  // traveller's.
  if (traveller) return traveller->_Arrive_At_Activity();
  // Has to come before the record, which reads `arrival_time` for its end and its gap.
  stamp_arrival();
  if (!is_recorded_by_operator(*this)) the_demand()._Add_Trip_Record(*this, record_path);
}

void Movement_Plan::_arrive_to_mm_destination(bool record_path, float time) {
  // Unlike on the road, the time is given by the caller and is set even when a traveller takes
  // over.
  arrival_time = time;
  if (traveller)
    traveller->_Arrive_At_Activity();
  else
    the_demand()._Add_MM_Trip_Record(*this, record_path);
}

// The delay beyond the routed time, as a share of that time. If a trip took 700 s, where
// `routed_time_to_arrival` gives 600 and the routed time is 600, the gap is 100 / 600, about 0.17.
// One that arrives early has 0.
float Movement_Plan::_calculate_gap() const {
  // Also keeps the division below from a divisor of 0.
  if (routed_travel_time <= 0) return gap_of_failed_trip;
  const float gap = std::max(0.0f, (arrival_time - departed_time) - routed_time_to_arrival()) / routed_travel_time;
  // An artificial trip may look quick because it was cut short, so its gap is raised to 2 if it is
  // smaller.
  return vehicle && vehicle->artificial_trip != Artificial_Trip::no ? std::max(gap, gap_of_failed_trip) : gap;
}

void Movement_Plan::_Display_Movement() const {
  Log::noticeStream() << "traveler id   = " << traveler_id;
  Log::noticeStream() << "mode          = " << static_cast<int>(mode_);
  Log::noticeStream() << "dep time      = " << departed_time;
  Log::noticeStream() << "integrated    = " << (traveller != nullptr);
  Log::noticeStream() << "plan time     = " << planning_time;
  // Either end may be null, and its line is then left out.
  if (origin_location) Log::noticeStream() << "origin        = " << origin_location->_uuid;
  if (destination_location) Log::noticeStream() << "dest          = " << destination_location->_uuid;
  Log::noticeStream() << "num links     = " << trajectory_container.size();
  Log::noticeStream() << "length (m)    = " << meters_to_miles(length);
  Log::noticeStream() << "routed TT     = " << estimated_travel_time;
  Log::noticeStream() << "skim TT       = " << skim_travel_time;
  Log::noticeStream() << "access egress OVTT = " << access_egress_ovtt;
  Log::noticeStream() << "tolls_act     = " << tolls_act;
  Log::noticeStream() << "tolls_est     = " << tolls_est;
  Log::noticeStream() << "total_money   = " << total_money;
  std::vector<int> links;
  // Each unit must have its link by now, as it is read without a check.
  for (const Trajectory_Unit& unit : trajectory_container) links.push_back(unit.link->dbid);
  Log::noticeStream() << "links         = " << to_string(links, ", ");
}

}  // namespace Movement_Plan_Components::Implementations
