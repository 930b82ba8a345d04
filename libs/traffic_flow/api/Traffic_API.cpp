// The table of the traffic API, and its questions about links and detectors.
#include "traffic_flow/api/Traffic_API.h"

#include "core/Refusal.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/api/Calls.h"
#include "traffic_flow/lagrangian/Lanes.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/events/Traffic_Sensors.h"

namespace velmora {
namespace {

const Link& link_of(int code) {
  const Link* const link =
      network_to_ask().get_link_ptr(Network_Components::Types::Link_ID_Dir::from_code(code), /*allow_missing=*/true);
  if (!link) THROW_REFUSAL("Link and direction does not exist!: code " << code);
  return *link;
}

std::string get_simulation_dir() {
  network_to_ask();
  return the_scenario().output_directory.string();
}

int get_number_of_vehicles_in_link(int link) { return road_with_traffic(link).traffic->counts().vehicles_in_link; }

int get_number_of_vehicles_in_pocket(int link, int) {
  const Link_Traffic& road = *road_with_traffic(link).traffic;
  return road.counts().vehicles_in_turns + road.queues.size();
}

template <const Lanes::File& (Lanes::*section)() const>
int get_number_of_vehicles_heading(int link) {
  const Lanes* const lanes = road_with_traffic(link).traffic->lanes.get();
  return lanes ? static_cast<int>((lanes->*section)().size()) : 0;
}

template <std::vector<float> Traffic_Sensor::*series>
float get_latest_of_detector(int detector) {
  const Traffic_Sensor* const sensor = network_to_ask()._network_io_maps.sensor_id_to_ptr_map.find(detector);
  return sensor && !(sensor->*series).empty() ? (sensor->*series).back() : -1;
}

void get_link_static_data(int code, API_Link_Static_Data& data) {
  const Link& link = link_of(code);
  data.length = link.length;
  data.free_flow_speed = to_meters_per_second(link.free_flow_speed);
  data.backward_wave_speed = to_meters_per_second(link.backward_wave_speed);
  data.jam_density = static_cast<float>(link.jam_density * the_scenario().traffic_scale_factor);
  data.num_lanes = link.num_lanes;
  data.downstream_signalized = link.downstream_signalized;
  data.upstream_junction = link.upstream_intersection->internal_id;
  data.downstream_junction = link.downstream_intersection->internal_id;
}

}  // namespace

const Network& network_to_ask() {
  if (!MasterType_IntegratedModel::network) THROW_REFUSAL("The traffic API needs a region that is loaded.");
  return the_network();
}

const Link& road_with_traffic(int code) {
  const Link& link = link_of(code);
  if (!link.traffic) THROW_REFUSAL(link.key() << " has no traffic: it is no road, or the world has no workers.");
  return link;
}

}  // namespace velmora

namespace API_Components::Implementations {

using namespace velmora;

void TrafficAPIFunctionsImpl::register_calls(TrafficAPIFunctions& functions) {
  functions.get_simulation_dir = get_simulation_dir;
  functions.get_number_of_vehicles_in_link = get_number_of_vehicles_in_link;
  functions.get_number_of_vehicles_in_pocket = get_number_of_vehicles_in_pocket;
  functions.get_number_of_vehicles_heading_left_pocket = get_number_of_vehicles_heading<&Lanes::left_pocket_queue>;
  functions.get_number_of_vehicles_heading_right_pocket = get_number_of_vehicles_heading<&Lanes::right_pocket_queue>;
  functions.get_number_of_vehicles_heading_thru_pocket = get_number_of_vehicles_heading<&Lanes::thru_section_queue>;
  functions.get_loop_detector_occupancy = get_latest_of_detector<&Traffic_Sensor::occupancies>;
  functions.get_loop_detector_count = get_latest_of_detector<&Traffic_Sensor::counts>;
  functions.get_link_static_data = get_link_static_data;
  register_signal_calls(functions);
  register_vehicle_calls(functions);
}

}  // namespace API_Components::Implementations
