#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <shared_mutex>
#include <vector>

#include "core/Allocation.h"
#include "core/Model.h"
#include "traffic_simulator/places/Point_Index.h"
#include "traffic_simulator/places/charging/Charging_Types.h"
#include "traffic_simulator/places/charging/Station_Generator.h"

namespace velmora {

// The stations among which one kind of vehicle searches. `all` is those for the public and for fleets.
enum class Station_Index { freight, private_fleet, open_to_public, all };

// Owns the charging stations of a region. Any thread may search them, also while another adds one.
class Charging_Network {
 public:
  Charging_Network();
  ~Charging_Network();

  // Takes a station that has its location, numbers it and files it in `indexes`.
  EV_Charging_Station& add(Owned<EV_Charging_Station> station, const std::vector<Station_Index>& indexes);
  // An id that no station has.
  std::int32_t new_id();

  std::size_t size() const;
  std::size_t size(Station_Index index) const;
  // The station with this `_internal_id`; throws a std::out_of_range if there is none.
  EV_Charging_Station& at(std::size_t internal_id) const;

  // The `count` stations of an index that are nearest to a point, nearest first.
  std::vector<EV_Charging_Station*> nearest(Station_Index index, Point point, std::size_t count) const;

  // Ends the visits at all stations, so that those under way at the end of a run are recorded.
  void end_all_visits() const;

  std::vector<Plug_Type> _ev_plug_types;               // complete before the first station is made
  std::unique_ptr<Station_Generator> _evcs_generator;  // null unless a run generates stations

 private:
  mutable std::shared_mutex mutex_;  // guards all below
  std::vector<Owned<EV_Charging_Station>> _ev_charging_stations_container;
  std::array<Point_Index, 4> indexes_;
  std::int32_t highest_id_ = 0;
};

}  // namespace velmora
