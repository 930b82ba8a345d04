#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/Component.h"
#include "core/Matrix.h"
#include "core/Model.h"
#include "transit_agencies_operations/Fleet.h"

// An operator of public transport with its fare zones and fares. All of it is read once and never changes.
namespace Transit_Agency_Components::Implementations {

// An agency charges either by zones, when a ride ends, or by boardings.
template <>
class Transit_Agency_Implementation<MasterType_IntegratedModel> final : public Component<Transit_Agency, Data_Object> {
 public:
  // Appends one of its fare zones, and numbers it.
  void add_zone(Transit_Zone& zone);

  // Turns `_fares` into `_fare_amounts` and `_fare_durations`. Fatal unless the fares have the transfer numbers 0 to
  // n - 1, with prices that never fall and, from number 1 on, durations that aren't negative.
  void build_boarding_fares();

  // The dollars for a ride between two stops' fare zones; 0 unless both are zones of this agency and it charges by
  // them.
  float zone_fare(const Transit_Zone* boarded, const Transit_Zone* alighted) const;

  Transit_Fleet _fleet;
  std::vector<Transit_Fare*> _fares;
  std::vector<Transit_Zone*> _zones;
  int _internal_id = -1;  // position in the network's `_transit_agencies_container`
  int _uuid = -1;
  matrix<float> _zone_fares;  // dollars, by the positions of the origin and the destination in `_zones`

  // By transfer number; empty with zone fares. Amount 0 is the fare of the first boarding. Each other amount is what
  // that transfer adds, if it is made within its duration since the first boarding.
  std::vector<float> _fare_amounts;    // dollars
  std::vector<float> _fare_durations;  // seconds

  bool _has_zone_fares = false;
};

template <>
class Transit_Zone_Implementation<MasterType_IntegratedModel> final : public Component<Transit_Zone, Data_Object> {
 public:
  std::int64_t _uuid = -1;
  int _internal_id = -1;  // position in its agency's `_zones`
  Transit_Agency* _agency = nullptr;
};

template <>
class Transit_Fare_Implementation<MasterType_IntegratedModel> final : public Component<Transit_Fare, Data_Object> {
 public:
  std::vector<Transit_Fare_Rule*> _fare_rules;
  std::int64_t _uuid = -1;
  int _internal_id = -1;  // position among the fares of all agencies
  Transit_Agency* _agency = nullptr;
  float _price = 0;       // of the whole journey up to this transfer
  std::string _currency;  // for a host to read, as is the next
  int _payment_method = 0;
  int _transfer = 0;
  float _transfer_duration = 0;  // seconds
};

// Says where a fare applies. What the rule leaves out is null.
template <>
class Transit_Fare_Rule_Implementation<MasterType_IntegratedModel> final
    : public Component<Transit_Fare_Rule, Data_Object> {
 public:
  int _internal_id = -1;
  Transit_Fare* _fare = nullptr;
  Transit_Route* _route = nullptr;
  Transit_Zone* _origin_zone = nullptr;
  Transit_Zone* _destination_zone = nullptr;
  Transit_Zone* _contains_zone = nullptr;  // for a host to read
};

}  // namespace Transit_Agency_Components::Implementations
