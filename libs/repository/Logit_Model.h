// The logit model of every discrete choice: plain, or nested to any depth.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <utility>
#include <vector>

#include "repository/Random_Engine.h"

namespace Choice_Model_Components::Implementations {

// What a model writes into each of its options.
struct Choice_Option_Base {
  float choice_utility = 0;
  float choice_probability = 0;  // in a nest: given that the nest is chosen
};

// The base of an option that may be a nest of further ones. It is a nest if it has any.
template <class Option>
struct Nested_Choice_Option_Base : Choice_Option_Base {
  std::vector<Option> sub_options;
  float nest_parameter = 0;  // a plain factor of the sub-options' log-sum, which is added to the nest's own utility
};

}  // namespace Choice_Model_Components::Implementations

namespace velmora {

// A uniform number in single precision that, unlike a rounded `get_rand`, is never 1.
float uniform_draw(RNG_Components::Implementations::RandomEngine& engine);

// What a model that is given no `print_utility` logs of each option when none is usable.
void log_unprinted_utility();

// The sum of the exponentials of some options' utilities. NaN and +infinity add nothing.
class Exp_Sum {
 public:
  Exp_Sum() = default;

  template <class Option>
  explicit Exp_Sum(const std::vector<Option>& options) {
    add(options);
    if (std::isfinite(sum_)) return;
    // Only a sum that overflows is shifted: one that underflows to 0 says that nothing is usable.
    for (const Option& option : options)
      if (counts(option.choice_utility)) shift_ = std::max(shift_, option.choice_utility);
    add(options);
  }

  bool is_zero() const { return sum_ == 0; }
  float log() const { return shift_ + std::log(sum_); }
  float share_of(float utility) const { return is_zero() ? 0 : term(utility) / sum_; }

  static bool counts(float utility) { return utility < std::numeric_limits<float>::infinity(); }

 private:
  float term(float utility) const { return counts(utility) ? std::exp(utility - shift_) : 0; }

  template <class Option>
  void add(const std::vector<Option>& options) {
    sum_ = 0;
    for (const Option& option : options) sum_ += term(option.choice_utility);
  }

  float shift_ = 0;
  float sum_ = 0;
};

// A choice among options that derive from one of the two bases above:
//
//   model.choice_options = ...;
//   const float log_sum = model._Evaluate_Utilities([&](const Option& option) { return ...; });
//   model._Evaluate_Probabilities();
//   const Option* chosen = model._Choose(uniform_draw(engine));
//
// A model may be evaluated any number of times, by one thread at a time, and allocates nothing for it.
template <class Option>
class Logit_Model {
 public:
  // Gives every option and nest its utility from `specific_utility(option)`, and returns the log-sum. If no option is
  // usable, calls `print_utility(option)` for those at the top and returns 0.
  template <class Utility, class Print>
  float _Evaluate_Utilities(const Utility& specific_utility, const Print& print_utility) {
    total_ = calculate_utilities(choice_options, specific_utility);
    if (has_usable_option()) return total_.log();
    for (const Option& option : choice_options) print_utility(option);
    return 0;
  }

  template <class Utility>
  float _Evaluate_Utilities(const Utility& specific_utility) {
    return _Evaluate_Utilities(specific_utility, [](const Option&) { log_unprinted_utility(); });
  }

  // Whether the last evaluation left anything to choose.
  bool has_usable_option() const { return !total_.is_zero(); }

  // Gives every option its probability from the utilities.
  void _Evaluate_Probabilities() { share_out(choice_options, total_); }

  // The option, never a nest, on whose share `r` (0 to below 1) falls; null only if none is usable.
  const Option* _Choose(float r) const { return _Recursive_Choose(choice_options, r); }

  std::vector<Option> choice_options;

 private:
  static constexpr bool has_nests = requires(Option option) { option.sub_options; };

  template <class Utility>
  static Exp_Sum calculate_utilities(std::vector<Option>& options, const Utility& specific_utility) {
    for (Option& option : options) {
      option.choice_utility = specific_utility(std::as_const(option));
      if constexpr (has_nests)
        if (!option.sub_options.empty())
          option.choice_utility +=
              option.nest_parameter * calculate_utilities(option.sub_options, specific_utility).log();
    }
    return Exp_Sum(options);
  }

  static void share_out(std::vector<Option>& options, const Exp_Sum& sum) {
    for (Option& option : options) {
      option.choice_probability = sum.share_of(option.choice_utility);
      if constexpr (has_nests) {
        share_out(option.sub_options, Exp_Sum(option.sub_options));
        if (option.sub_options.size() == 1) option.sub_options.front().choice_probability = 1;
      }
    }
  }

  // Where rounding leaves `r` beyond the last share, the last possible option is taken.
  static const Option* _Recursive_Choose(std::span<const Option> options, double r) {
    const Option* chosen = nullptr;
    double start = 0;
    double end = 0;
    for (const Option& option : options) {
      if (option.choice_probability <= 0) continue;
      chosen = &option;
      start = end;
      end += option.choice_probability;
      if (end > r) break;
    }
    if constexpr (has_nests)
      if (chosen && !chosen->sub_options.empty())
        return _Recursive_Choose(chosen->sub_options, (r - start) / chosen->choice_probability);
    return chosen;
  }

  Exp_Sum total_;
};

}  // namespace velmora

namespace Choice_Model_Components::Implementations {

// The kind of option decides whether a model is multinomial or nested.
template <class Option>
using MNL_Model_Implementation = velmora::Logit_Model<Option>;
template <class Option>
using NL_Model_Implementation = velmora::Logit_Model<Option>;

}  // namespace Choice_Model_Components::Implementations
