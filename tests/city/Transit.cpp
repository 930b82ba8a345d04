#include "city/Transit.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <set>
#include <utility>

namespace city {
namespace {

void add_walkways_and_bikeways(City& city) {
  for (const io::Link& street : city.rows<io::Link>()) {
    city.rows<io::Transit_Walk>().push_back(
        {walkway(street.link), street.node_a, street.node_b, street.bearing_a, street.bearing_b, street.length});
    city.rows<io::Transit_Bike>().push_back(
        {bikeway(street.link), street.node_a, street.node_b, street.bearing_a, street.bearing_b, street.length});
  }
  for (io::Location& location : city.rows<io::Location>()) {
    const bool at_east_end = location.x > (city.grid.size - 1.5) * Grid::block;
    location.walk_link = walkway(location.link);
    location.bike_link = bikeway(location.link);
    location.walk_offset = location.bike_offset = at_east_end ? Grid::block : 0;
    location.walk_setback = location.bike_setback = access_length;
  }
  for (io::Parking& garage : city.rows<io::Parking>()) garage.walk_link = walkway(garage.link);
}

void add_docks(City& city, int spacing) {
  const auto agency = std::make_shared<io::Micromobility_Agencies>(io::Micromobility_Agencies{1});
  city.rows<io::Micromobility_Agencies>().push_back(*agency);
  for (int y = 0; y < city.grid.size; y += spacing) {
    for (int x = 0; x < city.grid.size; x += spacing) {
      const int node = city.grid.node(x, y);
      city.rows<io::Micromobility_Docks>().push_back(
          {.dock_id = dock(node),
           .agency_id = agency,
           .zone = std::make_shared<io::Zone>(io::Zone{.zone = city.grid.zone(x, y)}),
           .x = x * Grid::block,
           .y = y * Grid::block,
           .regular_docks = 10,
           .charging_docks = 2});
      city.rows<io::Transit_Walk>().push_back({dock_walkway(node), node, dock(node), 0, 0, access_length});
      city.rows<io::Transit_Bike>().push_back({dock_bikeway(node), node, dock(node), 0, 0, access_length});
    }
  }
}

void lay_out(const Grid& grid, const Corridors& corridors, std::vector<Line>& lines) {
  if (corridors.spacing == 0) return;
  const int first_stop = corridors.first % corridors.stop_spacing;
  const int hops = (grid.size - 1 - first_stop) / corridors.stop_spacing;
  for (const bool along_rows : {true, false}) {
    for (int across = corridors.first; across < grid.size; across += corridors.spacing) {
      for (int section = 0; section < corridors.sections; ++section) {
        Line& line = lines.emplace_back(Line{{}, corridors.service});
        for (int i = hops * section / corridors.sections; i <= hops * (section + 1) / corridors.sections; ++i) {
          const int along = first_stop + i * corridors.stop_spacing;
          line.stops.push_back(along_rows ? Point{along, across} : Point{across, along});
        }
      }
    }
  }
}

void add_stop(City& city, Agency agency, Point at) {
  const int node = city.grid.node(at.x, at.y);
  const int fare_zone = 2 * at.x < city.grid.size ? 1 : 2;
  city.rows<io::Transit_Stops>().push_back({.stop_id = stop(agency, node),
                                            .agency_id = agency,
                                            .zone = city.grid.zone(at.x, at.y),
                                            .transit_zone_id = agency == rail_agency ? fare_zone : 0,
                                            .x = at.x * Grid::block,
                                            .y = at.y * Grid::block,
                                            .has_parking = agency == rail_agency});
  city.rows<io::Transit_Walk>().push_back({stop_walkway(agency, node), node, stop(agency, node), 0, 0, access_length});
}

// Adds the links of a pattern and returns the seconds that a vehicle takes on each.
std::vector<int> add_pattern_links(City& city, int id, const Line& line) {
  const auto stop_at = [&](Point at) { return stop(line.service.agency, city.grid.node(at.x, at.y)); };
  std::vector<int> hops;
  for (int index = 0; index + 1 < std::ssize(line.stops); ++index) {
    const Point from = line.stops[index];
    const Point to = line.stops[index + 1];
    const double length = std::hypot(to.x - from.x, to.y - from.y) * Grid::block;
    const int link = transit_link(id, index);
    city.rows<io::Transit_Links>().push_back({link, stop_at(from), stop_at(to), id, length, line.service.route_type});
    city.rows<io::Transit_Pattern_Links>().push_back({id, index, static_cast<unsigned>(link)});
    hops.push_back(static_cast<int>(std::ceil(length / line.service.speed)));
  }
  return hops;
}

void add_pattern(City& city, int route, int direction, const Line& line) {
  const int id = pattern(route, direction);
  const Service& service = line.service;
  city.rows<io::Transit_Patterns>().push_back({.pattern_id = id, .route_id = route});
  const std::vector<int> hops = add_pattern_links(city, id, line);
  for (int run = 0, start = service.first_departure; start < service.end; ++run, start += service.headway) {
    city.rows<io::Transit_Trips>().push_back({.trip_id = trip(id, run), .dir = direction, .pattern_id = id});
    double departure = start;
    city.rows<io::Transit_Trips_Schedule>().push_back({trip(id, run), 0, departure, departure});
    for (int index = 1; index <= std::ssize(hops); ++index) {
      const double arrival = departure + hops[index - 1];
      departure = arrival + (index < std::ssize(hops) ? service.dwell : 0);
      city.rows<io::Transit_Trips_Schedule>().push_back({trip(id, run), index, arrival, departure});
    }
  }
}

void add_lines(City& city, std::vector<Line> lines) {
  std::set<int> stops;
  int route = 0;
  for (Line& line : lines) {
    const Service& service = line.service;
    city.rows<io::Transit_Routes>().push_back(
        {++route, service.agency, service.route_type, service.seats, service.places, service.places});
    for (const Point at : line.stops)
      if (stops.insert(stop(service.agency, city.grid.node(at.x, at.y))).second) add_stop(city, service.agency, at);
    add_pattern(city, route, 0, line);
    std::ranges::reverse(line.stops);
    add_pattern(city, route, 1, line);
  }
}

void add_fares(City& city) {
  auto& fares = city.rows<io::Transit_Fare_Attributes>();
  fares = {{1, bus_agency, 2.5, "USD", 0, 0, 0},
           {2, bus_agency, 3, "USD", 0, 1, 5400},
           {3, bus_agency, 3, "USD", 0, 2, 5400}};

  // The table wants a route in every rule, although a zone fare holds for all of the agency's.
  const auto& routes = city.rows<io::Transit_Routes>();
  const auto route = std::ranges::find(routes, int{rail_agency}, &io::Transit_Routes::agency_id);
  if (route == routes.end()) return;
  const auto shared = []<class Record>(const Record& row) { return std::make_shared<Record>(row); };
  const auto within = shared(fares.emplace_back(io::Transit_Fare_Attributes{4, rail_agency, 2, "USD"}));
  const auto across = shared(fares.emplace_back(io::Transit_Fare_Attributes{5, rail_agency, 3.5, "USD"}));
  for (const io::Transit_Zones& from : city.rows<io::Transit_Zones>()) {
    for (const io::Transit_Zones& to : city.rows<io::Transit_Zones>()) {
      city.rows<io::Transit_Fare_Rules>().push_back(
          {&from == &to ? within : across, shared(*route), shared(from), shared(to), shared(from)});
    }
  }
}

}  // namespace

void add_transit(City& city, const Transit_Plan& plan) {
  city.scenario["multimodal_routing"] = "true";
  add_walkways_and_bikeways(city);
  if (plan.dock_spacing > 0) add_docks(city, plan.dock_spacing);

  city.rows<io::Transit_Agencies>() = {{bus_agency}, {rail_agency}};
  city.rows<io::Transit_Zones>() = {{1, rail_agency}, {2, rail_agency}};
  std::vector<Line> lines;
  lay_out(city.grid, plan.bus, lines);
  lay_out(city.grid, plan.rail, lines);
  lines.insert(lines.end(), plan.lines.begin(), plan.lines.end());
  add_lines(city, std::move(lines));
  add_fares(city);
}

}  // namespace city
