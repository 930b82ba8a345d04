/*
 * Turns a weather event or a number of closed lanes into factors on a road's speed and capacity,
 * by constant tables and without any state. For weather, the kind and strength of the event choose
 * a class, and the road's own free-flow speed chooses the speed factor within it. For accidents,
 * the lanes of the road choose a row and the closed ones a column. The results are meant for a
 * road's undisturbed values, so applying them to values already reduced would count an event
 * twice.
 */
#include "traffic_flow/link/Event_Effects.h"

#include <algorithm>
#include <array>

#include "traffic_simulator/events/Event_Kinds.h"

namespace velmora {
namespace {

// The speeds in mph from which a road belongs to the next column of speed factors.
constexpr std::array<float, 4> speed_classes = {55, 60, 65, 70};

struct Weather_Class {
  float capacity;
  // One more factor than there are class limits, since four limits part the speeds into five
  // columns.
  std::array<float, speed_classes.size() + 1> speed;
};

// clang-format off
constexpr Weather_Class no_effect      = {1.00f, {1.00f, 1.00f, 1.00f, 1.00f, 1.00f}};
constexpr Weather_Class wet            = {0.98f, {0.97f, 0.96f, 0.96f, 0.95f, 0.94f}};
constexpr Weather_Class rain           = {0.93f, {0.96f, 0.95f, 0.94f, 0.93f, 0.93f}};
constexpr Weather_Class heavy_rain     = {0.86f, {0.94f, 0.93f, 0.93f, 0.92f, 0.91f}};
constexpr Weather_Class trace_of_snow  = {0.96f, {0.94f, 0.92f, 0.89f, 0.87f, 0.84f}};
constexpr Weather_Class light_snow     = {0.91f, {0.92f, 0.90f, 0.88f, 0.86f, 0.83f}};
constexpr Weather_Class snow           = {0.89f, {0.90f, 0.88f, 0.86f, 0.84f, 0.82f}};
constexpr Weather_Class heavy_snow     = {0.78f, {0.88f, 0.86f, 0.85f, 0.83f, 0.81f}};
constexpr Weather_Class snowed_in      = {0.20f, {0.20f, 0.20f, 0.20f, 0.20f, 0.20f}};
constexpr Weather_Class cool           = {0.99f, {0.99f, 0.99f, 0.99f, 0.98f, 0.98f}};
constexpr Weather_Class frost          = {0.98f, {0.99f, 0.98f, 0.98f, 0.98f, 0.97f}};
constexpr Weather_Class severe_cold    = {0.91f, {0.95f, 0.95f, 0.94f, 0.93f, 0.92f}};
constexpr Weather_Class breeze         = {0.99f, {0.99f, 0.98f, 0.98f, 0.97f, 0.96f}};
constexpr Weather_Class strong_wind    = {0.98f, {0.98f, 0.98f, 0.97f, 0.97f, 0.96f}};
constexpr Weather_Class haze           = {0.93f, {0.96f, 0.95f, 0.94f, 0.94f, 0.93f}};
constexpr Weather_Class fog            = {0.88f, {0.95f, 0.94f, 0.93f, 0.92f, 0.91f}};
constexpr Weather_Class dense_fog      = {0.89f, {0.95f, 0.94f, 0.93f, 0.92f, 0.91f}};

// A row for each number of lanes from 1 on, a column for each number closed from 0 on; the last of each holds beyond.
constexpr float trickle = 0.01f;
// The factor is for each lane that stays open, so the loss comes on top of the closed lanes. With
// one of three closed, two remain at 0.83 each, which is worth 1.66 lanes. Column 0 is below 1: an
// accident costs capacity even if it closes nothing.
constexpr std::array<std::array<float, 4>, 8> accident_capacity = {{
    {0.93f, trickle, trickle, trickle},
    {0.95f, 0.81f, trickle, trickle},
    {0.99f, 0.83f, 0.49f, trickle},
    {0.99f, 0.85f, 0.58f, 0.25f},
    {0.99f, 0.87f, 0.65f, 0.40f},
    {0.99f, 0.89f, 0.71f, 0.50f},
    {0.99f, 0.91f, 0.75f, 0.57f},
    {0.99f, 0.93f, 0.78f, 0.63f}}};
// clang-format on

// The depths are compared in double precision, where the 0.1 of an event lies just above 0.1.
const Weather_Class& class_of(const Weather_Network_Event& weather) {
  using namespace Network_Event_Components::Types;
  const double water = weather._precipitation, depth = weather._snow_depth;
  const float degrees = weather._temperature, wind = weather._wind_speed, sight = weather._visibility;
  switch (weather._weather_type) {
    case CLEAR_WET_PAVEMENT:
      return wet;
    case RAIN:
      // A fall of 0.1 held as a float is a little more than the double 0.1 and so counts as rain,
      // not wet. 0.25 has no such rounding and still is rain.
      return water <= 0.1 ? wet : water <= 0.25 ? rain : heavy_rain;
    case SNOW:
      if (depth <= 0.1) return depth <= 0.05 ? trace_of_snow : light_snow;
      return depth <= 0.5 ? snow : depth <= 1 ? heavy_snow : snowed_in;
    case TEMPERATURE:
      // From -4 up to just below 34 it is frost, from 34 up to just below 50 cool.
      if (degrees < 34) return degrees < -4 ? severe_cold : frost;
      return degrees < 50 ? cool : no_effect;
    case WIND:
      return wind < 10 ? no_effect : wind <= 20 ? breeze : strong_wind;
    case VISIBILITY:
      return sight >= 1 ? haze : sight >= 0.5f ? fog : dense_fog;
    default:
      return no_effect;
  }
}

}  // namespace

Weather_Effect weather_effect(const Weather_Network_Event& weather, float base_free_flow_speed) {
  const Weather_Class& effects = class_of(weather);
  // The count of limits at or below the speed is the column. 54 mph gives 0, exactly 60 gives 2,
  // and 70 or more gives 4, the last one.
  const auto column = std::ranges::upper_bound(speed_classes, base_free_flow_speed) - speed_classes.begin();
  return {effects.capacity, effects.speed[column]};
}

Accident_Effect accident_effect(int lanes, int lanes_closed) {
  // Without this, the row index below would wrap round from 0 - 1 to a huge number.
  if (lanes == 0) return {0};
  const auto& row = accident_capacity[std::min<std::size_t>(lanes, accident_capacity.size()) - 1];
  if (lanes_closed >= lanes) return {1, trickle};
  // With five of six lanes closed, the column stops at 3, so one lane stays open at 0.57.
  return {lanes - lanes_closed, row[std::min<std::size_t>(lanes_closed, row.size() - 1)]};
}

}  // namespace velmora
