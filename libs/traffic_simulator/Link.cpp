/*
 * Derives a link's traffic parameters, travel times and routing flags. The parameters come in
 * metres and seconds and are stored in miles and hours; times are worked out in metres and seconds
 * again, by one rounding rule for every mode but transit. `_initialize_features` reads the
 * network's walking and cycling speeds and the downstream node's current control type, so both
 * have to be set before it.
 */
#include "traffic_simulator/Link.h"

#include <algorithm>
#include <cmath>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Parking.h"

namespace Link_Components::Implementations {
namespace {

bool is_at_the_curb(const Parking* facility) {
  using enum Parking_Components::Types::PARKING_TYPE;
  return facility->_parking_type == STREET || facility->_parking_type == METER;
}

float free_flow_seconds(const Link& link, const Network& network) {
  // A transit link counts as 1 second, whatever its length.
  if (link.is_transit()) return 1;
  if (link.link_type == Types::WALK) return link.whole_seconds_at(network._active_mode_speeds.walk);
  if (link.link_type == Types::BIKEWAY) return link.whole_seconds_at(network._active_mode_speeds.bike);
  return link.seconds_at_free_flow();
}

}  // namespace

// 10 m at 25 m/s takes 0.4 s, which rounds to 0 and is raised to 1.
float Link::whole_seconds_at(float speed) const { return std::max(1.0f, std::nearbyint(length / speed)); }

float Link::seconds_at_free_flow() const { return whole_seconds_at(to_meters_per_second(free_flow_speed)); }

void Link::_set_traffic_parameters(const Scenario& scenario, float maximum_flow, float density, float speed) {
  maximum_flow_rate = base_maximum_flow_rate = 3600 * maximum_flow;
  jam_density = to_per_mile(density);
  free_flow_speed = base_free_flow_speed = to_mph(speed);

  const float stretch = scenario.piecewise_linear_fd ? scenario.beta_piecewise_linear_fd : 1;
  const float critical_density = to_per_mile(maximum_flow / speed);
  // The wave speed is the slope between critical and jam density. With 0.5 vehicles/s, 25 m/s,
  // 0.12 vehicles/m and a stretch of 1, the critical density is 0.02 vehicles/m, and 0.5 / (0.12 -
  // 0.02) gives 5 m/s. A stretch of 7 moves it to 0.14, past the jam density, and the negative
  // result is fatal.
  backward_wave_speed = to_mph(maximum_flow / (density - to_per_meter(stretch * critical_density)));
  if (backward_wave_speed > 0) return;
  _print();
  THROW_FATAL_ERROR("Backward wave speed is negative or zero at link "
                    << dbid
                    << "Please check the input parameters. If piece_linear is disabled, probably increasing free-flow "
                       "speed will fix. Else, maybe the beta is too high for such low capacity.");
}

void Link::_initialize_features(const Network& network) {
  link_fftt = free_flow_seconds(*this, network);
  downstream_signalized = Intersection_Components::Types::is_signal(downstream_intersection->current_control_type);
  has_street_parking =
      !the_scenario().force_no_street_parking_in_all_links && std::ranges::any_of(parking_facilities, is_at_the_curb);
}

void Link::_print() const {
  Log::notice("==================================");
  Log::noticeStream() << "               uuid: " << uuid;
  Log::noticeStream() << "    free_flow_speed: " << free_flow_speed << " mph";
  Log::noticeStream() << "        jam_density: " << jam_density << " per_mile";
  Log::noticeStream() << "  maximum_flow_rate: " << maximum_flow_rate << " per_hour";
  Log::noticeStream() << "backward_wave_speed: " << backward_wave_speed << " mph";
  Log::noticeStream() << "             length: " << length << " m";
}

}  // namespace Link_Components::Implementations
