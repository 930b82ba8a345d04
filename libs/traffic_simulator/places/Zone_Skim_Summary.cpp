/*
 * Lets a period and direction picked at run time reach members whose names are fixed at compile
 * time. One table of member pointers, built from the macro lists that also declare the members,
 * serves both reading and writing.
 */
#include "traffic_simulator/places/Zone_Skim_Summary.h"

#include <array>
#include <bit>

namespace velmora {
namespace {

// `Period_Averages` is nothing but floats, in the order of `QUENDAR_PERIOD_AVERAGES`.
constexpr std::size_t values_per_period = sizeof(Period_Averages) / sizeof(float);
using Values = std::array<float, values_per_period>;
using Members = std::array<float Zone_Skim_Summary::*, values_per_period>;

// Leaves a comma after the last member too, which a braced list allows.
#define MEMBER(name, initial) &Zone_Skim_Summary::_##name,
#define PERIOD(period, suffix) \
  std::array { QUENDAR_PERIOD_AVERAGES(MEMBER, period, suffix) }
// Rows follow `Direction` and columns `Day_Period`, whose numbers index the table; a change to
// their order has to be made here too.
constexpr Members members[][day_period_count] = {
    {PERIOD(ampeak, ), PERIOD(offpeak, ), PERIOD(pmpeak, ), PERIOD(night, )},
    {PERIOD(ampeak, _inbound), PERIOD(offpeak, _inbound), PERIOD(pmpeak, _inbound), PERIOD(night, _inbound)}};
#undef PERIOD
#undef MEMBER

const Members& members_of(Day_Period period, Direction direction) {
  return members[static_cast<std::size_t>(direction)][static_cast<std::size_t>(period)];
}

}  // namespace

Period_Averages Zone_Skim_Summary::averages(Day_Period period, Direction direction) const {
  Values values;
  for (std::size_t i = 0; const auto member : members_of(period, direction)) values[i++] = this->*member;
  // The cast checks only the size, not the order: value 6 lands in `rail.ivtt` because the six of
  // `transit` come first.
  return std::bit_cast<Period_Averages>(values);
}

void Zone_Skim_Summary::set_averages(Day_Period period, Direction direction, const Period_Averages& averages) {
  const auto values = std::bit_cast<Values>(averages);
  for (std::size_t i = 0; const auto member : members_of(period, direction)) this->*member = values[i++];
}

}  // namespace velmora
