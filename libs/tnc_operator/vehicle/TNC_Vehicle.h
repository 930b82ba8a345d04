#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "core/Sub_Iterations.h"
#include "repository/Keyed_Random.h"
#include "tnc_operator/vehicle/Car_Description.h"
#include "tnc_operator/vehicle/Repositioning.h"
#include "tnc_operator/vehicle/Stop_List.h"
#include "tnc_operator/vehicle/TNC_Status.h"
#include "tnc_operator/vehicle/Tour.h"
#include "traffic_simulator/places/charging/Charging_Customer.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace Vehicle_Components::Implementations {

// A ride-hailing car. It drives from stop to stop until it has none left, which ends a tour. Then it goes for service,
// cleaning or charging, parks, repositions or ends its shift, as its operator's strategies and its driver say.
//
// It needs no lock: the traffic, the matching, its own events and the stations use it in different sub-iterations.
template <>
class TNC_Vehicle_Implementation<MasterType_IntegratedModel> final : public Component<TNC_Vehicle, Execution_Object>,
                                                                     public Vehicle,
                                                                     private Charging_Customer {
 public:
  using Step = sub_iteration::Step;

  struct Counts {
    unsigned _num_tours_completed = 0;  // also the number of the current tour, from 0
    unsigned _num_pickups = 0;
    unsigned _num_dropoffs = 0;
    unsigned _num_charging_stops = 0;
    unsigned _num_service_stops = 0;  // since its service hour last began
    unsigned _num_cleaning_stops = 0;
    unsigned _num_parking_stops = 0;
    unsigned _num_enroute_switches = 0;  // towards a new stop
  };

  // For `TNC_Operator::add_vehicle`.
  TNC_Vehicle_Implementation(TNC_Operator& owner, std::int32_t fleet_index, const Car_Description& description);

  // The car's event: does what is due at the current sub-iteration. A status that doesn't fit that is fatal. A strategy
  // can send an idle car to a station by loading the event at `tnc_charging_decision`, `tnc_service_decision` or
  // `tnc_cleaning_decision`.
  static void move_TNC_in_network(TNC_Vehicle* car, Event_Response& response);

  // Whether it is free to turn to the request, has the seats and the range, and all on the ride are willing to share.
  bool can_take(const TNC_Request& request) const;
  // Gives it a request that it can take. Only for the matching.
  void take(Owned<TNC_Request> request);
  // Makes the stop that comes next at once, without driving, and so any after it for which there is no time left. Ends
  // the tour if none remains.
  void _dump_planned_trips_at_end();

  // The link on which it drives or stands.
  const Link& link() const;
  const Stop_List& stops() const { return stops_; }
  // The order that its stops would have if it were made now, with those of a `candidate`.
  std::vector<CSP_Label> _create_temp_shared_route(const TNC_Request* candidate = nullptr) const;
  const Counts& counts() const { return counts_; }

  TNC_Operator& _operator;
  const std::int32_t _fleet_index;
  const int _capacity;  // seats

 private:
  using Action = Type_Vehicle_TNC_Action;
  using Status = TNC_Status;

  // How far the last leg of the tour has come.
  enum class Progress : std::uint8_t { ended, about_to_leave, driving, needs_no_drive, dwelling_at_stop };

  // Legs
  void open_leg(Action action, Place target, const TNC_Request* request = nullptr);
  void start_leg(Action action, Place target, const TNC_Request* request = nullptr);
  void leave_stand();
  void route_leg();
  static void find_route(Movement_Plan& plan);
  bool drive_off();
  void entered_link() override;
  void unloaded() override;
  void tnc_unload_callback();
  void reach_target();
  void close_leg();
  void _tnc_complete_trip();
  void end_tour();
  void go_on_after(float seconds, Step step);
  bool _check_for_end_of_simulation() const;
  void _short_circuit_at_eod();
  bool is_serving_stop() const { return _tnc_status == Status::PICKUP || _tnc_status == Status::DROPOFF; }
  bool is_in_mid_trip() const;

  // The next stop
  bool is_free_to_turn() const;
  bool finds_its_way(const TNC_Request& request) const;
  void _decide_pickup_or_dropoff_next();
  void head_for(CSP_Label stop);
  void turn_to(Action action, CSP_Label stop);
  void take_new_route();
  void avoid_closed_road();
  void use_designated_stop(TNC_Request& request) const;
  bool has_range_for(std::span<const CSP_Label> order) const;
  void check_excess_times();
  bool is_late_for_a_rider() const;
  void _stop_drs_on_service_check();

  // At a stop
  void serve_stop();
  void give_up_route();
  void cancel_pickup(const TNC_Request& request);
  void go_to_the_door(TNC_Request& request);
  void end_ride_here(TNC_Request& request);
  void dwell();
  void finish_stop();
  void _finish_pickup();
  void _finish_dropoff();
  void _store_revenue_earned(TNC_Request& request);

  // Between tours
  void _tnc_idle_stay();
  void _decisions_at_end_of_trip();
  unsigned& service_stops();
  bool is_due_for_service(bool cleaning);
  bool _service_hour_check();
  void become_idle();
  void end_shift();
  void start_shift();
  std::optional<float> time_until_charging() const;
  bool decides_to_charge();
  bool decides_to_park();
  void _driver_reposition_decision();
  void _tnc_schedule_charging_trip();
  void _tnc_schedule_service_trip();
  void _tnc_schedule_clean_service_trip();
  void go_to_station(Action action, EV_Charging_Station& station);
  void _tnc_goes_to_xxx();
  void enter_facility();

  std::int64_t customer_id() const override { return vehicle_id; }
  Battery* battery_to_charge() override;
  void visit_ended(const Ended_Visit& visit) override;

  // Seconds from planning a leg until looking for its route, and until leaving.
  static constexpr float time_to_route = 1;
  static constexpr float time_to_leave = 2;

  Status _tnc_status = Status::IDLE;
  Progress progress_ = Progress::ended;
  bool _drs_enabled = true;  // it takes further requests
  bool _replan_shared_route = false;
  bool _reroute_requested = false;
  Place current_;  // where it last stopped
  Place target_;
  Stop_List stops_;
  Tour tour_;
  EV_Charging_Station* station_ = nullptr;  // to which it drives or at which it is; the same for `_parking`
  Parking* _parking = nullptr;

  const std::optional<Driver_Settings> _driver_settings;
  float _service_hour;
  float next_service_hour_ = 0;  // when the service stops start anew
  float earned_before_shift_ = 0;
  float _last_reposition_time = 0;
  Keyed_Random _random_engine;
  Revenue_By_Zone _revenue_by_zone;  // only with a driver
  Counts counts_;
};

}  // namespace Vehicle_Components::Implementations
