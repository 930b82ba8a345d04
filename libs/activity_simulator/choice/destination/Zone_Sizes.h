#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "core/Model.h"
#include "traffic_simulator/places/Land_Use.h"

namespace velmora {

// How many jobs and pupils the zones have, by zone index and close together: every choice goes through all in reach.
class Zone_Sizes {
 public:
  enum class Jobs : std::uint8_t { none, few, many };

  explicit Zone_Sizes(const Network& network);

  Jobs jobs(std::int32_t zone) const { return jobs_[zone]; }
  // The sum of the attribute "enrolments" over the zone's schools of the type.
  double enrolment(std::int32_t zone, Person_Components::Types::SCHOOL_TYPE type) const {
    return _enrolments_by_zone_and_schooltype[zone][static_cast<std::size_t>(type)];
  }

 private:
  std::vector<Jobs> jobs_;
  std::vector<std::array<double, Person_Components::Types::school_type_count>> _enrolments_by_zone_and_schooltype;
};

}  // namespace velmora
