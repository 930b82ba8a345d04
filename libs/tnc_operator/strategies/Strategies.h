// The five kinds of decision that an operator leaves to whoever builds its fleet. Several workers may ask for one at
// the same time, except for the assignment. Times are seconds, distances miles, money dollars.
#pragma once

#include <memory>
#include <span>

#include "core/Model.h"
#include "tnc_operator/TNC_Operator_Types.h"

namespace TNC_Operator_Components::Implementations {

// Matches requests with cars.
class TNC_Strategy_Implementation {
 public:
  virtual ~TNC_Strategy_Implementation() = default;

  // One of the `offers`, nearby cars that can all take the request; null leaves it for the next attempt.
  virtual TNC_Vehicle* _choose_vehicle(const TNC_Request& request, std::span<TNC_Vehicle* const> offers) = 0;

  float _retry_interval = 30;
  float _max_assignment_wait = 1800;  // after its reserve time, a request that has no car yet is refused
  // Whether a ride may be shared that only one operator serves; any other may be. No operator's counts but that of the
  // first one for persons.
  bool _default_pooling = true;
  bool _route_to_stop_link = false;  // cars drive to a stop's own link, not to the best link of its location

  // A car takes no more requests once one of its own is later than expected by more than both of these.
  float _max_excess_time = 600;
  float _max_excess_time_percent = 50;
  bool _keep_drs_on_excess = false;  // with this it goes on taking requests
};

}  // namespace TNC_Operator_Components::Implementations

namespace velmora {

using Assignment_Strategy = TNC_Operator_Components::Implementations::TNC_Strategy_Implementation;

class Fare_Strategy {
 public:
  virtual ~Fare_Strategy() = default;

  // For a quote as well as for the bill. It may note a `_discount` on the request.
  virtual float _get_fare(TNC_Request& request, TNC_Service_Types service, float travel_time, float distance) const = 0;
};

// Asked of an electric car that has ended a tour. A state of charge is percent.
class Charging_Strategy {
 public:
  virtual ~Charging_Strategy() = default;

  virtual bool charges_at_once(float state_of_charge) const = 0;
  // If the car is still idle after `_delay_minutes`. Until this is false, one at a station takes no request.
  virtual bool charges_when_idle(float state_of_charge) const = 0;

  float _delay_minutes = 10;
  float _range_reserve_percent = 10;  // of its full range, which a car keeps beyond its stops
};

// Asked of a car that has ended a tour.
class Service_Strategy {
 public:
  virtual ~Service_Strategy() = default;

  // Whether it has to go to a depot: for cleaning, or else for service. Service stops are those since the car's service
  // hour last began.
  virtual bool is_due(bool cleaning, unsigned tours_completed, unsigned service_stops) const = 0;

  bool _fixed_service_hour = false;  // cars go for service in the hour after their `service_hour`; else never
  // With this as well, a car that is due for service takes no more requests once its last stop lies this close to a
  // depot, and goes there after that stop.
  bool _check_service_on_replan = false;
  float _depot_distance_threshold = 1;
  float _service_duration = 1800;
  float _cleaning_duration = 600;
};

class Parking_Strategy {
 public:
  virtual ~Parking_Strategy() = default;

  // Where a car that has ended a tour waits; null leaves it where it is.
  virtual Parking* choose_facility(const TNC_Vehicle& car) const = 0;

  bool _enabled = false;
};

// None is ever null.
struct Strategies {
  std::unique_ptr<Assignment_Strategy> assignment;
  std::unique_ptr<Fare_Strategy> fare;
  std::unique_ptr<Charging_Strategy> charging;
  std::unique_ptr<Service_Strategy> service;
  std::unique_ptr<Parking_Strategy> parking;
};

}  // namespace velmora
