// The sample of places among which a person chooses a destination.
#pragma once

#include <span>
#include <vector>

#include "activity_simulator/choice/destination/Destination_Utility.h"
#include "activity_simulator/choice/destination/Search_Area.h"
#include "core/Model.h"
#include "repository/Logit_Model.h"

namespace Person_Components::Implementations {

template <>
class QUELTA_Destination_Choice_Option<MasterType_IntegratedModel> final
    : public Choice_Model_Components::Implementations::Choice_Option_Base {
 public:
  Activity_Location* destination;
  float sampling_weight;  // the inverse of its chance of being sampled
};

}  // namespace Person_Components::Implementations

namespace velmora {

struct Sampled_Zone {
  const Zone* zone;
  float sampling_weight;
  double location_draw;
};

// Fills a list of options with the person's random engine. It allocates nothing once the thread has made a few choices.
class Choice_Set_Sampler {
 public:
  // Empties `options`.
  Choice_Set_Sampler(Person& person, const Activity_Plan& plan, const Destination_Seeker& seeker,
                     const Search_Area& area, std::vector<::QUELTA_Destination_Choice_Option>& options);

  // Draws a quarter of "choice_set_size" zones each from the near and the far ones with many and with few jobs, adds
  // the origin's zone, and picks a location in each that can host the activity.
  void fill_stratified_choice_set();

  // Draws "choice_set_size" of the places, and one at least.
  void fill_from(std::span<Activity_Location* const> places);

 private:
  std::span<const std::int32_t> zones_to_consider(float low, float high) const;
  void sample_by_jobs(std::span<const std::int32_t> zones, bool near);
  void add_zone(const Zone* zone, float sampling_weight);
  void Create_New_Choice_Option(const Sampled_Zone& sampled);
  Activity_Location* school_in(const Zone& zone, double share) const;

  Person& person_;
  const Activity_Plan& plan_;
  const Destination_Seeker& seeker_;
  const Search_Area& area_;
  std::vector<::QUELTA_Destination_Choice_Option>& options_;
};

}  // namespace velmora
