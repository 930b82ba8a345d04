#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "core/Revision.h"
#include "core/Spin_Lock.h"
#include "traffic_simulator/places/Parking_Rule.h"
#include "traffic_simulator/places/Parking_Type.h"
#include "traffic_simulator/places/Point_Index.h"

namespace velmora::io {
struct Person;
struct Vehicle;
}  // namespace velmora::io

namespace velmora {

// The types that count as parking on the street, in the order in which drivers look for them.
inline constexpr std::array on_street_types = {Parking_Components::Types::PARKING_TYPE::STREET,
                                               Parking_Components::Types::PARKING_TYPE::METER,
                                               Parking_Components::Types::PARKING_TYPE::LOCATION};

// Who comes to park, as the record of the stay names them.
struct Parking_Guest {
  std::int64_t vehicle;  // its id
  std::shared_ptr<io::Vehicle> vehicle_record = {};
  std::shared_ptr<io::Person> person_record = {};
  std::int32_t choice_id = -1;
  bool is_tnc_vehicle = false;
};

// A vehicle that stands in a space. Times are seconds.
struct Parking_Info {
  Parking_Guest guest;
  float time_in;
  float anticipated_duration = -1;  // -1 when it came without a reservation
  bool escooter_borrowed = false;
};

}  // namespace velmora

namespace Parking_Components::Implementations {

// A garage, lot or stretch of kerb. Any thread may call its operations.
//
// Some workers may ask how full it is in the step in which others change that. So that the answer doesn't depend on who
// is faster, in a running world it tells how full it was before the step. It never reserves more spaces than it has, so
// callers that reserve in the same iteration have to do so in a fixed order.
template <>
class Parking_Implementation<MasterType_IntegratedModel> final : public Component<Parking, Execution_Object> {
 public:
  // Schedules `unpark_at_end` for three seconds before the end of the run.
  Parking_Implementation();

  // What `hours` cost from `start_time` (seconds) on, or `unavailable_cost`.
  float _get_cost(float start_time, float hours) const { return cost_of_stay(_parking_rules, start_time, hours); }

  // Whether a space can be reached, and is neither taken nor reserved.
  bool has_room() const;
  // The share of the spaces that are taken or reserved; 1 without any.
  float occupancy() const;
  bool has_escooters() const;

  // Keeps a space for the vehicle if there is room, no closed road before it, and the stay costs less than 1000; says
  // whether it did.
  bool _Reserve_Parking(std::int64_t vehicle, float start_time, float hours);
  // Offers the space that is kept for the vehicle, which won't come, to others again.
  void cancel_reservation(std::int64_t vehicle);

  // Takes the vehicle in, on its reservation if it has one, and also when the facility is full. If there is an
  // e-scooter to lend, `borrows_escooter` is asked, under the facility's lock.
  void _Park_Vehicle(Parking_Guest guest, const std::function<bool()>& borrows_escooter = {});

  // Lets the vehicle go, takes its e-scooter back, records the stay and returns what it costs. For one that isn't here:
  // an error in the log, unless all have been let go at the end of the run, and nothing.
  std::optional<float> _Unpark_Vehicle(std::int64_t vehicle);

  // The same for every vehicle that is here.
  void unpark_all();

  // Empties the facility and warns about reservations that were never used.
  static void unpark_at_end(Parking* parking, Event_Response& response);

  // Where its first link starts.
  Point position() const;

  std::span<const Parking_Rule> _parking_rules;  // by ascending priority, one for each
  std::int32_t _uuid = -1;
  std::int32_t _internal_id = -1;  // position in the network's `_parking_container`
  Types::PARKING_TYPE _parking_type = {};
  std::int32_t _capacity = 1;
  float _close_time = 0;  // seconds; for a host to read, as are the two offsets
  Zone* _zone = nullptr;
  std::span<Link* const> _links;  // the one or two directions of its road
  Link* _walk_link = nullptr;     // only with multimodal routing
  float _offset = 0;              // metres
  float _walk_offset = 0;
  std::int32_t _num_escooters = 0;

 private:
  struct Reservation {
    std::int64_t vehicle;
    float anticipated_duration;  // seconds
  };

  // Whether its road is closed in both directions.
  bool is_cut_off() const;
  // For the holder of the lock. `spaces_in_use` tells what is taken or reserved, as it was before the current step.
  // `begin_change` has to be called before either list changes.
  int taken_or_reserved() const;
  int spaces_in_use() const;
  void begin_change();
  float end_stay(const Parking_Info& stay);

  mutable Spin_Lock _parking_lock = 0;  // guards all below, and the e-scooters
  std::vector<Parking_Info> _parked_vehicles;
  std::vector<Reservation> _reservations;
  Revision changed_at_ = __revision_omega;  // the step in which a list last changed
  int in_use_before_ = 0;                   // the spaces in use before that step
  bool has_closed_ = false;                 // the run ends, and whoever leaves now has been let go already
};

}  // namespace Parking_Components::Implementations
