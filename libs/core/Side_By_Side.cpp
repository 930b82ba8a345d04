#include "core/Side_By_Side.h"

#include <algorithm>
#include <atomic>
#include <future>
#include <vector>

#include "core/World.h"

namespace velmora {

void run_side_by_side(std::size_t count, std::size_t batch, const std::function<void(std::size_t, std::size_t)>& work) {
  std::atomic<std::size_t> next = 0;
  const auto take_batches = [&] {
    for (std::size_t first; (first = next.fetch_add(batch)) < count;) work(first, std::min(first + batch, count));
  };
  const auto threads = std::min<std::size_t>(World::Instance().num_threads(), (count + batch - 1) / batch);
  std::vector<std::future<void>> others;
  for (std::size_t i = 1; i < threads; ++i) others.push_back(std::async(std::launch::async, take_batches));
  take_batches();
  for (std::future<void>& other : others) other.get();
}

}  // namespace velmora
