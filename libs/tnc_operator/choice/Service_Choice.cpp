/*
 * Chooses a kind of ride through a tree of nests: sharing, then seats, then service class. A host
 * can get the options from all_kinds, and the constructor copies them into one model per thread.
 * For each request, choose() has its thread's model compute utilities, then probabilities, and
 * then pick the option on which the draw falls. Leaves are valued by fare and travel time, nests
 * by their constants alone.
 */
#include "tnc_operator/choice/Service_Choice.h"

#include <cmath>
#include <limits>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/World.h"
#include "tnc_operator/TNC_Operator.h"
#include "tnc_operator/TNC_Request.h"

namespace velmora {
namespace {

constexpr std::int32_t four_seats = 4;
constexpr std::int32_t six_seats = 6;
// The lowest finite float and not minus infinity.
constexpr float impossible = std::numeric_limits<float>::lowest();

// Only logs and hands the value on unchanged. NaN needs its own test, as it compares false with
// the limit.
float checked(float utility) {
  constexpr float plausible = 999;
  if (std::abs(utility) > plausible) Log::error("Utilities for TNC service choice out of whack.");
  if (std::isnan(utility)) Log::error("Utilities for TNC service choice is invalid.");
  return utility;
}

}  // namespace

// Two ways of sharing, two sizes and two classes give 2 * 2 * 2 = 8 leaves.
std::vector<Service_Choice::Option> Service_Choice::all_kinds(float nest_parameter) {
  const auto option = [nest_parameter](Ride_Kind kind, std::vector<Option> sub_options = {}) {
    return Option{{{}, std::move(sub_options), nest_parameter}, kind};
  };
  const auto by_service = [&](bool shared, std::int32_t seats) {
    return option({shared, TNC_Service_Types::NO_SERVICE, seats}, {option({shared, TNC_Service_Types::STANDARD, seats}),
                                                                   option({shared, TNC_Service_Types::LUX, seats})});
  };
  const auto by_seats = [&](bool shared) {
    return option({shared}, {by_service(shared, four_seats), by_service(shared, six_seats)});
  };
  return {by_seats(true), by_seats(false)};
}

// The options are copied, so that no two threads write to the same tree.
Service_Choice::Service_Choice(const Service_Coefficients& coefficients, const std::vector<Option>& options)
    : coefficients_(coefficients), _service_choice_models(World::Instance().num_threads() + 1) {
  for (Model& model : _service_choice_models) model.choice_options = options;
}

Ride_Kind Service_Choice::choose(TNC_Request& request, double draw) {
  // Each thread keeps to its own model, as evaluation leaves its results in there.
  Model& model = _service_choice_models[__thread_id];
  model._Evaluate_Utilities([&](const Option& option) { return _Calculate_Utility_Specific(option.kind, request); });
  model._Evaluate_Probabilities();
  const Option* const chosen = model._Choose(static_cast<float>(draw));
  if (!chosen) THROW_FATAL_ERROR("Cannot have no choices made in service choice model.");
  return chosen->kind;
}

float Service_Choice::_Calculate_Utility_Specific(const Ride_Kind& kind, TNC_Request& request) const {
  const auto& sharing = kind._drs ? coefficients_.drs_yes : coefficients_.drs_no;
  const auto* const seating = kind._seating_type == four_seats  ? &sharing.four_seater
                              : kind._seating_type == six_seats ? &sharing.six_seater
                                                                : nullptr;
  // Nests carry no fare or time; those count in the leaves below them.
  if (kind._service_type == TNC_Service_Types::NO_SERVICE)
    return kind._seating_type == any_seating ? sharing._ASC : seating ? seating->_ASC : impossible;
  if (!seating) return checked(impossible);

  const auto& service = kind._service_type == TNC_Service_Types::LUX ? seating->lux : seating->standard;
  const float fare = request._operator->quote(request, kind._service_type);
  // The travel time is converted from seconds to minutes: 900 gives 15.
  return checked(fare * service._B_COST + service._ASC + request._estimated_od_travel_time / 60 * service._B_IVTT);
}

}  // namespace velmora
