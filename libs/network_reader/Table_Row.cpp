#include "network_reader/Table_Row.h"

#include <cmath>
#include <limits>
#include <ostream>
#include <sstream>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "traffic_simulator/Network.h"

namespace velmora {

float Table_Row::number(const char* column, double value) const {
  if (!(std::abs(value) <= std::numeric_limits<float>::max()))
    THROW_FATAL_ERROR(at(column) << "a finite number is needed, not " << value << '.');
  return static_cast<float>(value);
}

float Table_Row::number(const char* column, double value, double least, double most) const {
  if (!(value >= least && value <= most))
    THROW_FATAL_ERROR(at(column) << "a number from " << least << " to " << most << " is needed, not " << value << '.');
  return static_cast<float>(value);
}

void Table_Row::fail_unknown(const char* column, std::int64_t other_id, const char* other_table) const {
  THROW_FATAL_ERROR(at(column) << "the " << other_table << " table doesn't have " << other_id << '.');
}

Link& Table_Row::link(const Network& network, const char* column, std::int64_t link_id, std::int64_t dir) const {
  if (std::in_range<int>(link_id) && std::in_range<int>(dir))
    if (Link* found = network.get_link_ptr({static_cast<int>(link_id), static_cast<int>(dir)}, true)) return *found;
  THROW_FATAL_ERROR(at(column) << "Link and direction does not exist!: " << link_id << ',' << dir
                               << " (directions without lanes, and ways that aren't for cars, are passed over)");
}

Intersection& Table_Row::node(const Network& network, const char* column, int node_id) const {
  if (Intersection* found = network.get_intersection_by_uuid(node_id, true)) return *found;
  THROW_FATAL_ERROR(at(column) << "Intersection does not exist!: " << static_cast<unsigned>(node_id));
}

Zone& Table_Row::zone(const Network& network, int zone_id) const {
  if (Zone* found = network._zones_container.find(zone_id)) return *found;
  THROW_FATAL_ERROR(at("zone") << "Zone " << zone_id << " does not exist");
}

Activity_Location& Table_Row::location(const Network& network, int location_id) const {
  if (Activity_Location* found = network.get_location_by_uuid(location_id, true)) return *found;
  THROW_FATAL_ERROR(at("location") << "Location " << location_id << " does not exist");
}

void Table_Row::fail_again(const char* column, const std::runtime_error& error) const {
  Log::errorStream() << at(column) << "the error above is about this value.";
  std::ostringstream text;
  text << error.what() << " (" << table << ' ' << id << ", column \"" << column << "\")";
  throw Fatal_Error(text.str());
}

std::ostream& operator<<(std::ostream& out, Table_Row::Cell cell) {
  return out << cell.row.table << ' ' << cell.row.id << ", column \"" << cell.column << "\": ";
}

}  // namespace velmora
