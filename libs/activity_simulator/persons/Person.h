#pragma once

#include <atomic>
#include <cstdint>

#include "activity_simulator/choice/Chooser_State.h"
#include "activity_simulator/mover/Person_Mover.h"
#include "activity_simulator/persons/Household.h"
#include "activity_simulator/persons/Person_Planner.h"
#include "activity_simulator/persons/Person_Properties.h"
#include "activity_simulator/schedule/Person_Scheduler.h"
#include "core/Component.h"
#include "core/Model.h"
#include "repository/Random_Engine.h"

namespace Person_Components::Implementations {

// Somebody who plans activities and travels between them. One slot holds the person with planner, schedule and mover;
// its event is the mover's. The household makes and owns its members.
//
// The events of a person and of its plans may be due on several workers at once, so each holds a `Turn`. All that
// isn't constant is used only in the person's turn, unless it says otherwise.
template <>
class Person_Implementation<MasterType_IntegratedModel> final : public Component<Person, Execution_Object> {
 public:
  // The person's turn, until the end of the scope. A thread that has it may take it again. It is the first lock to be
  // taken, and only a child's turn may wait for another: that of the adult who escorts it.
  class Turn {
   public:
    explicit Turn(Person& person);
    Turn(const Turn&) = delete;
    ~Turn();

   private:
    Person* taken_;  // null if the thread had it already
  };

  Person_Implementation(Household& household, std::int64_t id);

  Activity_Location* home() const { return _household._home; }

  // Whether the person can be at `location` from `start` to `end`, in seconds, and keep all other plans but stays at
  // home. For the person's turn, or for another member who holds the household's lock.
  bool _Is_Free(float start, float end, const Activity_Location* location) const;

  Household& _household;
  const std::int64_t _id;  // the key of its row
  Person_Static_Properties _static_properties;
  QUELTA_Person_Properties_Implementation _properties;
  // For all its choices and draws; seeded from the scenario's seed and the id.
  RNG_Components::Implementations::RandomEngine _random_engine;
  Chooser_State _chooser_state;

  Person_Planner _planner{*this};
  Person_Scheduler _scheduler{*this};
  Person_Mover _mover{*this};

  Activity_Location* _current_location;
  // Gives the person its rides wherever it can, also where another is cheaper. Null for no preference.
  const TNC_Operator* _preferred_tnc_operator = nullptr;
  float _route_weight = 1;             // the routing weight factor of its trips
  const std::uint8_t _planning_index;  // the members of a household enter plans into their schedules in this order
  bool _pretrip_information = false;   // it looks for network events before it leaves

 private:
  static constexpr std::int16_t nobody = -1;
  std::atomic<std::int16_t> thread_in_turn_ = nobody;
};

}  // namespace Person_Components::Implementations
