#pragma once

#include <cstddef>
#include <functional>
#include <future>
#include <utility>

namespace velmora {

// Does `work` on a thread of its own; where the system has none left, as soon as somebody asks for the result.
template <class Work>
auto start_beside(Work work) {
  return std::async(std::launch::async | std::launch::deferred, std::move(work));
}

// Calls `work(first, end)` for the ranges of `batch` numbers that make up 0 to `count`, on up to so many threads, and
// returns when all are done. What `work` throws is thrown from here.
void run_on_threads(std::size_t threads, std::size_t count, std::size_t batch,
                    const std::function<void(std::size_t, std::size_t)>& work);

// The same on as many threads as the world has workers. For a long job in a step that the workers sit out, or after the
// run. The threads aren't the world's: their `__thread_id` says nothing.
void run_side_by_side(std::size_t count, std::size_t batch, const std::function<void(std::size_t, std::size_t)>& work);

}  // namespace velmora
