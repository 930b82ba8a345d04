#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"
#include "tnc_operator/TNC_Operator_Types.h"
#include "transit_agencies_operations/Passenger.h"

namespace TNC_Operator_Components::Implementations {

// One ride that is asked for: by a passenger, for goods, or to move an e-scooter.
//
//   auto request = Make_Owned<TNC_Request>(from, to, passenger);
//   MasterType_IntegratedModel::tnc_operators->_Choose_Operator(*request, TNC_Operator_Delivery_Types::person);
//   if (TNC_Operator* chosen = request->_operator) chosen->_assign_TNC(std::move(request));
//
// One thread uses it at a time. Times are seconds from the start of the run, distances miles, money dollars.
template <>
class TNC_Request_Implementation<MasterType_IntegratedModel> final : public Component<TNC_Request, Data_Object> {
 public:
  // A ride that is wanted now, between two places with links. It takes its zones and `_od_distance` from them.
  TNC_Request_Implementation(Place origin, Place destination, Passenger* passenger = nullptr);

  // Where the car really stops.
  Place pickup() const { return {_adjusted_origin_location, _adjusted_origin_link}; }
  Place dropoff() const { return {_adjusted_destination_location, _adjusted_destination_link}; }

  // Hands in its row of "TNC_Request". It must have an operator.
  void _create_tnc_request_record() const;

  // What is asked for.
  Passenger* const _person;
  const std::shared_ptr<io::Person> _person_record;
  const std::int64_t _passenger_id;  // -1 without one, but a person may have that id too
  Activity_Location* const _origin_location;
  Activity_Location* const _destination_location;
  Link* const _origin_link;
  Link* const _destination_link;
  std::int32_t _origin_zone;  // indexes
  std::int32_t _destination_zone;
  Vehicle_Type_Keys _service_mode = Vehicle_Type_Keys::TAXI;
  std::int32_t _party_size = 1;
  float _request_time;
  float _reserve_time;  // later than now for a ride that is booked ahead
  float _od_distance;   // in a straight line
  float _estimated_od_travel_time = 0;
  float _access_walk_duration = 0;  // from the reserve time until the passenger is at the pickup; the car waits
  float _added_time_for_pickup = usual_time_at_curb;
  float _added_time_for_dropoff = usual_time_at_curb;
  // For a delivery: the car waits until `_prep_duration` after the request, and is paid for its whole tour so far.
  bool _accumulate_distance = false;
  float _prep_duration = 0;
  // An e-scooter to be moved: whoever asks for that has claimed it, and the operator puts it back.
  Micromobility_Vehicle* _escooter = nullptr;

  // What is chosen.
  TNC_Operator* _operator = nullptr;
  TNC_Service_Types _service_type = TNC_Service_Types::NO_SERVICE;
  std::int32_t _seating_type = any_seating;
  bool _pooled = true;

  // How it is served.
  std::int32_t _request_id = -1;  // -1 until the next matching
  std::int32_t _number_of_attempts = 0;
  TNC_Vehicle* _assigned_vehicle = nullptr;
  std::vector<const TNC_Vehicle*> _cars_without_a_way;  // to the pickup, as they found when they set out
  Activity_Location* _adjusted_origin_location;
  Activity_Location* _adjusted_destination_location;
  Link* _adjusted_origin_link;
  Link* _adjusted_destination_link;
  // Not by way of a designated stop: for goods, for an e-scooter, and where no road leads to the stop.
  bool _to_the_door;
  bool _egress_walk = false;  // the ride ends at a designated stop, from which the passenger walks
  float _egress_walk_duration = 0;
  float _assignment_time = 0;
  float _pickup_time = 0;
  float _dropoff_time = 0;
  float _distance = 0;
  float _estimated_fare = 0;  // for a host to read
  float _fare = 0;
  float _discount = 0;  // for the fare model to set

  static constexpr float usual_time_at_curb = 30;
};

}  // namespace TNC_Operator_Components::Implementations
