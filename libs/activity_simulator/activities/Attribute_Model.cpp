/*
 * Draws the meta attributes, the level and the keys of an activity from three chained models.
 * `variables_of` turns person and activity type into numbers, and `evaluate` sums a model's table
 * of terms over them. The stages share one `Variables` array: flexibility enters probabilities
 * that the level and the keys read, and the level enters more for the keys. So the stages must run
 * in this order, which also fixes how the caller's engine is used up.
 */
#include "activity_simulator/activities/Attribute_Model.h"

#include <cmath>
#include <cstddef>
#include <initializer_list>
#include <span>
#include <vector>

#include "core/Matrix.h"
#include "repository/Distributions.h"

namespace velmora {
namespace {

using Distributions::Normal_Distribution;
using Person_Components::Implementations::QUELTA_Person_Properties_Implementation;
using RNG_Components::Implementations::RandomEngine;

// What the three models are made of. q0, q2 and q3 are the probabilities that these meta attributes are 0; p5, p4 and
// p2 those of these meta levels.
enum Variable {
  // Constantly 1. Paired with it, a variable counts alone, and `one` with `one` is the intercept.
  one,
  employed,
  student,
  male,
  senior,
  works_at_home,
  mandatory,
  shopping,
  personal,
  errand,
  leisure,
  frequency,
  duration,
  q0,
  q2,
  q3,
  p5,
  p4,
  p2,
  // Gives the size of `Variables`, so it has to stay last.
  variable_count
};
using Variables = std::array<double, variable_count>;

// The product of two variables, with its coefficient in each equation of a model.
template <std::size_t equations>
struct Term {
  Variable first;
  Variable second;
  // A coefficient of 0 keeps the product out of that equation.
  std::array<double, equations> coefficients;
};

// Both the meta attributes and the keys number five, and both models use this size.
constexpr std::size_t attributes = 5;

// A probit model, whose equations give the meta attributes 1, 4, 0, 2 and 3.
constexpr std::size_t meta_attribute_of_equation[attributes] = {1, 4, 0, 2, 3};
// Columns follow the equations, so the third one belongs to meta attribute 0. A larger sum makes a
// 1 likelier.
constexpr Term<attributes> flexibility_terms[] = {
    {one, one, {-0.383692, -0.338294, -0.368786, 1.326259, -1.239259}},
    {employed, one, {0.362839, 0, 0, 0, 1.294471}},
    {student, one, {0.4215, 0.347752, 0, 0, 1.461113}},
    {male, one, {-0.217904, -0.536749, -1.174171, -0.38711, 0}},
    {senior, one, {-0.267344, 0.259776, -0.1914, -0.226637, -0.246144}},
    {male, senior, {0.691999, 0.478152, 1.346607, 0.484623, -0.374409}},
    {works_at_home, one, {0, 1.508163, 0.99392, 0.196488, 0}},
    {mandatory, works_at_home, {0, -1.390818 * 1.352461, 1.023933, 0, -1.124459}},
    {frequency, one, {0.231177, 0, 0, 0, 0}},
    {mandatory, frequency, {-1.039075, 0, 2.325112, 0, -0.56222}},
    {duration, one, {0, 0, 0, 0, 1.30007}},
    {mandatory, duration, {0, 0, 0, 0, -2.070631}},
    {personal, one, {0, -0.598393, 0, 0, 0}},
    {personal, duration, {0, 11.034344, -8.966545, 3.3758, 0}},
    {errand, one, {0, -0.617948, 0, -0.400564, 0}},
    {errand, frequency, {0, 1.727868, -1.02207, 1.301273, 0}},
    {leisure, one, {0, 0, 0.904036, 0, 0}},
    {leisure, frequency, {0, 0.437761, 0.637477, 0, 0.769745}},
    {leisure, duration, {0, 6.708181, -8.32642, 0, 0}},
    {shopping, one, {0, -0.606538, 2.382859, -0.601686, 0}},
    {shopping, frequency, {0, 0.325567, 0, 0.192867, 0.487925}},
};

// An ordered logit model of the meta level.
constexpr Term<1> level_terms[] = {
    {one, one, {0.13}},
    {q0, one, {0.640303}},
    {q2, one, {-0.63621}},
    {q3, one, {-1.498554}},
    {employed, one, {0.767701}},
    {works_at_home, one, {-0.560652}},
    {mandatory, one, {1.049907}},
    {mandatory, frequency, {-0.446779}},
    {mandatory, q0, {-0.789474}},
    {mandatory, q3, {2.241387}},
    {mandatory, employed, {-0.892963}},
    {mandatory, student, {1.717603}},
    {personal, duration, {15.248565}},
    {personal, q3, {1.497258}},
    {errand, frequency, {1.573672}},
    {errand, q3, {0.633234}},
    {errand, employed, {-0.745918}},
    {errand, student, {-1.115487}},
    {errand, senior, {1.049812}},
    {errand, male, {-0.593425}},
    {leisure, frequency, {0.519961}},
    {leisure, duration, {2.200494}},
    {leisure, q3, {1.403807}},
    {leisure, student, {0.837724}},
    {leisure, senior, {0.681377}},
    {leisure, male, {-0.793118}},
    {shopping, q3, {1.128966}},
    {shopping, frequency, {0.289143}},
    {shopping, employed, {-0.610606}},
    {shopping, senior, {0.415577}},
};
// The cuts must ascend, or the differences in `draw_level` would turn negative. Three cuts make
// four categories, so a level is 5, 4, 2 or 1, but never 0.
constexpr double level_cut_points[] = {0, 1.646398, 3.505};

// An ordered probit model of the keys of mode, involved persons, location, start and duration.
constexpr Term<attributes> key_terms[] = {
    {one, one, {0.618, 4.096, 2.079, 1.612, -1.264}},
    {p5, one, {0.575386 - 1.527302, -5.532536, -3.2086, -3.178382, -1.466871}},
    {p4, one, {-0.492435, -2.912268, -1.40061, -1.570305, -0.518569}},
    {p2, one, {-0.271618, -1.231383, -0.581665, -0.932677, -0.35598}},
    {employed, one, {0.633625, 0, 0.202875, 0.359391, 0.742175}},
    {student, one, {1.043977, 0, 0.350806, 0, 0}},
    {male, one, {0, 0, 0, 0, 0.130234}},
    {senior, one, {-0.115081, 0, 0, 0, 0.157659}},
    {frequency, one, {0, 0, 0, 0, 0.266187}},
    {duration, one, {0, 0, 1.846201, 0, 0}},
    {q2, one, {0, 0, 0, 0, 0.297442}},
    {q3, one, {0.106084, 0, 0, 0.163188, 0.835193}},
    {mandatory, duration, {0.785746, 0, 0, 0, 0}},
    {mandatory, works_at_home, {0.456054, 0, 0, 0.756115, 0.879233}},
    {mandatory, q0, {0, 0, 0.951409, 0, 0}},
    {personal, one, {0.262288, 0, 0, 0, 0.323092}},
    {personal, student, {0, 0.825496, 0, 0, 0}},
    {personal, q3, {0, 0, 0, 0, -0.395776}},
    {errand, p2, {0.353502, 0, 0, 0, 0}},
    {errand, q2, {0, 0, 0, 0.616433, 0}},
    {leisure, one, {0.376779, 0, 0, 0, 0}},
    {leisure, duration, {-3.92232, -5.690886, 0, 0, 0}},
    {leisure, q0, {0, 0, 0.278635, 0, 0}},
    {shopping, one, {0.195715, 0, 0, 0.206278, 0}},
    {shopping, q2, {0, 0, 0, 0, -0.338128}},
    {shopping, q3, {0, 0, 0, 0, -0.282278}},
};
// One row for each key, in the order of the columns of `key_terms`. Four cuts make five
// categories, so a key can be 0 too.
constexpr double key_cut_points[attributes][4] = {
    {0, 0.835415, 1.486357, 1.794494}, {0, 2.029384, 3.614181, 4.401609}, {0, 1.305499, 2.316088, 2.796206},
    {0, 1.151026, 2.026512, 2.643064}, {0, 0.434582, 0.879016, 1.095505},
};

// What a level or a key is for each category of its model.
constexpr std::uint8_t category_codes[] = {5, 4, 2, 1, 0};

// `lower` is what lies below the diagonal, row by row.
matrix<double> correlations(std::initializer_list<double> lower) {
  matrix<double> result(attributes, attributes);
  // Five rows need exactly ten values, and nothing checks the count. They fill (1, 0), (2, 0), (2,
  // 1), (3, 0) and so on, each mirrored above the diagonal.
  const double* value = lower.begin();
  for (std::size_t row = 0; row < attributes; ++row) {
    for (std::size_t column = 0; column < row; ++column) result(row, column) = result(column, row) = *value++;
    result(row, row) = 1;
  }
  return result;
}

// Rows and columns are equations, not attributes: the first value links meta attributes 1 and 4.
const matrix<double> flexibility_correlations = correlations(
    {0.099646, -0.053507, -0.03372, 0.095299, 0.305332, -0.113887, 0.124233, 0.168151, 0.025553, -0.099794});
const matrix<double> key_correlations =
    correlations({0.14308, 0.148218, 0.104424, 0.159259, 0.180953, 0.352088, 0.186676, 0.177994, 0.218223, 0.538872});

Variables variables_of(const Person_Static_Properties& person, ACTIVITY_TYPES type) {
  using enum ACTIVITY_TYPES;
  constexpr int oldest_below_senior = 64;
  constexpr int commute_by_working_at_home = 11;
  constexpr double minutes_a_day = 1440;

  Variables x = {};
  x[one] = 1;
  x[employed] = person.is_employed();
  x[student] = person.is_full_time_student();
  x[male] = person.is_male();
  // Someone of 64 isn't a senior yet, someone of 65 is.
  x[senior] = person.age > oldest_below_senior;
  x[works_at_home] = person.journey_to_work_mode == commute_by_working_at_home;
  // Working at home counts here, though `is_mandatory` leaves it out. At most one of the five
  // groups from here to `leisure` is 1. `HOME`, `OTHER` and `EV_CHARGING` belong to none, so their
  // group terms vanish.
  x[mandatory] = is_mandatory(type) || type == WORK_AT_HOME;
  x[shopping] = type == SHOP_MAJOR || type == SHOP_OTHER;
  x[personal] = type == HEALTHCARE || type == PERSONAL || type == RELIGIOUS_CIVIC;
  x[errand] = type == SERVICE || type == ERRANDS || type == PICKUP_DROPOFF;
  x[leisure] = type == EAT_OUT || type == LEISURE || type == RECREATION || type == SOCIAL;

  const auto& averages = QUELTA_Person_Properties_Implementation::_average_activity_frequency_and_duration_container;
  // A type without averages keeps a frequency and duration of 0, which drops the terms with them.
  if (const auto found = averages.find(static_cast<int>(type)); found != averages.end()) {
    x[frequency] = found->second.first;
    // As a share of the day: 90 minutes become 0.0625.
    x[duration] = found->second.second / minutes_a_day;
  }
  return x;
}

template <std::size_t equations>
std::array<double, equations> evaluate(std::span<const Term<equations>> terms, const Variables& x) {
  std::array<double, equations> sums = {};
  for (const auto& [first, second, coefficients] : terms)
    for (std::size_t i = 0; i < equations; ++i) sums[i] += coefficients[i] * x[first] * x[second];
  return sums;
}

std::vector<double> correlated_draws(RandomEngine& engine, const matrix<double>& correlations) {
  std::vector<double> draws;
  Normal_Distribution::get_correlated_rand(engine, draws, correlations);
  return draws;
}

// Enters q0, q2 and q3 into `x`.
std::array<std::uint8_t, attributes> draw_flexibility(Variables& x, RandomEngine& engine) {
  const auto y = evaluate<attributes>(flexibility_terms, x);
  const std::vector<double> draws = correlated_draws(engine, flexibility_correlations);
  // Indexed by attribute, while `y` and `draws` go by equation.
  std::array<double, attributes> chance_of_zero;
  std::array<std::uint8_t, attributes> drawn;
  for (std::size_t i = 0; i < attributes; ++i) {
    const std::size_t attribute = meta_attribute_of_equation[i];
    // A sum of 0.5 gives a chance of about 0.31 for a 0. A draw of 0.2 then yields 0, and one of
    // 0.6 yields 1.
    chance_of_zero[attribute] = Normal_Distribution::cdf(-y[i]);
    drawn[attribute] = chance_of_zero[attribute] > draws[i] ? 0 : 1;
  }
  // The later models use these probabilities, not the zeros and ones that were drawn.
  x[q0] = chance_of_zero[0];
  x[q2] = chance_of_zero[2];
  x[q3] = chance_of_zero[3];
  return drawn;
}

// Enters p5, p4 and p2 into `x`.
std::uint8_t draw_level(Variables& x, RandomEngine& engine) {
  const double y = evaluate<1>(level_terms, x)[0];
  // The chance of this category or an earlier one. For a sum of 1 it is about 0.27, 0.66 and 0.92
  // at the three cuts.
  const auto up_to = [y](std::size_t category) { return 1 / (1 + std::exp(y - level_cut_points[category])); };
  // With those figures p5 is 0.27, p4 is 0.39 and p2 is 0.27. The rest, about 0.08, is the chance
  // of level 1, which has no variable.
  x[p5] = up_to(0);
  x[p4] = up_to(1) - up_to(0);
  x[p2] = up_to(2) - up_to(1);

  const double draw = engine.get_rand();
  // The search stops at the first cut whose chance exceeds the draw. In that example a draw of 0.5
  // passes 0.27, stops at 0.66 and gives level 4. Past all cuts it gives level 1.
  std::size_t category = 0;
  while (category < std::size(level_cut_points) && up_to(category) <= draw) ++category;
  return category_codes[category];
}

std::array<std::uint8_t, attributes> draw_keys(const Variables& x, RandomEngine& engine) {
  const auto y = evaluate<attributes>(key_terms, x);
  const std::vector<double> draws = correlated_draws(engine, key_correlations);
  std::array<std::uint8_t, attributes> keys;
  for (std::size_t i = 0; i < attributes; ++i) {
    const std::span cuts = key_cut_points[i];
    // For a sum of 1, the first row of cuts gives chances of about 0.16, 0.43, 0.69 and 0.79. A
    // draw of 0.5 passes two of them, so the key is 2; from 0.79 on it is 0. A larger sum lowers
    // the chances and so favours small keys.
    std::size_t category = 0;
    while (category < cuts.size() && Normal_Distribution::cdf(cuts[category] - y[i]) <= draws[i]) ++category;
    keys[i] = category_codes[category];
  }
  return keys;
}

}  // namespace

Drawn_Attributes draw_attributes(const Person_Static_Properties& person, ACTIVITY_TYPES type, RandomEngine& engine) {
  // The thread's distribution may hold a spare value, which came from another engine.
  RNG_Components::Implementations::global_normal.reset();
  Variables x = variables_of(person, type);
  const auto meta_attributes = draw_flexibility(x, engine);
  const std::uint8_t level = draw_level(x, engine);
  const auto [mode, involved_persons, location, start, duration] = draw_keys(x, engine);
  // The keys arrive in the order of the model and leave in another. All are plain bytes, so the
  // compiler wouldn't notice a swap.
  return {meta_attributes, {level, location, mode, start, duration, involved_persons}};
}

}  // namespace velmora
