/*
 * Builds small trees of options, evaluates them with Logit_Model and checks log sums, shares and
 * the leaf that a draw picks. Evaluation goes in a fixed order: utilities first, which also gives
 * the log sum, then probabilities, and then choices by a number from 0 to 1.
 */
#include "repository/Logit_Model.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

namespace {

using namespace Choice_Model_Components::Implementations;
using velmora::Logit_Model;

constexpr float infinity = std::numeric_limits<float>::infinity();
constexpr float not_a_number = std::numeric_limits<float>::quiet_NaN();

struct Option : Nested_Choice_Option_Base<Option> {
  float utility = 0;
  int number = -1;
};

Option leaf(float utility, int number = -1) { return {{}, utility, number}; }
Option nest(float utility, float parameter, std::vector<Option> options) {
  // The inner braces fill the base with the options and the nest's parameter, and the utility
  // follows. The number stays -1, so a nest cannot be mistaken for a numbered leaf.
  return {{{}, std::move(options), parameter}, utility};
}

float evaluate(Logit_Model<Option>& model) {
  const float log_sum = model._Evaluate_Utilities([](const Option& option) { return option.utility; });
  model._Evaluate_Probabilities();
  return log_sum;
}

TEST(Logit_Model, SharesOutWhatIsUsable) {
  struct Case {
    const char* why;
    std::vector<float> utilities;
    std::vector<float> probabilities;
    float log_sum;
  };
  // Utilities of 0 and ln 3 weigh 1 and 3, which gives shares of 0.25 and 0.75 and a log sum of ln
  // 4. Adding 100 to both leaves the shares alone, though e^100 is beyond a float.
  const float ln3 = std::log(3.0f);
  // One model for all: nothing of an evaluation may reach the next.
  Logit_Model<Option> model;
  for (const auto& [why, utilities, probabilities, log_sum] : std::initializer_list<Case>{
           {"plain", {0, ln3}, {0.25, 0.75}, std::log(4.0f)},
           {"nothing usable", {-200, not_a_number, -infinity}, {0, 0, 0}, 0},
           {"beyond the exponential's range", {100, 100 + ln3, 0}, {0.25, 0.75, 0}, 100 + std::log(4.0f)},
           {"NaN and infinity take out only themselves", {not_a_number, 1, infinity}, {0, 1, 0}, 1},
           {"no options", {}, {}, 0},
       }) {
    model.choice_options.clear();
    for (const float utility : utilities) model.choice_options.push_back(leaf(utility));
    EXPECT_NEAR(evaluate(model), log_sum, 1e-4) << why;
    ASSERT_EQ(model.choice_options.size(), probabilities.size()) << why;
    for (std::size_t i = 0; i < probabilities.size(); ++i)
      EXPECT_NEAR(model.choice_options[i].choice_probability, probabilities[i], 1e-5) << why;
    // A log sum of 0 stands for "nothing usable" here, so a new case with a usable option must not
    // have a log sum of exactly 0.
    EXPECT_EQ(model._Choose(0.5) != nullptr, log_sum != 0) << why;
  }
}

TEST(Logit_Model, ANestAddsItsLogSumTimesItsParameter) {
  Logit_Model<Option> model;
  model.choice_options = {nest(1, 0.5, {leaf(0), leaf(std::log(3.0f))})};
  // The leaves' utilities are not divided by the parameter. If they were, ln 3 would weigh 9
  // instead of 3, and the nest's log sum would be ln 10 instead of ln 4.
  EXPECT_FLOAT_EQ(evaluate(model), 1 + 0.5f * std::log(4.0f));
  EXPECT_FLOAT_EQ(model.choice_options[0].sub_options[1].choice_probability, 0.75);
}

TEST(Logit_Model, ReachesEveryLeafOfThreeLevels) {
  const auto pair = [](int first) { return nest(0, 1, {leaf(0, first), leaf(0, first + 1)}); };
  Logit_Model<Option> model;
  model.choice_options = {nest(0, 1, {pair(0), pair(2)}), nest(0, 1, {pair(4), pair(6)})};
  evaluate(model);
  // Each of the eight leaves has a share of 1/8, and the draw falls in the middle of it: 0.4375
  // for leaf 3, whose share runs from 0.375 to 0.5.
  for (int number = 0; number < 8; ++number) EXPECT_EQ(model._Choose((number + 0.5f) / 8)->number, number);
}

TEST(Logit_Model, AShareExcludesItsEndAndRoundingLosesNoChoice) {
  Logit_Model<Option> model;
  model.choice_options = {leaf(0, 0), leaf(0, 1), leaf(-infinity, 2)};
  evaluate(model);
  // The first leaf's share runs from 0 up to but not including 0.5. A draw of 1 lies past the end
  // of both shares and has to fall back to the last usable leaf, not to the unusable one behind
  // it.
  EXPECT_EQ(model._Choose(0.5)->number, 1);
  EXPECT_EQ(model._Choose(1)->number, 1);
}

}  // namespace
