#pragma once

#include <optional>

#include "activity_simulator/choice/Mode_Chooser.h"
#include "activity_simulator/mover/Multimodal_Movement.h"
#include "activity_simulator/mover/Under_Way.h"
#include "core/Allocation.h"
#include "core/Model.h"
#include "core/Sub_Iterations.h"
#include "transit_agencies_operations/Passenger.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace Person_Components::Implementations {

// One trip of a person, from its first preparation until it has ended. Each step names the next, or hands the person to
// a vehicle, which calls back. A trip that can't be simulated is no error: it ends after the time that it should take.
// For the person's turn; what a `Passenger` is told takes that itself. Times are seconds from the start of the run.
class Journey final : public Passenger {
 public:
  using Artificial_Trip = Vehicle_Components::Types::Artificial_Trip;
  using Step = velmora::sub_iteration::Step;

  // The trip to an activity of the person's schedule. Its first step is `pretrip_information`.
  Journey(Person& person, Activity_Plan& activity);
  ~Journey();

  // Takes the step that the mover was loaded for. Any other is fatal.
  void take_step(Step step);
  // Until then the trip is only being prepared.
  bool has_set_out() const { return has_set_out_; }
  // If so, the plan holds the trip as it was made, and the mover has to do the arrival.
  bool has_ended() const { return has_ended_; }

  Person& person() const { return person_; }
  // Where it begins. It ends at the activity's destination.
  const Activity_Location& origin() const { return *origin_; }
  Activity_Plan& activity() const { return activity_; }
  // From the step `pretrip_routing` on. The plan of a drive leads from where the car stands to where it will be parked.
  Movement_Plan& plan() const { return *plan_; }
  // Only on a trip that is simulated in the multimodal network.
  Multimodal_Movement& multimodal() { return *multimodal_; }
  // Why the trip wasn't simulated to its end, if it wasn't.
  Artificial_Trip artificial() const { return artificial_; }

  // For its parts.
  void go_on_at(float time, Step step);
  void end();
  // The person hasn't left after all, and prepares anew, to go by `mode`.
  void start_over(Vehicle_Type_Keys mode);
  // Puts the person's car on the plan's next link.
  void drive();
  // Asks for a ride over the plan's next links. False, and nothing else, if no operator offers it.
  bool hail_ride();

  // The car has left the road, and the trip ends `seconds` from now.
  void end_drive(float seconds);
  // At the end of a drive: the facility in which the car is left, if there is one. The person then walks on.
  Parking* walk_from_parking_lot();
  // Drawn by that call, since the facility asks under its lock, when the person's turn can't be taken.
  bool would_borrow_escooter() const { return would_borrow_escooter_; }

  std::int64_t passenger_id() const override;
  std::shared_ptr<velmora::io::Person> passenger_record() const override;
  Types::Passenger_Profile profile() const override;
  double draw() override;
  void car_assigned(Vehicle& car) override;
  void boarded(Types::Place_On_Board place) override;
  void refused() override;
  float alighted(const Types::Drop_Off& drop_off) override;

  Parking* _destination_parking = nullptr;  // where a space is kept for the car

 private:
  // Before leaving.
  void _Do_Pretrip_Information_Acquisition();
  void settle_mode();
  void _Do_Pretrip_Routing();
  void prepare_drive();
  void wait_for_route();
  bool wants_route() const;
  bool goes_nowhere() const;
  void route();

  // Leaving.
  void depart();
  void _Do_Movement();
  void _Do_Multimodal_Movement();
  void recover_from_failed_route();
  void _Replan_Movement(Allowed_Modes allowed);
  void _Schedule_Artificial_Arrival_Event();

  // By car.
  void take_turn();  // chooses where to park, arrives in a car that has to charge, or claims an e-scooter
  void _plan_for_parking_at_destination();
  void _walk_to_parking_lot();
  void drive_off();

  // By e-scooter.
  void _schedule_person_movements_using_micromobility();
  void claim_escooter();
  void ride_escooter();
  void drop_off_escooter();

  // By ride-hailing.
  void _schedule_person_movements_using_TNC();
  void wait_for_ride(velmora::Owned<TNC_Request> request);
  void go_without_ride();
  void _person_boarded_tnc();
  void _person_arrived_after_tnc();

  void arrive();
  void end_with_the_run();

  Person& person_;
  const Under_Way under_way_{person_};
  Activity_Plan& activity_;
  Activity_Location* const origin_;
  velmora::Owned<Movement_Plan> plan_;
  std::optional<Multimodal_Movement> multimodal_;
  TNC_Request* _tnc_request = nullptr;  // its operator's, from the order until the ride ends or is refused
  Micromobility_Vehicle* escooter_ = nullptr;
  int times_replanned_ = 0;
  Artificial_Trip artificial_ = Artificial_Trip::no;
  bool would_borrow_escooter_ = false;
  bool has_set_out_ = false;
  bool has_ended_ = false;
};

}  // namespace Person_Components::Implementations
