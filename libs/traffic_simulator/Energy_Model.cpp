/*
 * Runs a TensorFlow Lite model through Arm NN to answer energy queries from several threads. Each
 * thread index has an interpreter with its own runtime, loaded network and answer buffer, so
 * queries under different indexes don't write to the same state. The constructor parses, checks
 * and loads the file once per index; a query then picks its interpreter and runs it.
 */
#include "traffic_simulator/Energy_Model.h"

#include <armnn/ArmNN.hpp>
#include <armnnTfLiteParser/ITfLiteParser.hpp>
#include <exception>
#include <stdexcept>
#include <string>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/World.h"

namespace velmora {
namespace {

// Later versions of the runtime take only an input that is marked so; earlier ones don't know the mark.
void mark_constant(auto& tensor) {
  // The test depends on the deduced type, so a tensor class without the member makes it false
  // instead of breaking the build.
  if constexpr (requires { tensor.SetConstant(true); }) tensor.SetConstant(true);
}

bool holds_floats(const armnn::TensorInfo& tensor) {
  return tensor.GetDataType() == armnn::DataType::Float32 && tensor.GetNumElements() > 0;
}

}  // namespace

// One thread's copy of the model, ready to run. Whatever fails throws.
class Energy_Model::Interpreter {
 public:
  explicit Interpreter(const std::filesystem::path& file) {
    const auto parser = armnnTfLiteParser::ITfLiteParser::Create();
    const armnn::INetworkPtr network = parser->CreateNetworkFromBinaryFile(file.c_str());
    // The parser can name the tensors only after it has read the file, so this has to follow the
    // parse.
    bind_tensors(*parser);
    std::string why;
    auto optimized = armnn::Optimize(*network, {armnn::Compute::CpuRef}, runtime_->GetDeviceSpec());
    if (!optimized || runtime_->LoadNetwork(id_, std::move(optimized), why) != armnn::Status::Success)
      throw std::runtime_error("it can't be run. " + why);
  }

  float run(const float* features) {
    // Both tensors only point at their memory: the runtime reads the caller's floats and writes
    // into `answer_`, so one interpreter can't serve two calls at once.
    const armnn::InputTensors inputs = {{input_.first, armnn::ConstTensor(input_.second, features)}};
    const armnn::OutputTensors outputs = {{output_.first, armnn::Tensor(output_.second, answer_.data())}};
    if (runtime_->EnqueueWorkload(id_, inputs, outputs) != armnn::Status::Success)
      throw std::runtime_error("the runtime gave no answer.");
    return answer_.front();
  }

 private:
  void bind_tensors(const armnnTfLiteParser::ITfLiteParser& parser) {
    const std::vector<std::string> inputs = parser.GetSubgraphInputTensorNames(0);
    const std::vector<std::string> outputs = parser.GetSubgraphOutputTensorNames(0);
    if (inputs.empty() || outputs.empty()) throw std::runtime_error("it needs an input and an output.");
    input_ = parser.GetNetworkInputBindingInfo(0, inputs.front());
    output_ = parser.GetNetworkOutputBindingInfo(0, outputs.front());
    if (!holds_floats(input_.second) || input_.second.GetNumElements() != feature_count)
      throw std::runtime_error("its input has to be " + std::to_string(feature_count) + " floats.");
    if (!holds_floats(output_.second)) throw std::runtime_error("its output has to be floats.");
    mark_constant(input_.second);
    // The runtime fills the whole output, so the buffer needs room for all of it, though `run`
    // returns just the first value.
    answer_.resize(output_.second.GetNumElements());
  }

  armnn::IRuntimePtr runtime_ = armnn::IRuntime::Create({});
  armnn::NetworkId id_ = 0;
  armnn::BindingPointInfo input_;
  armnn::BindingPointInfo output_;
  std::vector<float> answer_;
};

Energy_Model::Energy_Model(const std::filesystem::path& file, int threads) try {
  for (int thread = 0; thread < threads; ++thread) _ml_interpreters.push_back(std::make_unique<Interpreter>(file));
  // A trial run: a model that can't run has to fail now, not in the middle of the day.
  _ml_interpreters.front()->run(std::vector<float>(feature_count).data());
} catch (const std::exception& error) {
  THROW_FATAL_ERROR("The energy model " << file << " can't be used: " << error.what());
}

// Has to be defined where `Interpreter` is complete, since the vector's pointers delete it.
Energy_Model::~Energy_Model() = default;

float Energy_Model::_do_ML_inference_by_thread(std::span<const float, feature_count> features) const {
  // The lookup is outside the `try`, so an index beyond the constructor's `threads` surfaces as
  // `std::out_of_range`.
  Interpreter& interpreter = *_ml_interpreters.at(__thread_id);
  try {
    return interpreter.run(features.data());
  } catch (const std::exception& error) {
    THROW_FATAL_ERROR("TFLite inference failed: " << error.what());
  }
}

}  // namespace velmora
