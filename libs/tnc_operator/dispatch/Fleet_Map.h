#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "core/Model.h"
#include "core/Spin_Lock.h"
#include "tnc_operator/TNC_Operator_Types.h"

namespace velmora {

// How idle cars are found: among all cars of the nearest zones, in a list of the idle ones of each zone, or in an
// r-tree of all idle ones.
enum class Idle_Structure { none, by_zone, rtree };

// Where the cars of one operator last stopped, and which of them stand idle. `Car` is an index of its fleet. Any worker
// may report a change. Only the matching looks for cars, and nothing changes meanwhile.
class Fleet_Map {
 public:
  using Car = std::int32_t;
  using Test = std::function<bool(Car)>;

  Fleet_Map(Idle_Structure structure, std::span<Zone* const> zones);

  // Enters the next car, or moves one that isn't idle. On a link outside all zones a car stays in the zone it was in.
  void _insert_tnc_into_current_structure(Car car, Place place);
  // The first does nothing for a car that is idle already, the second for one that isn't.
  void _insert_tnc_into_idle_structure(Car car);
  void _remove_tnc_from_idle_structure(Car car);

  // The index of its zone. A car may ask this about itself at any time.
  int zone_of(Car car) const { return entries_[car].zone; }

  // The few cars nearest to a point that pass the test; `zone` is the index of the point's zone. The search for idle
  // cars goes further until it finds one. Busy ones must have stopped last in that zone or in one next to it.
  std::vector<Car> idle_near(Point point, int zone, const Test& test) const;
  std::vector<Car> busy_near(Point point, int zone, const Test& test) const;

 private:
  struct Entry {
    Point point;
    std::int32_t zone = -1;
    bool is_idle = false;
  };
  using By_Zone = std::vector<std::vector<Car>>;

  std::vector<Car> idle_in_rtree(Point point, const Test& test) const;
  std::vector<Car> nearest_few(const By_Zone& lists, std::span<const std::int32_t> zones, bool idle, Point point,
                               const Test& test) const;

  const Idle_Structure structure_;
  Point_Index centroids_;
  std::vector<std::vector<std::int32_t>> nearest_zones_;  // by zone: itself and its neighbours

  Spin_Lock _lock = 0;  // guards changes to all below
  std::vector<Entry> entries_;
  std::size_t idle_count_ = 0;
  By_Zone _current_by_zone;
  By_Zone _idle_by_zone;
  Point_Index _idle_rtree;
};

}  // namespace velmora
