#include "routing/Open_Set.h"

#include <algorithm>

namespace velmora {

Open_Set::Open_Set(std::size_t expected) : last_node_(bucket_count) {
  nodes_.reserve(expected);
  beyond_window_.reserve(expected);
  occupied_.fill(0);
  occupied_.back() = 1;
}

void Open_Set::clear() {
  std::fill(occupied_.begin() + first_word_, occupied_.end() - 1, 0);
  size_ = 0;
  window_start_ = -std::numeric_limits<float>::infinity();
  first_word_ = word_count;
  free_node_ = no_node;
  nodes_.clear();
  beyond_window_.clear();
}

// The window is empty: lets it start at the lowest key that is left, which thus lands in the first bucket.
void Open_Set::move_window() {
  window_start_ = std::ranges::min(beyond_window_, {}, &Entry::key).key;
  auto kept = beyond_window_.begin();
  for (const Entry& entry : beyond_window_) {
    const float position = bucket_of(entry.key);
    if (position >= bucket_count)
      *kept++ = entry;
    else
      insert(entry, position);
  }
  beyond_window_.erase(kept, beyond_window_.end());
}

}  // namespace velmora
