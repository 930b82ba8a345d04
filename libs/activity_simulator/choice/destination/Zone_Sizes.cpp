/*
 * Goes through the zones of the network once and condenses each into a class of jobs and a sum of
 * pupils per school type, so that later lookups need only an index.
 */
#include "activity_simulator/choice/destination/Zone_Sizes.h"

#include <cmath>

#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

constexpr int most_jobs_of_a_small_zone = 1000;

// Exactly 1000 jobs still count as few, 1001 as many.
Zone_Sizes::Jobs jobs_in(const Zone& zone) {
  if (zone._employment_total == 0) return Zone_Sizes::Jobs::none;
  return zone._employment_total > most_jobs_of_a_small_zone ? Zone_Sizes::Jobs::many : Zone_Sizes::Jobs::few;
}

// Skips values that are NaN, infinite or negative, since a single one could spoil the sum of the
// zone.
double pupils_at(const std::vector<Activity_Location*>& schools, const std::vector<float>& enrolments) {
  double sum = 0;
  for (const Activity_Location* school : schools)
    if (const float pupils = enrolments[school->_internal_id]; std::isfinite(pupils) && pupils > 0) sum += pupils;
  return sum;
}

}  // namespace

Zone_Sizes::Zone_Sizes(const Network& network) {
  const std::vector<float>& enrolments = network._location_attributes.at("enrolments");
  // Both vectors grow in step, so a position in them is the zone's index.
  for (const Zone* zone : network._zones_by_index) {
    jobs_.push_back(jobs_in(*zone));
    auto& by_type = _enrolments_by_zone_and_schooltype.emplace_back();
    for (std::size_t type = 0; type < by_type.size(); ++type)
      by_type[type] = pupils_at(zone->_school_locations[type], enrolments);
  }
}

}  // namespace velmora
