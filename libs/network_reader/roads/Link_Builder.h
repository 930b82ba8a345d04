#pragma once

#include <cstdint>
#include <map>
#include <string_view>

#include "core/Mean.h"
#include "core/Model.h"
#include "network_reader/Table_Row.h"
#include "traffic_simulator/Link_Types.h"

namespace velmora {

// The names of the columns that hold a direction's values, for messages.
struct Link_Columns {
  const char* lanes;
  const char* speed;
  const char* capacity;
};

// One direction of a road, as a table gives it.
struct Link_Description {
  Table_Row row;
  Link_Columns columns;
  std::int64_t id;
  int direction;
  Intersection* from;
  Intersection* to;
  std::string_view type;
  int area_type;
  int bearing;
  int lanes;        // at least 1
  double length;    // metres
  double speed;     // metres a second
  double capacity;  // vehicles an hour, over all lanes
};

// Checks and sizes road links, enters them in the network, and keeps the totals over them.
class Link_Builder {
 public:
  // Lanes are added up as integers, and a junction serves each one by itself.
  static constexpr int most_lanes = 1000;
  // Metres: far beyond any road, and small enough for the arithmetic on times.
  static constexpr double longest_link = 1e8;

  // With the pooling model, the two maps get the miles by zone that micromobility and pedestrians may use.
  Link_Builder(Network& network, std::map<int, float>& micromobility_miles, std::map<int, float>& pedestrian_miles);

  // A new general-purpose link. Values that make no road are fatal.
  Link& build(const Link_Description& description);

  // Gives the network the average free-flow speeds of what was built.
  void store_average_speeds() const;

  // Warns if all links together are over a twentieth longer than the tables say, and names the key that did most of it.
  void warn_of_stretched_links() const;

 private:
  Link& enter(const Link_Description& description);
  void size(Link& link, const Link_Description& description);
  void count_speed(const Link& link);
  void count_active_mode_miles(const Link& link, std::string_view type);

  Network& network_;
  const Scenario& scenario_;
  std::map<int, float>& micromobility_miles_;
  std::map<int, float>& pedestrian_miles_;
  velmora::Mean<double> highway_speed_;
  velmora::Mean<double> arterial_speed_;
  double given_length_ = 0;                          // metres, of all links
  std::map<std::string_view, double> added_by_key_;  // metres on top
};

}  // namespace velmora
