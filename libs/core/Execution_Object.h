// The roots of component objects: plain data, and agents that the engine runs when they are due.
#pragma once

#include <cstddef>
#include <cstdint>
#include <new>
#include <type_traits>

#include "core/Revision.h"

namespace velmora {

class Object_Block;

// A callback's answer: when its object runs next. A callback that doesn't set it ends the object's events, until
// another one is loaded. `__revision_free` has the object destroyed and released.
struct Event_Response {
  Revision next_revision = __revision_omega;
};

using Event_Callback = void (*)(void* object, Event_Response& response);

// The place of a scheduled object.
struct Slot {
  Object_Block* block = nullptr;
  std::uint32_t index = 0;
};

class Base_Object {
 public:
  virtual ~Base_Object() = default;

  std::uint64_t _component_id = 0;
};

// An ordinary object, on the heap or by value.
class Data_Object : public Base_Object {};

// An object with at most one pending event. `Allocate` makes it in a slot of its type's manager; one that is made by
// value has no slot, and scheduling it is a fatal error. Any thread may schedule it, at any time.
class Scheduled_Object : public Base_Object {
 public:
  Scheduled_Object() = default;
  Scheduled_Object(const Scheduled_Object&) = delete;
  Scheduled_Object& operator=(const Scheduled_Object&) = delete;

  static void* operator new(std::size_t) = delete;
  // `delete` cancels the event, destroys the object and returns its slot.
  static void operator delete(Scheduled_Object* object, std::destroying_delete_t);

  // Has `callback` called with this object at `revision`, in place of the pending event. A revision before the world's
  // takes the world back to it.
  //
  // What is loaded while the object's callback runs counts once that has ended. The callback loaded last is called
  // next, at the earliest of these revisions: the response, the last one that the running callback loaded, and all that
  // other threads loaded. The response `__revision_free` frees the object whatever was loaded.
  template <class T>
  void Load_Event(void (*callback)(T*, Event_Response&), Revision revision) {
    static_assert(std::is_base_of_v<Scheduled_Object, T>);
    privLoad_Event(reinterpret_cast<Event_Callback>(callback), revision);
  }
  // The same; a negative iteration is a fatal error, and a negative sub-iteration throws.
  template <class T>
  void Load_Event(void (*callback)(T*, Event_Response&), int iteration, int sub_iteration) {
    Load_Event(callback, checked_revision(iteration, sub_iteration));
  }
  void privLoad_Event(Event_Callback callback, Revision revision);
  // The same with the callback that was loaded last.
  void privReschedule(Revision revision);

  // When the object runs next; never if it isn't scheduled.
  Revision next_revision() const;

  // For an agent that has no owner and frees itself when it is done: if it is still there when the world is terminated
  // or initialised again, the world frees it.
  void Hand_To_World();

  // The block that holds the object; null if it has no slot.
  Object_Block* execution_block() const { return slot_.block; }

 protected:
  // Takes `slot` as the object's own if the object lies in it, and then clears it.
  void move_into(Slot& slot);

 private:
  friend class Object_Block;

  static Revision checked_revision(int iteration, int sub_iteration);
  Object_Block& block() const;

  Event_Callback event_callback_ = nullptr;  // guarded by the block's lock
  Slot slot_;
};

// The usual agent: its block keeps the revisions in an array, and runs the due objects in the order of their slots.
class Execution_Object : public Scheduled_Object {};

// An agent whose block keeps the revisions in a heap. An event for the iteration limit itself is dropped.
class Event_Object : public Scheduled_Object {};

}  // namespace velmora
