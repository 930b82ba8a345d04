#pragma once

#include <cstdint>
#include <iosfwd>
#include <stdexcept>

#include "core/Model.h"

namespace velmora {

// The row that a reader is at. Its checks are fatal, with a message that names table, id and column.
struct Table_Row {
  // The start of a message about one of its values: `Link 4711, column "node_a": `.
  struct Cell {
    const Table_Row& row;
    const char* column;
  };
  Cell at(const char* column) const { return {*this, column}; }

  // `value` as a float, which has to be a number that a float can hold. NULL is no number.
  float number(const char* column, double value) const;

  // The same, from `least` to `most`.
  float number(const char* column, double value, double least, double most) const;

  // The object of `other_table` that the row names in `column`. `objects` is that table's id map.
  template <class Id_Map>
  auto& find(const Id_Map& objects, const char* column, std::int64_t other_id, const char* other_table) const {
    auto* const found = objects.find(other_id);
    if (!found) fail_unknown(column, other_id, other_table);
    return *found;
  }
  [[noreturn]] void fail_unknown(const char* column, std::int64_t other_id, const char* other_table) const;

  // The link that the row names in `column`, in the direction `dir`.
  Link& link(const Network& network, const char* column, std::int64_t link_id, std::int64_t dir) const;

  // The road node that the row names in `column`.
  Intersection& node(const Network& network, const char* column, int node_id) const;

  // The zone that the row names in "zone", and the location that it names in "location".
  Zone& zone(const Network& network, int zone_id) const;
  Activity_Location& location(const Network& network, int location_id) const;

  // `step()`, for a step with a fatal error of its own: that then also says where the value at fault stands.
  template <class Step>
  auto blaming(const char* column, Step step) const {
    try {
      return step();
    } catch (const std::runtime_error& error) {
      fail_again(column, error);
    }
  }

  // The same for `convert(value)`.
  template <class Value, class Convert>
  auto converted(const char* column, const Value& value, Convert convert) const {
    return blaming(column, [&] { return convert(value); });
  }
  [[noreturn]] void fail_again(const char* column, const std::runtime_error& error) const;

  const char* table;
  std::int64_t id;
};

std::ostream& operator<<(std::ostream& out, Table_Row::Cell cell);

}  // namespace velmora
