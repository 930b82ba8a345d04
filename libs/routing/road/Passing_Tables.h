#pragma once

#include <atomic>
#include <cstddef>
#include <memory>
#include <mutex>
#include <vector>

#include "core/Model.h"
#include "routing/road/Landmark_Table.h"

namespace Routing_Components {
struct H5_Data_Array;
}

namespace velmora {

class Road_Graph;

// Whose times a search goes by; null for those that don't count. All that share it pay the same, until new costs are
// published.
struct Time_Source {
  const Road_Graph* current = nullptr;
  const Routing_Components::H5_Data_Array* history = nullptr;

  bool operator==(const Time_Source&) const = default;
};

// Landmark tables over the costs of one kind of search, for as long as these hold. In traffic they lead it better than
// the tables that serve all searches for good. But making one takes long, so each has to be earned: by searches that
// did without it, and together looked at as many links.
class Passing_Tables {
 public:
  struct Key {
    Time_Source times;
    float price = 0;  // seconds for a metre

    bool operator==(const Key&) const = default;
  };
  using Table = std::shared_ptr<const Landmark_Table>;

  Passing_Tables() { entries_.reserve(most_entries); }

  // For any thread: the table, or null while there is none.
  Table find(const Key& key);

  // For any thread: tells that a search has looked at so many links. If that has just earned the table, returns true to
  // the one caller who has to make and add it; the others do without it meanwhile. No more are made than there is room
  // for.
  bool is_earned_by(const Key& key, std::size_t links, std::size_t links_of_network);
  void add(const Key& key, Table table);

  // For any thread: costs have been published. No search may run meanwhile.
  void expire() {
    if (!has_expired_.load(std::memory_order_relaxed)) has_expired_.store(true, std::memory_order_relaxed);
  }

 private:
  static constexpr std::size_t most_tables = 4;  // 64 MB each for 500,000 links
  static constexpr std::size_t most_entries = 32;

  struct Entry {
    Key key;
    std::size_t links = 0;  // that searches have looked at without the table
    bool is_earned = false;
    Table table = nullptr;
  };

  Entry& entry_of(const Key& key);
  bool make_room_for_table();

  std::mutex lock_;
  std::vector<Entry> entries_;  // the one that was used last comes last
  std::atomic<bool> has_expired_ = false;
};

}  // namespace velmora
