#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "core/Spin_Lock.h"
#include "traffic_simulator/places/Land_Use.h"
#include "traffic_simulator/places/Zone_Skim_Summary.h"

namespace Zone_Components::Implementations {

// An analysis area of the region: its census figures, and the locations, parking and links that lie in it.
template <>
class Zone_Implementation<MasterType_IntegratedModel> final : public Component<Zone, Execution_Object>,
                                                              public Zone_Skim_Summary {
 public:
  using SCHOOL_TYPE = Person_Components::Types::SCHOOL_TYPE;
  template <class Value>
  using By_School_Type = std::array<std::vector<Value>, Person_Components::Types::school_type_count>;

  // Sets `_area_type` and the ride-hailing times that follow from it.
  void set_area_type(std::int32_t area_type);
  // Whether it stands for what lies outside the region.
  bool is_external() const { return _area_type == 98; }

  // Files a location under the zone and under the activities that its land use allows.
  void add_location(Activity_Location& location);

  // Every location of the zone, in the order in which they were read.
  const std::vector<Activity_Location*>& _all_locations() const { return _activity_locations; }

  // Turns `weights`, one for each location of the network, into the chance of each school among those of its type.
  // A type with fewer than two schools gets no chances; schools whose weights are all 0 are equally likely.
  void Update_School_Weights(const std::vector<float>& weights);
  const std::vector<Activity_Location*>& _School_Locations(SCHOOL_TYPE type) const;
  const std::vector<double>& _School_Location_Weights(SCHOOL_TYPE type) const;  // for hosts

  // Counts the vehicles that one of its links held at the end of an assignment interval, at its speed in m/s.
  void add_link_speed(const Link& link, int vehicles, float speed);

  // Closes an averaging period: `_avg_speed` becomes the speed weighted by vehicle miles, if there were any.
  void _update_zonal_avg_speed();

  // Adds to the fares of the current hour of the day; any thread may call it.
  void _update_TNC_fare(float fare);

  // Has the engine call `Default_Zone_Conditional` once every simulation interval, from 120 s on.
  void schedule(float simulation_interval_length);
  // Renews the average speed every hour and records the surge factor every surge period.
  static void Default_Zone_Conditional(Zone* zone, Event_Response& response);

  std::int32_t _uuid = -1;
  std::int32_t _internal_id = -1;  // position in the network's `_zones_by_index`; row and column in skims
  float _x = 0;
  float _y = 0;
  float _percent_white = 0;
  float _percent_black = 0;
  std::int32_t _area_type = 0;
  float _mm_link_density = 0;   // miles that micromobility may use
  float _ped_link_density = 0;  // miles that pedestrians may use
  float _road_length = 0;       // metres
  float _hh_inc_avg = 0;

  // Square metres.
  float _area = 0;
  float _entertainment_area = 0;
  float _industrial_area = 0;
  float _institutional_area = 0;
  float _mixed_use_area = 0;
  float _office_area = 0;
  float _other_area = 0;
  float _residential_area = 0;
  float _retail_area = 0;
  float _school_area = 0;
  float area_in_square_miles() const { return _area * 15625.0f / 40468566016.0f; }

  std::int32_t _pop_households = 0;
  std::int32_t _pop_persons = 0;
  std::int32_t _pop_group_quarters = 0;  // for a host to read
  std::int32_t _employment_total = 0;
  std::int32_t _employment_retail = 0;
  std::int32_t _employment_government = 0;
  std::int32_t _employment_manufacturing = 0;
  std::int32_t _employment_services = 0;
  std::int32_t _employment_industrial = 0;
  std::int32_t _employment_other = 0;
  std::int32_t _assigned_workers = 0;  // who work here already, if whoever builds the population counts them

  // Shares from 0 to 1 that no table holds: a host whose pooling model weighs them sets them.
  float _percent_bachelors = 0;
  float _percent_unemployed = 0;
  float _percent_age_18_to_34 = 0;
  float _percent_zero_vehicles = 0;  // of the households

  std::int32_t _tnc_attraction = 0;  // for repositioning cars; the host's to keep
  float _tnc_wait_time = 0;          // seconds
  float _tnc_detour_time = 0;        // seconds that pooling adds
  std::array<float, 24> _tnc_fare_by_hour = {};
  float _tnc_surge_factor = 1;
  std::vector<float> _tnc_surge_history = {1};

  // Null in a network that has no grid, or no providers.
  Electricity_Grid_Transmission* _electric_grid_transmission = nullptr;
  Electricity_Provider* _electricity_provider = nullptr;

  std::vector<Activity_Location*> _activity_locations;
  std::vector<Activity_Location*> _home_locations;
  std::vector<Activity_Location*> _work_locations;
  std::vector<Activity_Location*> _discretionary_locations;
  By_School_Type<Activity_Location*> _school_locations;
  By_School_Type<double> _school_location_weights;
  By_School_Type<double> _school_location_cumulative_weights;
  std::vector<Parking*> _parking_facilities;
  std::vector<Link*> _links;  // only with multimodal routing

  float _speed_weighted_sum = 0;
  float _speed_weight = 0;
  static constexpr float usual_speed = 25;  // miles per hour
  float _avg_speed = usual_speed;           // miles per hour; measured once there has been traffic
  bool _stop_flag = false;                  // one of its locations is a stop

 private:
  Spin_Lock _tnc_fare_lock = 0;
  float _simulation_interval_length = 0;  // seconds
};

// The location at the share `u` (0 to 1) of the list, or the next one after it whose first road isn't among the link
// codes in `excluded` (which may be null). Null when there is none.
Activity_Location* getNextLocation(std::span<Activity_Location* const> locations, const std::vector<int>* excluded,
                                   double u);

}  // namespace Zone_Components::Implementations
