// Which long-term choices a run plans anew, in the present syntax and the older one.
#include <map>
#include <string>
#include <vector>

#include "core/Fatal_Error.h"
#include "core/Text_Forms.h"
#include "scenario_manager/reading/Scenario_Reader.h"

namespace Scenario_Components::Implementations {

using Demand_Components::Types::ReplanableType;
using Demand_Components::Types::replanTypeFromString;

void Scenario::get_params_for_replanable_options(Options_File& options) {
  for (int type = 0; type <= static_cast<int>(ReplanableType::ecommerce_delivery); ++type)
    replanable_options[static_cast<ReplanableType>(type)] = false;

  options.warn_if_dissolved("replan");
  for (const auto& [choice, wanted] : options.get_parameter("replan", std::map<std::string, bool>())) {
    const Error_Context context = about_key("replan");
    replanable_options[replanTypeFromString(choice)] = wanted;
  }

  const struct {
    const char* key;
    std::vector<std::string> choices;
  } older_keys[] = {
      {"replan_mobility_options", {"transit_pass_holding", "escooter_participation", "vehicle_ownership"}},
      {"replan_workplaces", {"workplaces"}},
      {"replan_delivery_options", {"on_demand_delivery", "ecommerce_delivery"}},
  };
  for (const auto& [key, choices] : older_keys) {
    options.deprecate_parameter(
        key, "Replaced by the new 'replan' parameter, with subkey(s): " + to_string_container(choices, ", "));
    if (!options.has_parameter(key)) continue;
    for (const std::string& choice : choices)
      replanable_options[replanTypeFromString(choice)] = options.get_parameter<bool>(key);
    if (options.has_parameter("replan")) THROW_FATAL_ERROR("Mixing old and and syntax for replan");
  }
}

}  // namespace Scenario_Components::Implementations
