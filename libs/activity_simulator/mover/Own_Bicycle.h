#pragma once

#include <atomic>

#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// The bicycle of the household that a person has taken, from leaving home on it until being back on it. It stays where
// it is left, and only there the person can go on by it. For the person's turn, unless it says otherwise.
class Own_Bicycle {
 public:
  // Whether it is away from home. Any thread may ask.
  bool is_out() const { return place_.load(std::memory_order_relaxed); }
  bool stands_at(const Activity_Location& place) const { return place_.load(std::memory_order_relaxed) == &place; }

  // Whether the person has one to leave `place` on. At home it is any that the other members have left there.
  bool is_at_hand(const Person& person, const Activity_Location& place) const;
  // Takes it, if there is one.
  bool take(const Person& person, const Activity_Location& place);
  // Notes where a trip by this mode has left it.
  void trip_ended(const Person& person, Vehicle_Type_Keys mode, const Activity_Location& destination);

 private:
  std::atomic<const Activity_Location*> place_ = nullptr;  // null while it is at home and free
};

}  // namespace velmora
