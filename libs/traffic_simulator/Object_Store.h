#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <new>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/Allocation.h"

namespace velmora {

// Owns objects of any type until it goes, then releases them, the latest first. Agents lie in the engine's blocks, all
// else side by side in a few large chunks. For one thread at a time.
class Object_Store {
 public:
  Object_Store() = default;
  Object_Store(const Object_Store&) = delete;
  Object_Store& operator=(const Object_Store&) = delete;
  ~Object_Store();

  // A new object that must not be freed by anyone else.
  template <class T, class... Arguments>
  T* make(Arguments&&... arguments) {
    if constexpr (std::derived_from<T, Execution_Object>) {
      T* const agent = Allocate<T>(std::forward<Arguments>(arguments)...);
      release_later(agent, [](void* object) { Free(static_cast<T*>(object)); });
      return agent;
    } else {
      T* const made = ::new (allocate(sizeof(T), alignof(T))) T(std::forward<Arguments>(arguments)...);
      if constexpr (!std::is_trivially_destructible_v<T>)
        release_later(made, [](void* object) { static_cast<T*>(object)->~T(); });
      return made;
    }
  }

  // A new array of zeroed values.
  template <class T>
  requires std::is_trivially_destructible_v<T> std::span<T> make_array(std::size_t size) {
    T* const first = static_cast<T*>(allocate(size * sizeof(T), alignof(T)));
    std::uninitialized_value_construct_n(first, size);
    return {first, size};
  }

 private:
  using Release = void (*)(void*);

  // Objects of one type at equal distances in memory: a million turns need a handful of entries.
  struct Run {
    std::uintptr_t first;
    std::size_t count;
    std::size_t stride;
    Release release;
  };

  void* allocate(std::size_t bytes, std::size_t alignment);
  void release_later(void* object, Release release);

  std::vector<std::span<std::byte>> chunks_;
  std::span<std::byte> room_;
  std::vector<Run> runs_;
};

}  // namespace velmora
