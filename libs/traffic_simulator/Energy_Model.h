#pragma once

#include <cstddef>
#include <filesystem>
#include <memory>
#include <span>
#include <vector>

namespace velmora {

// A learned model, in a TensorFlow Lite file, of the energy that an electric vehicle uses on a link.
class Energy_Model {
 public:
  static constexpr std::size_t feature_count = 46;

  // Loads the file for `threads` thread indexes. Fatal unless it is a model that can be run, whose first input is
  // `feature_count` floats and whose first output is floats.
  Energy_Model(const std::filesystem::path& file, int threads);
  ~Energy_Model();

  // The model's first answer, in watt-hours. Threads with different `__thread_id` may ask at once.
  float _do_ML_inference_by_thread(std::span<const float, feature_count> features) const;

 private:
  class Interpreter;
  std::vector<std::unique_ptr<Interpreter>> _ml_interpreters;
};

}  // namespace velmora
