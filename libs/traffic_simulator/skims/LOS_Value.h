// Level of service: what travel between two zones takes and costs in one period.
#pragma once

#include <array>
#include <cstddef>
#include <limits>
#include <optional>

#include "core/Component.h"
#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// A value that isn't there. Sums of it are infinite, so compare with `>=`.
inline constexpr float unavailable = std::numeric_limits<float>::max();

// The modes that have transit skims, in the order of their slots in a cell and of their matrices in a file.
inline constexpr std::array skimmed_transit_modes = {Vehicle_Type_Keys::BUS,
                                                     Vehicle_Type_Keys::RAIL,
                                                     Vehicle_Type_Keys::PARK_AND_RIDE,
                                                     Vehicle_Type_Keys::PARK_AND_RAIL,
                                                     Vehicle_Type_Keys::RIDE_AND_UNPARK,
                                                     Vehicle_Type_Keys::TNC_AND_RIDE};

// The slot that holds a transit mode's values. Being dropped off shares that of parking, and all drives from transit
// share one. Fatal for any other mode.
std::size_t transit_slot(Vehicle_Type_Keys mode);

// The trip by car.
struct Auto_LOS {
  float _auto_ttime = unavailable;  // seconds
  float _auto_cost = 0;
  float _auto_distance = 0;  // miles

  // The time for `share` of the distance at `miles_per_hour`, in seconds.
  float time_at(float miles_per_hour, double share = 1) const {
    return static_cast<float>(_auto_distance * share) / miles_per_hour * 3600.0f;
  }
};

inline constexpr Auto_LOS no_road = {unavailable, unavailable / 100, std::numeric_limits<float>::infinity()};
inline constexpr float walking_miles_per_hour = 3;
inline constexpr float cycling_miles_per_hour = 15;

// The most minutes that skims give a drive of this length: those at `least_speed`, in miles per hour. If that is 0 or
// less, there is no limit.
constexpr float minutes_at_least_speed(float metres, float least_speed) {
  return least_speed > 0 ? metres / least_speed * 625.0f / 16764.0f : unavailable / 60.0f;
}

// The trip by one transit mode. Times are seconds.
struct Transit_LOS {
  float ivttime = unavailable;
  float walk_acc_egr_time = 0;
  float auto_acc_egr_time = 0;
  float wait_time = 0;
  float fare = 0;
  float transfers = 0;

  float door_to_door_time() const { return walk_acc_egr_time + ivttime + auto_acc_egr_time + wait_time; }
};

}  // namespace velmora

namespace Network_Skimming_Components::Implementations {

// The values of all modes for one pair of zones. A cell is a value of its own: changing it changes no table.
template <>
class LOS_Value_Implementation<MasterType_IntegratedModel> final : public Component<LOS_Value, Data_Object>,
                                                                   public Auto_LOS {
 public:
  // Without transit records; with "use_router_on_mode_choice", with six whose in-vehicle time is unavailable.
  LOS_Value_Implementation();

  // The slot of a transit mode. This and all that take a mode are fatal for one that they have no value for.
  std::optional<Transit_LOS>& GetTransitLOS(Vehicle_Type_Keys mode) { return transit_[transit_slot(mode)]; }
  // The mode's record; a new one is all zeros. For hosts.
  Transit_LOS& GetOrAllocateTransitLOS(Vehicle_Type_Keys mode);

  // One value of the mode's record, or `unavailable` without a record.
  float _ivttime(Vehicle_Type_Keys mode) const { return field(mode, &Transit_LOS::ivttime); }
  float _walk_acc_egr_time(Vehicle_Type_Keys mode) const { return field(mode, &Transit_LOS::walk_acc_egr_time); }
  float _auto_acc_egr_time(Vehicle_Type_Keys mode) const { return field(mode, &Transit_LOS::auto_acc_egr_time); }
  float _wait_time(Vehicle_Type_Keys mode) const { return field(mode, &Transit_LOS::wait_time); }
  float _fare(Vehicle_Type_Keys mode) const { return field(mode, &Transit_LOS::fare); }
  float _transfers(Vehicle_Type_Keys mode) const { return field(mode, &Transit_LOS::transfers); }

  // Seconds from door to door.
  float _travel_time(Vehicle_Type_Keys mode) const;
  // What the trip costs; 0 for every mode that isn't priced.
  float _cost(Vehicle_Type_Keys mode) const;

  // Whether times, in minutes, are short enough to be a trip by a skimmed mode.
  static bool _valid_mode_values(Vehicle_Type_Keys mode, float ivt, float wait, float walk, float auto_access,
                                 float transfers);

  // Sets the road values to 0 and drops every transit record.
  void _reset();
  // Takes the road values of `other` and the records that it has; this cell's other records stay.
  void Copy(const LOS_Value& other);
  void _set_mode_to_unavailable(Vehicle_Type_Keys mode);

 private:
  float field(Vehicle_Type_Keys mode, float Transit_LOS::*member) const;

  std::array<std::optional<Transit_LOS>, skimmed_transit_modes.size()> transit_;
};

}  // namespace Network_Skimming_Components::Implementations
