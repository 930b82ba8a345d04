#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_simulator/places/Land_Use.h"
#include "traffic_simulator/places/Point_Index.h"

namespace velmora {

// How a location joins the walkways or the bikeways: by no link, one, or both directions of one.
class Access_Links {
 public:
  Access_Links() = default;
  explicit Access_Links(float setback) : setback_(setback) {}

  // Adds a direction; at most two fit. Distances are metres.
  void add(Link* link, float to_link_end, float from_link_start) {
    links_.at(count_) = link;
    origin_distances_[count_] = to_link_end;
    destination_distances_[count_] = from_link_start;
    ++count_;
  }

  std::span<Link* const> links() const { return {links_.data(), count_}; }
  // From the location to the end of each link.
  std::span<const float> origin_distances() const { return {origin_distances_.data(), count_}; }
  // From the start of each link to the location.
  std::span<const float> destination_distances() const { return {destination_distances_.data(), count_}; }
  // From the location to the side of the link; both kinds of distance include it.
  float setback() const { return setback_; }

 private:
  std::array<Link*, 2> links_ = {};
  std::array<float, 2> origin_distances_ = {};
  std::array<float, 2> destination_distances_ = {};
  float setback_ = 0;
  std::uint8_t count_ = 0;
};

}  // namespace velmora

namespace Activity_Location_Components::Implementations {

// A place where trips start and end: a home, a workplace, a school, a shop. It doesn't change once it is read.
template <>
class Activity_Location_Implementation<MasterType_IntegratedModel> final
    : public Component<Activity_Location, Data_Object> {
 public:
  Point position() const { return {_x, _y}; }

  // The roads on which a trip from or to here may start or end, nearest first, each once; there may be none.
  std::span<Link* const> _origin_links() const { return _drive_links; }
  std::span<Link* const> _destination_links() const { return _drive_links; }

  // The same for walkways and bikeways, with the metres that each link adds; empty without multimodal routing.
  std::span<Link* const> _origin_walk_links() const { return _walk_access.links(); }
  std::span<Link* const> _destination_walk_links() const { return _walk_access.links(); }
  std::span<const float> _origin_walk_link_distances() const { return _walk_access.origin_distances(); }
  std::span<const float> _destination_walk_link_distances() const { return _walk_access.destination_distances(); }
  std::span<Link* const> _origin_bike_links() const { return _bike_access.links(); }
  std::span<Link* const> _destination_bike_links() const { return _bike_access.links(); }
  std::span<const float> _origin_bike_link_distances() const { return _bike_access.origin_distances(); }
  std::span<const float> _destination_bike_link_distances() const { return _bike_access.destination_distances(); }

  Zone* _zone = nullptr;
  std::vector<Link*> _drive_links;
  Access_Links _walk_access;
  Access_Links _bike_access;

  // The facilities that serve this location; each list of distances (metres) is parallel to its facilities.
  std::vector<Parking*> _free_parking_facilities;
  std::vector<float> _free_parking_distances;
  std::vector<Parking*> _paid_parking_facilities;
  std::vector<float> _paid_parking_distances;

  std::int32_t _uuid = -1;
  std::int32_t _internal_id = -1;    // position in the network's list of locations
  std::int64_t _popsyn_region = -1;  // for a host to read, as are the next two
  std::int32_t _county = 0;
  float _res_charging = 0;
  Types::LAND_USE _land_use = {};
  float _x = 0;  // metres, finite
  float _y = 0;
  float _avg_parking_cost = 0;  // dollars: of an hour from 08:00 if facilities are listed, else as the table says
  bool _stop_flag = false;
};

}  // namespace Activity_Location_Components::Implementations
