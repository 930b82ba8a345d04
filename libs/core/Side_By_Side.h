#pragma once

#include <cstddef>
#include <functional>

namespace velmora {

// Calls `work(first, end)` for the ranges of `batch` numbers that make up 0 to `count`, on as many threads as the world
// has workers, and returns when all are done. For a long job in a step that the workers sit out, or after the run.
// The threads aren't the world's: their `__thread_id` says nothing. What `work` throws is thrown from here.
void run_side_by_side(std::size_t count, std::size_t batch, const std::function<void(std::size_t, std::size_t)>& work);

}  // namespace velmora
