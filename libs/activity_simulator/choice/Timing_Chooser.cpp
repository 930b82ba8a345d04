#include "activity_simulator/choice/Timing_Chooser.h"

#include "activity_simulator/choice/Choice_Parameters.h"
#include "activity_simulator/choice/Choice_Units.h"
#include "activity_simulator/choice/Mode_Chooser.h"
#include "activity_simulator/choice/Zone_Averages.h"
#include "activity_simulator/choice/timing/Timing_Utility.h"
#include "activity_simulator/persons/Person.h"
#include "repository/Logit_Model.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"

namespace Person_Components::Implementations {
namespace {

using namespace Choice_Model_Components::Implementations;
using enum Vehicle_Type_Keys;

struct Window {
  float start() const { return first_hour * seconds_per_hour; }
  float end() const { return end_hour * seconds_per_hour; }
  float length() const { return end() - start(); }

  float first_hour;
  float end_hour;
  Day_Period averages;  // those that stand for it while the destination is open
};

constexpr By_Timing_Period<Window> windows = {{{6, 9, Day_Period::ampeak},
                                               {9, 12, Day_Period::offpeak},
                                               {12, 16, Day_Period::offpeak},
                                               {16, 19, Day_Period::pmpeak},
                                               {19, 24, Day_Period::night},
                                               {0, 6, Day_Period::night}}};

constexpr float low_income = 50000;
constexpr float high_income = 100000;
constexpr float full_time_hours = 0.5;
constexpr int masters_degree = 22;
constexpr int highest_telecommute_level = 5;

// How many times as long as a drive by night the trip takes.
constexpr float cycling_factor = 3;
constexpr float walking_factor = 10;

// A drawn start moves on by this and up to a minute more.
constexpr double start_shift_seconds = 396;

// The minutes of the zone's average trip, and their variability.
std::pair<float, float> average_trip(const Zone& zone, Vehicle_Type_Keys mode, Day_Period period) {
  if (is_active(mode))
    return {(mode == BIKE ? cycling_factor : walking_factor) * zone._avg_ttime_auto_night / seconds_per_minute, 0};
  const Period_Averages averages = zone.averages(period);
  if (const Service_Averages* const service = service_of(averages, mode))
    return {(service->ivtt + service->walk_ovtt + service->auto_ovtt + service->wait) / seconds_per_minute, 0};
  return {averages.ttime_auto / seconds_per_minute, averages.ttime_var_auto};
}

void describe_periods(Person& person, const Activity_Plan& plan, Timing_Context& context) {
  const Vehicle_Type_Keys mode = plan.mode();
  const Zone* const home = person.home()->_zone;
  const Activity_Location* const destination = plan.location();
  const float value_of_time = destination ? Mode_Chooser(person)._Value_of_Travel_Time(mode, plan._activity_type) : 0;
  for (std::size_t period = 0; period < windows.size(); ++period) {
    const Window& window = windows[period];
    const float start = first_time_at(the_scenario(), window.start());
    const float end = start + window.length();
    context.busy_share[period] = person._scheduler._Percent_Free_Time_In_Schedule(start, end);
    std::tie(context.travel_minutes[period], context.variability[period]) =
        destination ? the_network()._Get_GenCost_Statistics(home, destination->_zone, mode, start / seconds_per_hour,
                                                            end / seconds_per_hour, value_of_time)
                    : average_trip(*home, mode, window.averages);
  }
}

Timing_Context context_of(Person& person, const Activity_Plan& plan) {
  const Person_Static_Properties& who = person._static_properties;
  const auto& household = person._household._static_properties;
  const Vehicle_Type_Keys mode = plan.mode();
  Timing_Context context = {
      .activity_type = plan._activity_type,
      .age_60 = who.age >= 60,
      .hh_workers = household.workers >= 2,
      .income_low = household.income < low_income,
      .income_high = household.income >= high_income,
      .student_fulltime = who.is_full_time_student(),
      .work_fulltime = who.is_employed() && who.work_hours >= full_time_hours,
      .work_parttime = who.is_employed() && who.work_hours < full_time_hours,
      .degree_college = who.education == who.bachelors_degree || who.education == masters_degree,
      .telework = who.telecommute_level >= 1 && who.telecommute_level <= highest_telecommute_level,
      .flex_start = plan._meta_attributes[2] == 0,
      .flex_duration = plan._meta_attributes[3] == 0,
      .party_joint = plan._involved_person == nullptr,
      .mode_passenger = mode == HOV || mode == TAXI,
      .mode_transit = is_walk_and_transit(mode) || mode == PARK_AND_RIDE || mode == PARK_AND_RAIL,
  };
  describe_periods(person, plan, context);
  return context;
}

struct Period_Option : Choice_Option_Base {
  Timing_Period period;
};

Timing_Period choose_period(const By_Timing_Period<float>& utilities, float r) {
  thread_local MNL_Model_Implementation<Period_Option> model;
  model.choice_options = {{{}, AMPEAK}, {{}, AMOFFPEAK}, {{}, PMOFFPEAK}, {{}, PMPEAK}, {{}, EVENING}, {{}, NIGHT}};
  model._Evaluate_Utilities([&](const Period_Option& option) { return utilities[option.period]; });
  model._Evaluate_Probabilities();
  const Period_Option* const chosen = model._Choose(r);
  return chosen ? chosen->period : NIGHT;
}

}  // namespace

Activity_Timing Timing_Chooser::Timing_Choice(const Activity_Plan& plan) {
  const auto utilities = timing_utilities(context_of(person_, plan), the_choice_parameters().timing);
  const Window& window = windows[choose_period(utilities, uniform_draw(person_._random_engine))];
  return Get_Start_Time_and_Duration(plan, window.start(), window.end());
}

Activity_Timing Timing_Chooser::Get_Start_Time_and_Duration(const Activity_Plan& plan, float window_start,
                                                            float window_end) {
  auto& engine = person_._random_engine;
  Start_Time_Table::Row drawn =
      the_choice_parameters().start_times.draw(plan._activity_type, window_start, window_end, uniform_draw(engine));
  const auto start_shift = static_cast<float>(seconds_per_minute * engine.get_rand() + start_shift_seconds);
  const auto extra_duration = static_cast<float>(seconds_per_minute * engine.get_rand());

  // The table goes by the clock, the schedule by the seconds since the start of the run.
  const float clock = drawn.start * seconds_per_minute;
  const float shift = first_time_at(the_scenario(), clock) - clock;
  drawn.start += shift / seconds_per_minute;
  window_start += shift;
  window_end += shift;

  thread_local std::vector<std::pair<float, float>> gaps;
  person_._scheduler._Schedule_Gaps_In_Range(window_start, window_end, gaps);
  const float start = start_within_gaps(drawn, gaps, window_start / seconds_per_minute, window_end / seconds_per_minute)
                          .value_or(start_shift / seconds_per_minute + drawn.start);
  return {start * seconds_per_minute, (extra_duration / seconds_per_minute + drawn.duration) * seconds_per_minute};
}

}  // namespace Person_Components::Implementations
