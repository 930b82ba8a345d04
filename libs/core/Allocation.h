// Making and releasing component objects, on any thread.
//
// An object belongs to whoever allocated it, and stays valid until that owner frees it: `Free`, `delete` and the end of
// an `Owned` are the same. Terminating or initialising the world only cancels its event, so owners and the world may go
// in either order. An agent without an owner frees itself, by the response `__revision_free`, and calls `Hand_To_World`
// so that the world frees it if the run ends first. No thread may free an object while another runs its callback.
#pragma once

#include <memory>
#include <new>
#include <type_traits>
#include <utility>

#include "core/Component.h"
#include "core/Fatal_Error.h"
#include "core/Memory_Allocation.h"

namespace velmora {

// Storage for one T: a slot of its manager's blocks if T is scheduled, else from the heap. The caller constructs the
// object in it with `::new (storage) T`, on the same thread and before it allocates another T.
template <class T>
T* _allocate() {
  IncrementMemory(T::component_id, sizeof(T));
  if constexpr (T::is_scheduled) {
    static_assert(alignof(T) <= __cache_line_size);
    static_assert(std::is_same_v<T, typename T::Manager::Component_Type>, "A subclass would not fit the slots");
    if (!T::component_manager) THROW_FATAL_ERROR(type_name<T>() << " isn't registered as a scheduled component type");
    T::next_object_mem_block = T::component_manager->privAllocate(sizeof(T));
    return static_cast<T*>(T::Manager::address(T::next_object_mem_block));
  } else {
    return std::allocator<T>().allocate(1);
  }
}

// A new T, constructed from `arguments`; without any it is value-initialised. It isn't scheduled yet.
template <class T, class... Arguments>
T* Allocate(Arguments&&... arguments) {
  T* const storage = _allocate<T>();
  [[maybe_unused]] Slot slot;
  if constexpr (T::is_scheduled) slot = T::next_object_mem_block;
  try {
    return ::new (static_cast<void*>(storage)) T(std::forward<Arguments>(arguments)...);
  } catch (...) {
    DecrementMemory(T::component_id, sizeof(T));
    if constexpr (T::is_scheduled) {
      T::next_object_mem_block = {};
      T::component_manager->abandon(slot);
    } else {
      std::allocator<T>().deallocate(storage, 1);
    }
    throw;
  }
}

// Destroys and releases an object that `Allocate` made. A null data object is a fatal error.
template <class T>
void Free(T* object) {
  if constexpr (std::is_base_of_v<Scheduled_Object, T>) {
    delete object;
  } else {
    DecrementMemory(T::component_id, sizeof(T));
    Data_Component_Manager_Base::Free(object);
  }
}

// The owner of a component object.
template <class T>
using Owned = std::unique_ptr<T>;

// `Allocate`, for an owner.
template <class T, class... Arguments>
Owned<T> Make_Owned(Arguments&&... arguments) {
  return Owned<T>(Allocate<T>(std::forward<Arguments>(arguments)...));
}

}  // namespace velmora
