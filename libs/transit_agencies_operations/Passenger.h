// What transit and ride-hailing vehicles know of those whom they carry.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/Model.h"

namespace velmora::io {
struct Person;
}

namespace velmora {

// A traveller as the choices of a ride's operator, service and pooling see one. Codes are those of the table "Person".
struct Passenger_Profile {
  int age = 0;
  int gender = 0;
  int race = 0;
  int education = 0;
  int employment = 0;
  int journey_to_work_mode = 0;

  float household_income = 0;  // dollars a year
  int household_vehicles = 0;
  int household_workers = 0;
  int household_adults = 0;  // 18 or older
  int household_children = 0;

  float routed_travel_time = 0;  // seconds, of the whole trip
  int activity_type = -1;        // of the activity to which the trip leads
  const TNC_Operator* preferred_operator = nullptr;
};

// Where a passenger travels.
enum class Place_On_Board { transit_seat, transit_standing_room, hailed_car };

// How a ride in a hailed car ended. All but the first two leave the passenger short of the destination.
enum class Ride_End {
  arrived,
  removed_by_congestion,  // the car was taken out of a jam, and set down at the destination
  stranded,               // no road leads on: the rest of the way is left to the passenger
  cut_short,              // the run has ended, and the rest of the ride wasn't driven
};

// Where a hailed car has let its passenger off.
struct Drop_Off {
  Ride_End end = Ride_End::arrived;
  float fare = 0;  // dollars
  // The links of the ride, from boarding on. Never null, but empty if the car hasn't moved.
  const std::vector<Trajectory_Unit>* path = nullptr;
  // The walk that is left, from a designated stop; both null if there is none.
  Link* walk_from = nullptr;
  Link* walk_to = nullptr;
};

// Somebody who waits for a vehicle or rides in it. A wait ends with `boarded` or `refused`, unless the passenger gives
// it up first, as one has to whose transit trip is interrupted. Vehicles call it on any worker, and hold no lock while
// they do. The passenger only takes note then, and acts on it in an event of its own.
class Passenger {
 public:
  // Unique among passengers: it orders those who come at the same time.
  virtual std::int64_t passenger_id() const = 0;
  virtual std::shared_ptr<io::Person> passenger_record() const = 0;
  virtual Passenger_Profile profile() const = 0;
  // The next number in [0, 1) of the passenger's own sequence.
  virtual double draw() = 0;

  // This car is coming. It lasts as long as the network.
  virtual void car_assigned(Vehicle& /*car*/) {}
  virtual void boarded(Place_On_Board place) = 0;
  // The vehicle has no room, or can't come.
  virtual void refused() = 0;
  // The end of a ride in a hailed car; transit passengers get off by themselves. Returns the seconds of the walk that
  // is left.
  virtual float alighted(const Drop_Off& drop_off) = 0;

 protected:
  ~Passenger() = default;
};

}  // namespace velmora

using velmora::Passenger;
