#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <limits>
#include <new>
#include <sparsehash/dense_hash_map>
#include <utility>

#include "core/Huge_Pages.h"

namespace velmora {

// Finds objects by their database ids, and doesn't own them. Every 64-bit value is a valid id.
template <class Object>
class Id_Map {
 public:
  Id_Map() { objects_.set_empty_key(vacant); }

  // The object of this id, or null.
  Object* find(std::int64_t id) const {
    if (id == vacant) return object_of_vacant_id_;
    const auto found = objects_.find(id);
    return found == objects_.end() ? nullptr : found->second;
  }

  // Enters the object unless the id is taken; says whether it did.
  bool insert(std::int64_t id, Object* object) {
    Object*& entry = slot(id);
    if (entry) return false;
    entry = object;
    return true;
  }

  // Enters the object, in place of any earlier one of this id.
  void assign(std::int64_t id, Object* object) { slot(id) = object; }

  // Makes room for this many objects in all.
  void reserve(std::size_t size) { objects_.resize(size); }

  std::size_t size() const { return objects_.size() + (object_of_vacant_id_ != nullptr); }

 private:
  // The table marks its free places with this key, so the one object that may have it stands aside.
  static constexpr std::int64_t vacant = std::numeric_limits<std::int64_t>::min();

  // Tables name neighbouring ids together: eight of them stay side by side, and the groups are scattered.
  struct Hash {
    std::size_t operator()(std::int64_t id) const {
      const auto bits = static_cast<std::uint64_t>(id);
      const std::uint64_t group = (bits >> 3) * 0x9E3779B97F4A7C15;
      return (group >> 32) << 3 | (bits & 7);
    }
  };

  template <class Value>
  struct Allocator : google::libc_allocator_with_realloc<Value> {
    template <class Other>
    struct rebind {
      using other = Allocator<Other>;
    };

    Value* allocate(std::size_t size) {
      Value* const table = google::libc_allocator_with_realloc<Value>::allocate(size);
      if (!table) throw std::bad_alloc();
      prefer_huge_pages(table, size * sizeof(Value));
      return table;
    }
  };

  Object*& slot(std::int64_t id) { return id == vacant ? object_of_vacant_id_ : objects_[id]; }

  google::dense_hash_map<std::int64_t, Object*, Hash, std::equal_to<>,
                         Allocator<std::pair<const std::int64_t, Object*>>>
      objects_;
  Object* object_of_vacant_id_ = nullptr;
};

}  // namespace velmora
