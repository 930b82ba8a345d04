#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "core/Allocation.h"
#include "core/Model.h"
#include "core/Spin_Lock.h"
#include "tnc_operator/TNC_Operator_Types.h"
#include "tnc_operator/dispatch/Fleet_Map.h"
#include "tnc_operator/strategies/Strategies.h"
#include "tnc_operator/vehicle/Car_Description.h"

namespace TNC_Operator_Components::Implementations {

// A ride-hailing operator and its fleet. A host sets it up between loading a region and running it:
//
//   TNC_Operator& cabs = TNC_Operator::add("Cabs");
//   cabs.add_vehicle({.id = id, .characteristics = &sedan, .record = row, .location = &depot});
//
// From then on any worker may use it.
class TNC_Operator_Implementation : public Ride_Hailing_Service {
 public:
  // A new operator, which the network owns and lists. It serves all zones, with the plain strategies. The first one
  // brings the operator chooser into being. Fatal in a world that can't run.
  static TNC_Operator& add(std::string name,
                           TNC_Operator_Delivery_Types delivery_type = TNC_Operator_Delivery_Types::person,
                           Idle_Structure idle_structure = Idle_Structure::by_zone);
  TNC_Operator_Implementation(std::string name, Idle_Structure idle_structure);
  ~TNC_Operator_Implementation();

  // A new car, idle at its location; one whose battery is low by the present charging strategy goes to charge first. A
  // description that can't be used is fatal.
  TNC_Vehicle& add_vehicle(const Car_Description& description);
  // A depot, which must have service bays.
  void add_service_station(const EV_Charging_Station& station);
  // A designated stop, which must lie on a road.
  void add_stop(Activity_Location& location);

  // Takes a request for which it was chosen: quotes the fare, settles pooling, numbers it and queues it for matching.
  // Each request ends with one row of "TNC_Request". It is freed as soon as its passenger was told that the ride is
  // refused or over.
  TNC_Request& _assign_TNC(Owned<TNC_Request> request);
  // Takes back a request from a car that finds no way to the pickup. Another gets it, up to the third.
  void match_again(Owned<TNC_Request> request);
  // Ends a request that won't be served.
  static void refuse(Owned<TNC_Request> request);

  // The fare for the estimated time and distance of a request. One that is no number is logged as an error.
  float quote(TNC_Request& request, TNC_Service_Types service) const;
  // The fare for a ride that is over; fatal if that is no number.
  float bill(TNC_Request& request) const;
  // The depot nearest to a point; fatal if the operator has none.
  EV_Charging_Station& _find_nearest_service_station(Point point) const;
  // The designated stop nearest to a location. It is the location itself if the operator has no stop, or, with
  // `_limit_stop_distance`, none within `_max_distance_to_stop`.
  Activity_Location& _find_nearest_stop(Activity_Location& location) const;

  std::span<const Owned<TNC_Vehicle>> vehicles() const { return _vehicles; }

  // When the world has stopped: ends the rides and the requests that are left.
  void end_day();

  Strategies _strategies;
  std::vector<TNC_Service_Types> _services = {TNC_Service_Types::STANDARD};
  std::map<std::int32_t, float> _zone_wait_minutes;  // what passengers expect, by zone index; 0 where it has no entry
  float _circuity_factor = 1.3f;                     // miles driven for each mile in a straight line
  bool _use_designated_stops = false;                // a taxi lets its passengers off at the nearest stop
  bool _limit_stop_distance = false;
  float _max_distance_to_stop = 0;    // miles
  bool _bypass_tnc_and_ride = false;  // rides to and from transit take their planned time, without a car

  Fleet_Map _fleet_map;
  Zone_Minutes _zone_waits;                       // how long its own passengers waited
  std::vector<std::int32_t> _zone_request_count;  // by the index of the origin zone

 private:
  std::vector<Owned<TNC_Vehicle>> _vehicles;  // by `_fleet_index`
  Owned<TNC_Strategy_Worker> worker_;
  Point_Index _stops;
  Point_Index _service_stations;

  Spin_Lock _lock = 0;  // guards `_zone_request_count`
};

}  // namespace TNC_Operator_Components::Implementations

namespace velmora {

// `end_day` of every operator.
void end_ride_hailing();

}  // namespace velmora
