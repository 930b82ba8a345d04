// Who offers rides where: all that routes and choices need to know of ride-hailing. The operators fill it in.
#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "core/Matrix.h"
#include "core/Model.h"

namespace TNC_Operator_Components::Types {

enum TNC_Operator_Delivery_Types { mixed = 0, person = 1, meals_and_grocery = 2, relocator = 3 };

}  // namespace TNC_Operator_Components::Types
using TNC_Operator_Components::Types::TNC_Operator_Delivery_Types;

namespace velmora {

// An operator as the network's lists know it.
struct Ride_Hailing_Service {
  // Whether the zone lies in the service area.
  bool serves(const Zone& zone) const;

  std::string _name;
  std::vector<bool> _service_area;      // by zone index
  bool _log_tnc_and_ride = false;       // it offers first-mile and last-mile rides, whose requests are counted
  bool _excludes_private_cars = false;  // nobody drives or is driven privately where it serves
};

// Durations that were measured, by zone index and thread index.
struct Zone_Minutes {
  Zone_Minutes(std::size_t zones, std::size_t threads) : sum(zones, threads), count(zones, threads) {}

  void add(int zone, int thread_index, float seconds) {
    sum(zone, thread_index) += seconds / 60;
    ++count(zone, thread_index);
  }

  matrix<float> sum;
  matrix<int> count;
};

// What all operators together have seen, by zone index and thread index: no two threads write the same count.
struct Zone_Statistics {
  Zone_Statistics(std::size_t zones, std::size_t threads)
      : waits(zones, threads),
        egress_walks(zones, threads),
        access_requests(zones, threads),
        egress_requests(zones, threads),
        access_legs_with_route(zones, threads),
        egress_legs_with_route(zones, threads) {}

  // Counts a request between two zones. `time_s` is what the route takes; 999 minutes or more say that there is none.
  void _log_access_egress_TNC_AND_RIDE(int origin_zone, int destination_zone, float time_s, int thread_index);

  Zone_Minutes waits;         // for a car, by the zone of the pickup
  Zone_Minutes egress_walks;  // from a designated stop, by the zone of the destination

  // Requests for ride-hailing with transit.
  matrix<int> access_requests;
  matrix<int> egress_requests;
  matrix<int> access_legs_with_route;
  matrix<int> egress_legs_with_route;
};

// The network's operators of one kind of delivery; for `mixed`, all. None without "use_tnc_system".
const std::vector<Ride_Hailing_Service*>& services_of(TNC_Operator_Delivery_Types type);

// The first operator for persons that serves both zones, or null. A null zone is served by nobody.
const Ride_Hailing_Service* first_service_between(const Zone* origin, const Zone* destination);

// Whether a first-mile or last-mile ride may start or end on the link: the zones of both its ends have the same first
// operator for persons, and that one offers such rides.
bool _Evaluate_FMLM_Availability(const Link& link);

}  // namespace velmora
