#include "activity_simulator/choice/Parking_Chooser.h"

#include <cmath>

#include "activity_simulator/choice/Choice_Parameters.h"
#include "activity_simulator/choice/Choice_Units.h"
#include "activity_simulator/choice/parking/Parking_Offer.h"
#include "activity_simulator/mover/Parking_Legs.h"
#include "activity_simulator/mover/Person_Data_Logger.h"
#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "database_schema/demand/Parking_Events.h"
#include "io/Demand_Records.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Parking.h"
#include "traffic_simulator/places/Zone.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace Person_Components::Implementations {
namespace {

using namespace Choice_Model_Components::Implementations;
using Option = Parking_Choice_Option;

constexpr float largest_sound_utility = 999;

bool is_peak(float time) {
  const float clock = time_of_day(the_scenario(), time);
  const auto between = [&](float from, float to) {
    return clock >= from * seconds_per_hour && clock <= to * seconds_per_hour;
  };
  return between(7, 10) || between(17, 20);
}

bool is_urgent(ACTIVITY_TYPES type) {
  return is_mandatory(type) || type == ACTIVITY_TYPES::HEALTHCARE || type == ACTIVITY_TYPES::PERSONAL;
}

float log_density(int count, const Zone& zone) {
  if (zone._area == 0) return 0;
  constexpr const char* advice =
      R"(. In the Zone table, "area", "pop_persons" and "employment_total" can't be negative.)";
  const auto density = static_cast<float>(std::log1p(count / double{acres_of(zone._area)}));
  if (std::isinf(density)) THROW_FATAL_ERROR("Zone area or pop emp desnity is inf" << zone._uuid << advice);
  if (std::isnan(density)) THROW_FATAL_ERROR("Zone area or pop emp desnity is nan" << zone._uuid << advice);
  return density;
}

// One choice of one driver.
class Parking_Choice {
 public:
  Parking_Choice(Person& person, const Activity_Plan& activity, Parking_Offer offer)
      : person_(person), activity_(activity), offer_(std::move(offer)), context_(gather_context()) {}

  // Null if no option is usable.
  const Option* draw() {
    if (offer_.on_street) model_.choice_options.push_back(*offer_.on_street);
    if (!offer_.garages.empty()) {
      Option& nest = model_.choice_options.emplace_back();
      nest.parking_option_type = Parking_Option_Type::garage_nest;
      nest.nest_parameter = offer_.on_street ? the_choice_parameters().parking._lambda_G : 1;
      nest.sub_options = offer_.garages;
    }
    model_._Evaluate_Utilities([this](const Option& option) { return checked_utility(option); });
    model_._Evaluate_Probabilities();
    return model_._Choose(uniform_draw(person_._random_engine));
  }

  // Writes a row for each facility, and returns the id that they share.
  int _Dump_Choice_Set(const Option& chosen, bool reserved, float departure) {
    auto engine = person_._random_engine;  // a copy: what is written must not change what the person draws next
    io::Parking_Choice_Records row = common_columns(departure);
    row.choice_id = the_demand_records().parking_choices.draw(person_._id);
    const auto write = [&](const Option& option) {
      const bool is_garage = option.parking_option_type == Parking_Option_Type::garage;
      row.type = static_cast<int>(option.parking_option_type);
      row.distance_to_G = is_garage ? kilometres_of_miles(option.distance) : 0;
      row.parking_fee = option.cost;
      row.chosen = option.parking == chosen.parking;
      row.garage_id = is_garage ? option.parking->_uuid : 0;
      row.reserved_or_not = is_garage && row.chosen && reserved;
      row.can_use_escooter = _use_escooter_for_parking_access(person_, activity_._activity_type, engine);
      the_demand_records().add(row);
    };
    if (offer_.on_street) write(*offer_.on_street);
    for (const Option& garage : offer_.garages) write(garage);
    return row.choice_id;
  }

 private:
  float hours() const { return activity_.duration() / seconds_per_hour; }

  Parking_Context gather_context() const {
    if (!std::isfinite(hours())) THROW_FATAL_ERROR("Activity duration is inf" << hours() << " hr");
    const Zone& zone = *activity_.location()->_zone;
    return {.age_above_60 = person_._static_properties.age >= 60,
            .female = person_._static_properties.is_female(),
            .household_size = static_cast<int>(person_._household._persons.size()),
            .peak = is_peak(activity_.start_time() - parking_lead),
            .urgent = is_urgent(activity_._activity_type),
            .employment_density = log_density(zone._employment_total, zone),
            .population_density = log_density(zone._pop_persons, zone),
            .walk_speed = the_routing_parameters().walkSpeed,
            .bike_speed = the_routing_parameters().bikeSpeed};
  }

  float checked_utility(const Option& option) const {
    const float utility = parking_utility(option, context_, the_choice_parameters().parking);
    if (std::abs(utility) <= largest_sound_utility) return utility;
    if (std::isnan(utility)) {
      Log::errorStream() << "Utilities for parking choice is invalid." << utility;
    } else {
      Log::errorStream() << "Utilities for parking choice out of whack." << utility;
      Log::errorStream() << "Parking ID: " << option.parking->_uuid << "; Person ID: " << person_._id
                         << "; Activity ID: " << activity_._activity_plan_id
                         << "; Activity Location ID: " << activity_.location()->_uuid
                         << "; Parking Cost: " << option.cost << "; Parking Distance: " << option.distance;
    }
    THROW_FATAL_ERROR(
        "Parking: Choice-related error. The coefficients of \"parking_choice_model_file\" give a utility of "
        << utility << ", where only " << -largest_sound_utility << " to " << largest_sound_utility << " make sense.");
  }

  io::Parking_Choice_Records common_columns(float departure) const {
    return {.person = record_naming(person_),
            .choice_event_time = static_cast<int>(now()),
            .is_depart_pk = is_peak(departure),
            .act_dur_hr = hours(),
            .female = context_.female,
            .hhsize = context_.household_size,
            .ln_hhinc = std::log1p(person_._household._static_properties.income),
            .urgent = context_.urgent,
            .age_above_60 = context_.age_above_60,
            .ln_dest_empdens = context_.employment_density,
            .ln_dest_popdens = context_.population_density,
            .destination = activity_.location()->_uuid,
            .num_garage_choices = static_cast<int>(offer_.garages.size()),
            .garage_choices_existed = offer_.garage_choices_existed};
  }

  Person& person_;
  const Activity_Plan& activity_;
  const Parking_Offer offer_;
  const Parking_Context context_;
  NL_Model_Implementation<Option> model_;
};

}  // namespace

Parking* Parking_Chooser::_Choose_Parking(const Activity_Plan& activity, float departure) {
  Parking_Offer offer = find_parking_for(activity);
  if (!offer.on_street && offer.garages.empty()) return nullptr;

  Parking_Choice choice(person_, activity, std::move(offer));
  const Option* const chosen = choice.draw();
  if (!chosen) {
    Log::warn("No choices, defaulting to drive-up parking");
    return nullptr;
  }

  Vehicle* const vehicle = person_._mover._car.vehicle();
  if (!vehicle) THROW_FATAL_ERROR("Person needs to have vehicle when going on an SOV trip");
  const bool reserved = chosen->parking->_Reserve_Parking(vehicle->vehicle_id, activity.start_time(),
                                                          activity.duration() / seconds_per_hour);
  if (the_scenario().dump_parking_choices && the_demand_records().is_open())
    vehicle->_parking_choice_id = choice._Dump_Choice_Set(*chosen, reserved, departure);
  return reserved ? chosen->parking : nullptr;
}

}  // namespace Person_Components::Implementations
