/*
 * Shares out a range of numbers among threads, each of which draws its next batch from one atomic
 * counter until that passes the count.
 */
#include "core/Side_By_Side.h"

#include <algorithm>
#include <atomic>
#include <vector>

#include "core/World.h"

namespace velmora {

void run_on_threads(std::size_t threads, std::size_t count, std::size_t batch,
                    const std::function<void(std::size_t, std::size_t)>& work) {
  std::atomic<std::size_t> next = 0;
  const auto take_batches = [&] {
    // With a count of 10 and batches of 4, the calls are (0,4), (4,8) and (8,10).
    for (std::size_t first; (first = next.fetch_add(batch)) < count;) work(first, std::min(first + batch, count));
  };
  std::vector<std::future<void>> others;
  // The calling thread works too, so the loop starts at 1. There are never more threads than
  // batches, and `batch` must not be 0.
  for (std::size_t i = 1; i < std::min(threads, (count + batch - 1) / batch); ++i)
    others.push_back(start_beside(take_batches));
  take_batches();
  for (std::future<void>& other : others) other.get();
}

void run_side_by_side(std::size_t count, std::size_t batch, const std::function<void(std::size_t, std::size_t)>& work) {
  run_on_threads(World::Instance().num_threads(), count, batch, work);
}

}  // namespace velmora
