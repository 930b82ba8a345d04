#include "routing/road/Passing_Tables.h"

#include <algorithm>
#include <utility>

namespace velmora {

Passing_Tables::Table Passing_Tables::find(const Key& key) {
  const std::scoped_lock guard(lock_);
  return entry_of(key).table;
}

bool Passing_Tables::is_earned_by(const Key& key, std::size_t links, std::size_t links_of_network) {
  const std::scoped_lock guard(lock_);
  Entry& entry = entry_of(key);
  if (entry.is_earned) return false;
  entry.links += links;
  // Making a table takes two searches of the whole network for each landmark. Each of these counts half, as it does
  // less for each link.
  if (entry.links < Landmark_Table::landmarks * links_of_network) return false;
  if (!make_room_for_table()) return false;
  entry_of(key).is_earned = true;
  return true;
}

void Passing_Tables::add(const Key& key, Table table) {
  const std::scoped_lock guard(lock_);
  entry_of(key) = {key, 0, true, std::move(table)};
}

// Few are in use at a time. An entry that is forgotten has to be earned again.
Passing_Tables::Entry& Passing_Tables::entry_of(const Key& key) {
  if (has_expired_.exchange(false)) entries_.clear();
  const auto entry = std::ranges::find(entries_, key, &Entry::key);
  if (entry != entries_.end()) {
    std::rotate(entry, entry + 1, entries_.end());
    return entries_.back();
  }
  if (entries_.size() == most_entries) entries_.erase(std::ranges::find(entries_, false, &Entry::is_earned));
  return entries_.emplace_back(Entry{key});
}

// A table that is being made keeps its room.
bool Passing_Tables::make_room_for_table() {
  if (std::ranges::count(entries_, true, &Entry::is_earned) < static_cast<std::ptrdiff_t>(most_tables)) return true;
  const auto oldest = std::ranges::find_if(entries_, [](const Entry& entry) { return entry.table != nullptr; });
  if (oldest == entries_.end()) return false;
  entries_.erase(oldest);
  return true;
}

}  // namespace velmora
