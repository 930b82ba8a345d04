#pragma once

#include <cmath>
#include <filesystem>

namespace velmora {

// The weights, limits and switches of the routing-model file. Times are seconds, lengths metres, speeds metres a
// second, values of time dollars an hour. The `rail_` values serve the rail-oriented modes and rail lines.
struct Routing_Parameters {
  // The weight of time on a train for a trip that leaves at this time of the clock; the peaks have their own.
  float rail_ivt_weight_at(float time_of_day) const;

  float transferPenalty = 0;

  // What a second of each kind of travel costs.
  float _waitWeight = 0;
  float _walkWeight = 0;
  float _bikeWeight = 0;
  float _ivtWeight = 0;
  float _rail_waitWeight = 0;
  float _rail_walkWeight = 0;
  float _rail_bikeWeight = 0;
  float _rail_ivtWeight = 0;
  float _rail_ivtWeight_ampeak = 0;
  float _rail_ivtWeight_pmpeak = 0;
  float _standWeight = 0;
  float _carWeight = 0;
  float _tncWeight = 0;

  // Crowding: the exponent's factor, and the share of a vehicle's capacity above which it counts.
  float _capacityAlpha = 0;
  float _capacityBeta = 0;

  // Where a multimodal search gives up.
  float _scanThreshold = 0;
  float _costThreshold = 0;
  float _commuter_rail_costThreshold = 0;
  float waitThreshold = 0;
  float walkThreshold = 0;
  float bikeThreshold = 0;
  float rail_waitThreshold = 0;
  float rail_walkThreshold = 0;
  float rail_bikeThreshold = 0;
  float _tncWaitCountThreshold = 0;
  float _transitWaitCountThreshold = 0;
  float _fmlmMinDriveTimeSeconds = 0;
  float _fmlmProportion = 0;

  // Which one-to-all trees a running world computes.
  bool _multimodal_dijkstra = false;
  bool _multimodal_dijkstra_walk_to_transit = false;
  bool _multimodal_dijkstra_walk_truncated = false;
  bool _multimodal_dijkstra_drive = false;

  // Transit operation.
  bool _real_time_load_estimation = false;
  bool _run_buses_in_traffic = false;
  float _boardDuration = 0;
  float _alightDuration = 0;
  float _dooropencloseDuration = 0;

  float VOT_sov = 0;
  float VOT_freight = 0;
  float walkSpeed = 0;
  float bikeSpeed = 0;
};

// What it costs to get into the nth vehicle of a trip, on transit or hailed: nothing for the first, then the
// `transferPenalty`, and from there twice the last.
inline float penalty_of_boarding(int n, float transfer_penalty) {
  return n > 1 ? std::ldexp(transfer_penalty, n - 2) : 0;
}

// Reads a routing-model file, in which every key is optional, and appends to the report of the options used.
// A value that no search could work with is fatal.
Routing_Parameters read_routing_parameters(const std::filesystem::path& file,
                                           const std::filesystem::path& usage_report);

// Those that all routes and travellers go by; all zero before `use_routing_parameters`, which has to come before them.
const Routing_Parameters& the_routing_parameters();
void use_routing_parameters(const Routing_Parameters& parameters);

}  // namespace velmora
