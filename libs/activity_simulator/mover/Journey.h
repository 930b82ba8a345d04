#pragma once

#include <variant>

#include "activity_simulator/choice/Mode_Chooser.h"
#include "activity_simulator/mover/Drive.h"
#include "activity_simulator/mover/Escooter_Ride.h"
#include "activity_simulator/mover/Hailed_Ride.h"
#include "activity_simulator/mover/Multimodal_Movement.h"
#include "activity_simulator/mover/Under_Way.h"
#include "core/Allocation.h"
#include "core/Model.h"
#include "core/Sub_Iterations.h"
#include "transit_agencies_operations/Passenger.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {

// One trip of a person, from its first preparation until it has ended. What all trips share is here: they are prepared,
// routed, and set out. Then a `Drive`, a `Hailed_Ride`, an `Escooter_Ride` or a `Multimodal_Movement` takes the person
// on, until it ends the journey. Each step names the next, or hands the person to a vehicle, which calls back. A trip
// that can't be simulated is no error: it ends after the time that it should take.
//
// For the person's turn; what a `Passenger` is told takes that itself. Times are seconds from the start of the run.
class Journey final : public Passenger {
 public:
  using Step = sub_iteration::Step;

  // The trip to an activity of the person's schedule. Its first step is `pretrip_information`.
  Journey(Person& person, Activity_Plan& activity);
  ~Journey();

  // Takes the step that the mover was loaded for. Any other is fatal.
  void take_step(Step step);
  // Whether it has its `plan`, which says where it ends.
  bool is_planned() const { return plan_ != nullptr; }
  // Until then the trip is only being prepared.
  bool has_set_out() const { return stage_ != Stage::preparing; }
  // If so, the plan holds the trip as it was made, and the mover has to do the arrival.
  bool has_ended() const { return stage_ == Stage::ended; }

  Person& person() const { return person_; }
  Activity_Plan& activity() const { return activity_; }
  // Where it begins. It ends at the activity's destination.
  Activity_Location& origin() const { return *origin_; }
  // From the step `pretrip_routing` on.
  Movement_Plan& plan() const { return *plan_; }
  // Why the trip wasn't simulated to its end, if it wasn't.
  Artificial_Trip artificial() const { return artificial_; }

  // Only on a trip in the person's own car.
  Drive& drive() { return std::get<Drive>(way_); }
  // The whole trip, or a leg of it.
  Hailed_Ride& hailed_ride() { return hailed_ride_; }
  // Null unless the trip is simulated in the multimodal network.
  Multimodal_Movement* multimodal() { return std::get_if<Multimodal_Movement>(&way_); }

  // For the classes that take the person on.
  void go_on_at(float time, Step step);
  // The next step is taken now, but by one person after the other, as each may take what another wants too.
  void go_on_in_turn();
  void wait_for_route();
  // The person hasn't left after all, and prepares anew, to go by `mode`.
  void start_over(Vehicle_Type_Keys mode);
  void mark_artificial(Artificial_Trip why) { artificial_ = why; }
  // The rest isn't simulated.
  void _Schedule_Artificial_Arrival_Event();
  // The car has left the road, and the trip ends `seconds` from now.
  void end_drive(float seconds);
  void end();

  std::int64_t passenger_id() const override;
  std::shared_ptr<io::Person> passenger_record() const override;
  Passenger_Profile profile() const override;
  double draw() override;
  void car_assigned(Vehicle& car) override;
  void boarded(Place_On_Board place) override;
  void refused() override;
  float alighted(const Drop_Off& drop_off) override;

 private:
  enum class Stage { preparing, under_way, arriving, ended };

  // Before leaving.
  void _Do_Pretrip_Information_Acquisition();
  void settle_mode();
  void hand_back_unused_car();
  void _Do_Pretrip_Routing();
  bool wants_route() const;
  bool goes_nowhere() const;
  void route();

  // Leaving.
  void depart();
  void _Do_Movement();
  void _Do_Multimodal_Movement();
  void recover_from_failed_route();
  void _Replan_Movement(Allowed_Modes allowed);

  void travel(Step step);
  void arrive();
  void end_with_the_run();

  Person& person_;
  const Under_Way under_way_{person_};
  Activity_Plan& activity_;
  Activity_Location* const origin_;
  Owned<Movement_Plan> plan_;
  Hailed_Ride hailed_ride_{*this};
  std::variant<std::monostate, Drive, Escooter_Ride, Multimodal_Movement> way_;
  int times_replanned_ = 0;
  Artificial_Trip artificial_ = Artificial_Trip::no;
  Stage stage_ = Stage::preparing;
};

}  // namespace velmora
