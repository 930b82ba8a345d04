/*
 * Adds a ramp with its freeway, events and roadside devices to a finished city, each as further
 * rows plus the scenario key that switches their use on.
 */
#include "city/Operations.h"

namespace city {

// Call it once, and before move_garages_to_dead_ends: it numbers its nodes from the last one of
// the grid, whatever was added since. In a grid of 6 the nodes become 37 and 38 and the links 74
// and 76, beyond the id of any street.
On_Ramp add_on_ramp(City& city) {
  const Grid& grid = city.grid;
  const int edge = grid.size - 1;
  int node = grid.node(edge, 0);
  int last_link = grid.east_street(edge - 1, 0);
  int free_node = grid.node(edge, edge);
  double x = edge * Grid::block;
  const auto extend = [&](const char* type, double length) {
    // A copy, since push_back below may move the rows.
    io::Link link = city.street(last_link);
    link.node_a = node;
    link.node_b = node = ++free_node;
    link.link = 2 * node;
    link.type = type;
    link.length = length;
    link.lanes_ab = 2;
    link.lanes_ba = 0;
    link.fspd_ab = 25;
    city.rows<io::Node>().push_back({.node = node, .x = x += length, .zone = grid.zone(edge, 0)});
    city.rows<io::Link>().push_back(link);
    city.rows<io::Connect>().push_back(
        {.link = static_cast<unsigned>(last_link), .to_link = static_cast<unsigned>(link.link), .type = "THRU"});
    return last_link = link.link;
  };
  city.scenario["ramp_metering_flag"] = "true";
  // Braces evaluate from left to right, so the freeway continues the ramp.
  return {extend("RAMP", 200), extend("FREEWAY", 381)};
}

void add_event(City& city, io::Event_Instance event, const std::vector<int>& links,
               const std::vector<std::pair<std::string, std::string>>& variables) {
  city.rows<io::Event_Instance>().push_back(std::move(event));
  // Ids follow position, so rows of earlier events must stay in place.
  const int id = static_cast<int>(city.rows<io::Event_Instance>().size());  // as the database will number it
  for (const int link : links) city.rows<io::Affected_Link>().push_back({.link = link, .event = id});
  for (const auto& [key, value] : variables)
    city.rows<io::Event_Variable>().push_back({.event = id, .key = key, .value = value});
  city.scenario["use_network_events"] = "true";
}

void add_advisory_devices(City& city) {
  const int street = city.grid.east_street(0, 2);
  // Replaces the rows, so a second call adds no devices.
  city.rows<io::VSS>().assign(1, {.link = street});
  city.rows<io::VMS>().assign(2, {.link = street});
  city.rows<io::HAR>().assign(3, {.link = street});
  city.scenario["use_tmc"] = "true";
}

}  // namespace city
