/*
 * Builds a made-up city as table rows and writes them out as databases and JSON. The constructor
 * walks the grid node by node; each node brings its streets and turns and, where its position asks
 * for it, a signal, a location or a zone with its garage. The helpers share link codes: twice the
 * link id, plus 1 for the way from node b to node a, so flipping the lowest bit reverses the
 * direction. Callers may change the rows until write turns them into files.
 */
#include "city/City.h"

#include <array>
#include <fstream>
#include <memory>
#include <stdexcept>
#include <utility>

#include "io/Tables.h"

namespace city {
namespace {

// The order ties together the entries of steps, the array in leaving and the arithmetic on
// headings, where adding 1 turns left, 2 turns back and 3 turns right, modulo 4.
enum Heading { east, north, west, south };  // counter-clockwise
constexpr std::array<std::array<int, 2>, 4> steps{{{1, 0}, {0, 1}, {-1, 0}, {0, -1}}};

bool is_arterial(int row_or_column) { return row_or_column % 4 == 2; }

// The code of the link that leaves a node with `heading`; 0 where the city ends.
int leaving(const Grid& grid, int x, int y, int heading) {
  // Street ids start at 1 and link codes therefore at 2, so 0 is free to mean no link.
  if (!grid.contains(x + steps[heading][0], y + steps[heading][1])) return 0;
  return std::array{grid.eastward(x, y), grid.northward(x, y), grid.westward(x, y), grid.southward(x, y)}[heading];
}

// Calls `visit(heading, from, to, type)` for each turn at a node, with the heading on arrival and two link codes.
template <class Visit>
void for_each_turn(const Grid& grid, int x, int y, Visit visit) {
  for (int heading = east; heading <= south; ++heading) {
    // Whoever arrives heading east came from the west, so the link arrived on is the reverse of
    // the one that leaves westward. At node (1, 1) of a grid of 6 the way back is 27, and 27 ^ 1 =
    // 26 is the eastward link from node (0, 1).
    const int way_back = leaving(grid, x, y, (heading + 2) % 4);
    if (!way_back) continue;
    for (const auto& [quarters, type] : {std::pair{0, "THRU"}, {1, "LEFT"}, {3, "RIGHT"}}) {
      if (const int to = leaving(grid, x, y, (heading + quarters) % 4)) visit(heading, way_back ^ 1, to, type);
    }
  }
}

void add_street(City& city, int id, int node_a, int node_b, int bearing, bool arterial) {
  // The product wraps at 32 bits and its top 16 bits become a fraction below 1, so the length
  // depends on the id alone and is the same in each run. Street 1 gives 40503 / 65536 / 5 = 0.124,
  // or about 224.7 m.
  const double winding = city.grid.uneven ? (static_cast<unsigned>(id) * 2654435761U >> 16) / 65536.0 / 5 : 0;
  io::Link street{.link = id, .node_a = node_a, .node_b = node_b, .length = Grid::block * (1 + winding)};
  street.type = arterial ? "MAJOR" : "LOCAL";
  street.use = "ANY";
  street.area_type = 1;
  street.bearing_a = bearing + 180;  // each as a vehicle arrives at that end
  street.bearing_b = bearing;
  street.lanes_ab = street.lanes_ba = arterial ? 2 : 1;
  street.fspd_ab = street.fspd_ba = arterial ? 20 : 10;
  street.cap_ab = street.cap_ba = arterial ? 3200 : 1400;
  city.rows<io::Link>().push_back(street);
}

void add_node(City& city, int x, int y) {
  const Grid& grid = city.grid;
  const int node = grid.node(x, y);
  // Nodes are added row by row, so node n stands at index n - 1, which move_garages_to_dead_ends
  // relies on.
  city.rows<io::Node>().push_back({.node = node, .x = x * Grid::block, .y = y * Grid::block, .zone = grid.zone(x, y)});
  if (grid.contains(x + 1, y)) add_street(city, grid.east_street(x, y), node, grid.node(x + 1, y), 90, is_arterial(y));
  if (grid.contains(x, y + 1)) add_street(city, grid.north_street(x, y), node, grid.node(x, y + 1), 0, is_arterial(x));
  for_each_turn(grid, x, y, [&](int, unsigned from, unsigned to, const char* type) {
    city.rows<io::Connect>().push_back(
        {.link = from / 2, .dir = from % 2, .to_link = to / 2, .to_dir = static_cast<int>(to % 2), .type = type});
  });
}

// Two phases all day: east and west, then north and south. The eastward approach has a pocket for left turns.
void add_signal(City& city, int x, int y) {
  const int node = city.grid.node(x, y);
  const auto signal = std::make_shared<io::Signal>(
      io::Signal{.nested_records = {{0, 86400, 1, 1}}, .signal = node, .times = 1, .nodes = node, .type = "TIMED"});
  // Each phase takes 25 + 3 + 2 = 30 s, so the two fill the cycle of 60.
  io::Timing timing{.signal = signal, .timing = 1, .cycle = 60, .phases = 2};
  for (const int phase : {1, 2}) {
    timing.nested_records.push_back({.phase = phase, .minimum = 25, .maximum = 25, .yellow = 3, .red = 2});
    io::Phasing phasing{.signal = signal, .phasing = 1, .phase = phase};
    for_each_turn(city.grid, x, y, [&](int heading, int from, int to, const std::string& type) {
      // East and west are even and go with phase 1, north and south are odd and go with phase 2.
      // Opposite approaches thus run together, and left turns, which cross the oncoming stream,
      // are only permitted.
      if (heading % 2 + 1 != phase) return;
      phasing.nested_records.push_back({type, from / 2, from % 2, to / 2, type == "LEFT" ? "PERMITTED" : "PROTECTED"});
      ++phasing.movements;
    });
    city.rows<io::Phasing>().push_back(phasing);
  }
  // The table gets a copy, so a later change to this row doesn't reach the signal that the timing
  // and phasing rows point to.
  city.rows<io::Signal>().push_back(*signal);
  city.rows<io::Timing>().push_back(timing);
  const unsigned approach = city.grid.east_street(x - 1, y);
  city.rows<io::Pocket>().push_back({.link = approach, .type = "LEFT_TURN", .lanes = 1, .length = 30});
}

void add_all_way_stop(City& city, int x, int y) {
  for (int heading = east; heading <= south; ++heading) {
    if (const int away = leaving(city.grid, x, y, heading)) {
      // The sign belongs to the arriving link, the reverse of the leaving one: same id, other
      // direction.
      city.rows<io::Sign>().push_back({.link = away / 2, .dir = (away ^ 1) % 2, .sign = "ALL_STOP"});
    }
  }
}

void add_location(City& city, int x, int y) {
  const int id = city.grid.location(x, y);
  const int street = city.grid.street_of_location(x, y);
  city.rows<io::Location>().push_back({.location = id,
                                       .link = static_cast<unsigned>(street),
                                       .zone = city.grid.zone(x, y),
                                       .area_type = 1,
                                       .x = x * Grid::block,
                                       .y = y * Grid::block,
                                       .land_use = "ALL"});
  city.rows<io::Location_Links>().push_back({.distance = 10, .location = id, .link = street});
}

// The zone whose south-west corner is the node, with its garage.
void add_zone(City& city, int x, int y) {
  const Grid& grid = city.grid;
  const int id = grid.zone(x, y);
  const double side = grid.zone_size * Grid::block;
  city.rows<io::Zone>().push_back({.zone = id,
                                   .x = x * Grid::block + side / 2,
                                   .y = y * Grid::block + side / 2,
                                   .area_type = 1,
                                   .area = static_cast<float>(side * side),
                                   .electric_grid_transmission = 1,
                                   .electricity_provider = 1});
  const unsigned street = grid.street_of_location(x, y);
  city.rows<io::Parking>().push_back(
      {.zone = id, .space = 100, .parking = id, .link = street, .type = "garage", .close_time = 172800});
  city.rows<io::Parking_Rule>().push_back(
      {.parking_rule = id, .parking = id, .rule_type = 3, .rule_priority = 1, .max_duration = 86400});
  city.rows<io::Parking_Pricing>().push_back({.parking = id, .parking_rule = id, .entry_end = 172800, .price = 2});
  city.rows<io::Location_Parking>().push_back({.distance = 20, .location = grid.location(x, y), .parking = id});
}

void add_electricity(City& city) {
  city.rows<io::Electricity_Grid_Transmission>().push_back({1, "grid"});
  city.rows<io::Electricity_Provider>().push_back({1, "utility", 0.02F});
  city.rows<io::Electricity_Provider_Pricing>().push_back({1, 1, "flat", 0, 172800, 0.1F});
}

// Tables are found by record type, so a type may occur just once in a tuple, and the fold writes
// them in the tuple's order. Rows are copied, so inserting can't alter the city.
template <class... Records>
void insert_all(odb::database& database, const std::tuple<std::vector<Records>...>& tables) {
  const auto insert = [&](const auto& table) {
    for (auto row : table) io::insert_row(database, row);
  };
  (insert(std::get<std::vector<Records>>(tables)), ...);
}

template <class... Records>
void write_if_used(const std::filesystem::path& file, const char* unit,
                   const std::tuple<std::vector<Records>...>& tables) {
  if ((std::get<std::vector<Records>>(tables).empty() && ...)) return;
  const io::Database database = io::create_sqlite_database(file, unit);
  io::run_in_transaction(*database, [&] { insert_all(*database, tables); });
}

// Values go out as they stand, so a text value must carry its own quotes. Only the first key goes
// without a comma before it.
void write_json(const std::filesystem::path& file, const std::map<std::string, std::string>& keys) {
  std::ofstream text(file);
  const char* separator = "\n";
  text << '{';
  for (const auto& [key, value] : keys) text << std::exchange(separator, ",\n") << "  \"" << key << "\": " << value;
  text << "\n}\n";
  if (!text.flush()) throw std::runtime_error("Can't write " + file.string());
}

}  // namespace

City::City(Grid plan)
    : grid(plan),
      scenario{{"database_name", R"("city")"},
               {"multimodal_routing_model_file", R"("routing.json")"},
               {"skim_interval_length_minutes", "1440"},
               {"seed", "1"}} {
  for (int y = 0; y < grid.size; ++y) {
    for (int x = 0; x < grid.size; ++x) {
      add_node(*this, x, y);
      if (is_arterial(x) && is_arterial(y)) add_signal(*this, x, y);
      if (x % grid.location_spacing == 0 && y % grid.location_spacing == 0) add_location(*this, x, y);
      if (x % grid.zone_size == 0 && y % grid.zone_size == 0) add_zone(*this, x, y);
    }
  }
  add_all_way_stop(*this, 1, 1);
  add_electricity(*this);
  rows<io::Land_Use>().push_back({"ALL", true, true, false, true, ""});
}

// Searches by id, since ids have gaps: a node in the last column has no street to the east, and
// its odd id goes unused. The reference holds until a link is added.
io::Link& City::street(int id) {
  const auto row = std::ranges::find(rows<io::Link>(), id, &io::Link::link);
  if (row == rows<io::Link>().end()) throw std::out_of_range("The city has no street " + std::to_string(id));
  return *row;
}

std::filesystem::path City::write(const std::filesystem::path& folder) const {
  std::filesystem::create_directories(folder);
  // The device tables share this file with the supply tables and are written first, so an earlier
  // city's file has to go before either.
  std::filesystem::remove(supply_file(folder));
  write_if_used(supply_file(folder), "Supply_ITS", device_tables_);
  write_if_used(folder / "city-Network_Event.sqlite", "Network_Event", event_tables_);
  const io::Database supply = io::create_sqlite_database(supply_file(folder), "Supply");
  odb::transaction transaction(supply->begin());
  insert_all(*supply, tables_);
  supply->execute("CREATE TABLE About_Model (infoname TEXT NOT NULL PRIMARY KEY, infovalue TEXT NOT NULL DEFAULT '')");
  // Copies the locations present at this moment, so it must follow insert_all.
  supply->execute("CREATE TABLE location_attributes AS SELECT location, 0.0 AS enrolments FROM Location");
  // Within the same transaction, so that if a statement throws, the rows above are rolled back
  // too.
  for (const std::string& statement : sql) supply->execute(statement);
  transaction.commit();

  const io::Database travel = io::create_sqlite_database(folder / "city-Demand.sqlite", "Demand");
  io::run_in_transaction(*travel, [&] {
    for (const auto& store : demand) store(*travel);
  });
  for (const auto& [name, text] : files) std::ofstream(folder / name, std::ios::binary) << text;
  write_json(folder / "routing.json", routing_model);
  write_json(folder / "scenario.json", scenario);
  return folder / "scenario.json";
}

void move_garages_to_dead_ends(City& city) {
  for (io::Parking& garage : city.rows<io::Parking>()) {
    // The street north of a node has the id after its street to the east: in a grid of 6 the first
    // garage moves from street 1 to street 2, which joins nodes 1 and 7. A zone that begins in the
    // top row has no such street, and street() throws.
    const auto id = ++garage.link;
    io::Link& street = city.street(static_cast<int>(id));
    auto& nodes = city.rows<io::Node>();
    // A copy, since push_back may move the nodes. The new end lies at the same spot under the next
    // free id, 37 for the first garage in a grid of 6.
    io::Node end = nodes[street.node_b - 1];
    end.node = street.node_b = static_cast<int>(nodes.size()) + 1;
    nodes.push_back(end);
    // Cuts the street off at its old end: direction 0 arrives at node b, so no turn leaves it
    // there, and direction 1 starts there, so none enters it. The turns at node a stay.
    std::erase_if(city.rows<io::Connect>(), [=](const io::Connect& turn) {
      return (turn.link == id && turn.dir == 0) || (turn.to_link == id && turn.to_dir == 1);
    });
  }
}

}  // namespace city
