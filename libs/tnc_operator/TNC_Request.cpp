/*
 * Builds a ride request from two places and, when it is over, turns it into a row of output. The
 * constructor fixes what is asked for; operator, car, times and fare are filled in later by those
 * who choose and serve the ride. The row is drawn from whatever the fields hold at that moment, so
 * it has to be written after the last change to them.
 */
#include "tnc_operator/TNC_Request.h"

#include "core/Clock.h"
#include "database_schema/demand/Shared_Mobility.h"
#include "io/Demand_Records.h"
#include "tnc_operator/TNC_Operator.h"
#include "tnc_operator/vehicle/TNC_Vehicle.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/Activity_Location.h"

namespace TNC_Operator_Components::Implementations {

// Both places need a link, since the distance is measured between the links even where there are
// locations. The adjusted ends start out equal to those asked for, so `pickup()` and `dropoff()`
// work at once, and a designated stop replaces them later. Both times start at the present; a ride
// booked ahead gets a later `_reserve_time` afterwards. Without a passenger the id is -1, the
// person's record is null and the ride goes to the door.
TNC_Request::TNC_Request_Implementation(Place origin, Place destination, Passenger* passenger)
    : _person(passenger),
      _person_record(passenger ? passenger->passenger_record() : nullptr),
      _passenger_id(passenger ? passenger->passenger_id() : -1),
      _origin_location(origin.location),
      _destination_location(destination.location),
      _origin_link(origin.link),
      _destination_link(destination.link),
      _origin_zone(origin.zone_index()),
      _destination_zone(destination.zone_index()),
      _request_time(now()),
      _reserve_time(now()),
      _od_distance(miles_spanned(*origin.link, *destination.link)),
      _adjusted_origin_location(origin.location),
      _adjusted_destination_location(destination.location),
      _adjusted_origin_link(origin.link),
      _adjusted_destination_link(destination.link),
      _to_the_door(!passenger) {}

// Works at whatever stage the ride ended. One that was never picked up still has 0 for its pickup
// and dropoff times, its fare and its distance.
void TNC_Request::_create_tnc_request_record() const {
  // Without an open output there is no row, and the operator isn't read either.
  if (!the_demand_records().is_open()) return;
  // An end that is just a road has no location and is written as 0; its link still tells where it
  // is.
  const auto id_of = [](const Activity_Location* location) { return location ? location->_uuid : 0; };
  // The vehicle is null for a request that `match_again` has taken back from its car. The fare is
  // the one in `_fare`; the estimate quoted at the start is not part of the row. All links are
  // read without a check, the adjusted ones too, so whoever moves an end to a stop must set its
  // link along with its location.
  the_demand_records().add(io::TNC_Request{.tnc_operator = _operator->_name,
                                           .TNC_request_id = _request_id,
                                           .request_time = _request_time,
                                           .reserve_time = _reserve_time,
                                           .assignment_time = _assignment_time,
                                           .pickup_time = _pickup_time,
                                           .dropoff_time = _dropoff_time,
                                           .access_walk_duration = _access_walk_duration,
                                           .egress_walk_duration = _egress_walk_duration,
                                           .origin_location = id_of(_origin_location),
                                           .destination_location = id_of(_destination_location),
                                           .origin_link = _origin_link->dbid,
                                           .destination_link = _destination_link->dbid,
                                           .adjusted_origin_location = id_of(_adjusted_origin_location),
                                           .adjusted_destination_location = id_of(_adjusted_destination_location),
                                           .adjusted_origin_link = _adjusted_origin_link->dbid,
                                           .adjusted_destination_link = _adjusted_destination_link->dbid,
                                           .origin_zone = _origin_zone,
                                           .destination_zone = _destination_zone,
                                           .service_mode = static_cast<int>(_service_mode),
                                           .pooled_service = _pooled,
                                           .party_size = _party_size,
                                           .estimated_od_travel_time = _estimated_od_travel_time,
                                           .person = _person_record,
                                           .assigned_vehicle = _assigned_vehicle ? _assigned_vehicle->record : nullptr,
                                           .number_of_attempts = _number_of_attempts,
                                           .fare = _fare,
                                           .distance = _distance,
                                           .discount = _discount,
                                           .added_time_for_pickup = _added_time_for_pickup,
                                           .added_time_for_dropoff = _added_time_for_dropoff,
                                           .service_type = _service_type,
                                           .seating_type = _seating_type,
                                           .prep_duration = _prep_duration});
}

}  // namespace TNC_Operator_Components::Implementations
