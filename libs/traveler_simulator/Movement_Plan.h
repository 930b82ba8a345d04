#pragma once

#include <atomic>
#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "routing/road/Road_Path.h"
#include "scenario_manager/Scenario_Types.h"
#include "scenario_manager/Vehicle_Type_Keys.h"
#include "traveler_simulator/Trajectory_Unit.h"

namespace Movement_Plan_Components::Implementations {

// How many plans there have been.
inline std::atomic<std::uint32_t> movementPlanCount = 0;

// One trip of a traveller or a vehicle, with the links that it follows. One thread uses it at a time. It belongs to
// whoever made it, or to the vehicle that it was given to. Times are seconds from the start of the run, money is
// dollars.
template <>
class Movement_Plan_Implementation<MasterType_IntegratedModel> final : public Component<Movement_Plan, Data_Object> {
 public:
  Vehicle_Type_Keys mode() const { return mode_; }
  // Sets the mode, records it in `mode_history` and, without `keep_activity_mode`, tells the traveller.
  void mode(Vehicle_Type_Keys mode, bool keep_activity_mode = false);
  // Records the mode once more, for a route that leaves it as it is.
  void record_mode_again() { mode(mode_); }

  // The first links by which a mode leaves one location and reaches another; none if either lacks such links.
  static std::optional<std::pair<Link*, Link*>> end_links(const Activity_Location& origin,
                                                          const Activity_Location& destination, Vehicle_Type_Keys mode);
  // Sets both locations, and their `end_links`. False if a location is null or there are none.
  bool _Update_Locations(Activity_Location* origin, Activity_Location* destination);
  // Whether a taxi or e-scooter sets out from `origin_link`, where it stands. A person's may come to any link of the
  // origin location.
  bool starts_on_link() const { return origin_link && !traveller; }
  // That of the destination location, else that of the destination link; null if there is none.
  Zone* destination_zone() const;

  // Replaces the trajectory by a road path, and returns the new `length`.
  float _set_trajectory(std::span<const Path_Step> path);
  // Replaces what lies beyond the current link by a path that starts on it, and returns the new `length`.
  // Throws a std::out_of_range if the traveller is on no link.
  float _update_trajectory(std::span<const Path_Step> path,
                           Scenario_Components::Types::Cause_For_Enroute_Switching cause);
  // Replaces the trajectory by a multimodal path, and fills `length`, the totals and `routed_travel_time`; a path of
  // one link leaves the latter two. A path that contradicts itself is fatal.
  void _set_multimodal_trajectory(std::span<const Multimodal_Path_Element> path);
  // Replaces the current unit and the rest by a multimodal path that starts on the unit before, and carries boardings,
  // transfer penalties and times on. With the cause UNPARKING no unit goes: the whole path is appended, and the
  // position steps back by one. Throws a std::out_of_range without a unit before the current one, and a path whose
  // stops don't follow each other is fatal; neither changes the plan.
  void _update_multimodal_trajectory(std::span<const Multimodal_Path_Element> path,
                                     Scenario_Components::Types::Cause_For_Enroute_Switching cause);
  // Fatal unless every unit is multimodal.
  void _validate_multimodal_trajectory() const;
  // Makes every unit a multimodal one that keeps only its link and the time of entering it.
  void _upgrade_trajectory_to_mm();
  // Removes the units from `begin` until before `end`, or all. Position and `length` stay; a bad range is fatal.
  void _clear_trajectory(int begin, int end);
  void _clear_trajectory() { trajectory_container.clear(); }
  // Inserts copies of the first `count` units of `source` before `position`, without their switch number and the
  // energy used on them.
  void _copy_trajectory(int position, int count, std::span<const Trajectory_Unit> source);
  // Sets `length` and the units' turns from their links, and returns the former. For whoever adds units by hand.
  float join_units();
  // The seconds until a routed trip has arrived. `routed_travel_time` ends where the last link begins, and so do drives
  // and trips by transit; a way on foot or by bicycle goes on to the door.
  float routed_time_to_arrival() const;
  // The metres of all links up to the current one: the `length` of a trip that goes no further.
  float length_entered() const;

  // The unit `n` places after the current one, and the links of this and the next unit; null outside the trajectory.
  const Trajectory_Unit* get_nth_unit(std::int64_t n) const {
    const std::int64_t index = current_trajectory_index + n;
    return index >= 0 && index < std::ssize(trajectory_container) ? &trajectory_container[index] : nullptr;
  }
  Link* _current_link() const;
  Link* _next_link() const;
  // The turn from the current link into the next; null unless both are roads.
  Turn_Movement* _next_turn() const {
    const Trajectory_Unit* unit = get_nth_unit(0);
    return unit ? unit->next_turn : nullptr;
  }
  bool is_on_last_unit() const { return current_trajectory_index + 1 == std::ssize(trajectory_container); }
  // Whether no road follows the current link.
  bool is_on_last_road_link() const;
  // When the vehicle sets out, which planned times count from: after the walk to it. While it drives.
  float drive_start() const { return departed_time + access_egress_ovtt; }
  // The whole seconds by which the traveller has so far been slower on the current link than free flow.
  float _get_current_link_experienced_delay() const;

  // The trip ends now, less `arrival_time_adjustment`.
  void stamp_arrival();
  // Ends a drive. A traveller is told, and ends the trip, perhaps after a walk. Without one it ends here, and is
  // recorded, with its path if `record_path`, unless it is a ride-hailing vehicle's or an e-scooter's, which keep
  // records of their own.
  void _arrive_to_destination(bool record_path);
  // For a host that moves the traveller itself: ends a multimodal trip at `time`. A traveller is told; without one the
  // trip is recorded.
  void _arrive_to_mm_destination(bool record_path, float time);
  // How much longer the trip took than was routed, as a share of the routed time. It is 2 for a trip without a route,
  // and at least 2 for an artificial one.
  float _calculate_gap() const;
  // Writes the plan to the log.
  void _Display_Movement() const;

  const std::uint32_t id = ++movementPlanCount;
  std::int32_t uuid = 0;  // in records and messages
  std::int32_t traveler_id = 0;
  std::int32_t tour = 0;
  std::int32_t path_id = 0;
  std::int32_t purpose = 0;
  std::int32_t passengers = 1;
  Trip_Types trip_type = Trip_Types::NULL_TRIP;
  bool keep_after_record = false;  // its vehicle holds on to it when the trip has ended
  Traveller* traveller = nullptr;  // set if the trip leads to an activity of that person

  // What is asked for.
  Activity_Location* origin_location = nullptr;
  Activity_Location* destination_location = nullptr;
  Link* origin_link = nullptr;
  Link* destination_link = nullptr;
  Link* parking_link = nullptr;  // where the car stands that the traveller fetches on the way back from transit
  Link* parking_walk_link = nullptr;
  Vehicle* vehicle = nullptr;
  float planning_time = 0;
  float value_of_time = 0;          // the traveller's dollars an hour; 0 for those of the routing model
  float routing_weight_factor = 1;  // the gap of the search agent

  // What routing answers.
  bool valid_trajectory = false;
  float length = 0;  // metres
  float routed_travel_time = 0;
  float estimated_travel_time = 0;
  float estimated_arrival_time = 0;  // of the day
  float skim_travel_time = 0;
  float access_egress_ovtt = 0;
  float tolls_est = 0;
  std::vector<Vehicle_Type_Keys> mode_history;
  Route_Totals mm_path_totals;  // of a multimodal route
  Route_Totals mm_los_totals;   // the same with money in whole cents

  // What happens on the way.
  std::int32_t first_unreported_index = 0;  // the first unit whose delay no road-side unit has been told
  std::int32_t number_of_switches = 0;
  float arrival_time = 0;
  float left_links_at = std::numeric_limits<float>::infinity();  // if a walk follows that uses no links
  float arrival_time_adjustment = 0;
  float total_money = 0;
  float initial_energy_level = 0;
  float final_energy_level = 0;

  // What every link entry needs lies together, with the mode.
  std::vector<Trajectory_Unit> trajectory_container;
  std::int64_t current_trajectory_index = -1;  // -1 before the first link
  float departed_time = 0;
  float tolls_act = 0;

 private:
  void find_turns();

  Vehicle_Type_Keys mode_ = Vehicle_Type_Keys::SOV;
};

}  // namespace Movement_Plan_Components::Implementations
