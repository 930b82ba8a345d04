// What makes the city multimodal: walkways, bikeways, docks, and bus and rail lines with their fares.
#pragma once

#include <vector>

#include "city/City.h"

namespace city {

// The bus agency charges $2.50, $0.50 for the first transfer and nothing for the second, within 90 minutes of the first
// boarding. The rail agency has two zones, the western (1) and the eastern half (2): $2 within one, $3.50 across.
enum Agency { bus_agency = 1, rail_agency = 2 };

// How the vehicles of a line run. Those of both directions leave their first stop at 5:00 and then every `headway`.
struct Service {
  Agency agency = bus_agency;  // whose stops it calls at and whose fares it charges
  int route_type = 3;          // GTFS
  int headway = 900;           // s
  double speed = 10;           // m/s
  int dwell = 10;              // s at each stop between the first and the last
  int seats = 40;
  int places = 80;
  int first_departure = 5 * 3600;
  int end = 24 * 3600;  // no trip starts then or later

  static constexpr Service subway() { return {rail_agency, 1, 450, 20, 20, 200, 600}; }
};

struct Point {
  int x;
  int y;
};

// A route with one pattern along `stops` and one back.
struct Line {
  std::vector<Point> stops;
  Service service = {};
};

// Straight lines across the city: along the rows `first`, `first + spacing`, ..., then along the same columns.
struct Corridors {
  int first = 0;
  int spacing = 0;       // 0 for no lines
  int stop_spacing = 1;  // nodes; counted from `first`, so that crossing lines share a stop
  int sections = 1;      // lines that share a corridor, end to end
  Service service = {};
};

// By default a small city has bus routes 1 along row 2 and 2 along column 2, which stop at every node, and subway
// routes 3 along row 4 and 4 along column 4, which stop at every other. Routes count from 1: buses, rail, `lines`.
struct Transit_Plan {
  Corridors bus = {.first = 2, .spacing = 4};
  Corridors rail = {.first = 4, .spacing = 16, .stop_spacing = 2, .service = Service::subway()};
  std::vector<Line> lines = {};
  int dock_spacing = 2;  // a dock stands wherever x and y are multiples of it; 0 for none

  // On `region_grid`: 500,000 links in all, 2,300 zones, 300 lines, 50,000 trips and 1,700,000 stop times.
  static constexpr Grid region_grid() { return {.size = 190, .zone_size = 4, .location_spacing = 2, .uneven = true}; }
  static Transit_Plan region() {
    return {.bus = {.first = 2, .spacing = 4, .stop_spacing = 2, .sections = 3},
            .rail = {.first = 6, .spacing = 16, .stop_spacing = 4, .service = Service::subway()}};
  }
};

// Metres from a node to its stops and its dock, and from a location to its walkway and bikeway.
inline constexpr double access_length = 10;

// Adds all of it and turns multimodal routing on. Every street gets a walkway and a bikeway of its length. A stop
// hangs on its node by a walkway, a dock by a walkway and a bikeway. Rail stops have parking.
void add_transit(City& city, const Transit_Plan& plan = {});

// Ids of links. Walkways and bikeways point as their street does, access links from the node.
constexpr int walkway(int street) { return 1'000'000 + street; }
constexpr int bikeway(int street) { return 2'000'000 + street; }
constexpr int stop_walkway(Agency agency, int node) { return 2'500'000 + 500'000 * agency + node; }
constexpr int dock_walkway(int node) { return 4'000'000 + node; }
constexpr int dock_bikeway(int node) { return 4'500'000 + node; }
constexpr int transit_link(int pattern, int index) { return 5'000'000 + 1000 * pattern + index; }

// Other ids. Direction 0 leads east or north; `run` counts a pattern's trips from 0.
constexpr int stop(Agency agency, int node) { return 1'000'000 * agency + node; }
constexpr int dock(int node) { return 3'000'000 + node; }
constexpr int pattern(int route, int direction) { return 2 * route + direction; }
constexpr long long trip(int pattern, int run) { return 100'000LL * pattern + run; }

}  // namespace city
