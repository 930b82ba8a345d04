// Look-ups in the tables that pair the values of an enumeration with their names.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace velmora {

template <class Key>
struct Named {
  Key key;
  std::string_view name;
};

template <class Key, std::size_t size>
constexpr std::optional<Key> key_named(const Named<Key> (&table)[size], std::string_view name) {
  for (const Named<Key>& row : table)
    if (row.name == name) return row.key;
  return std::nullopt;
}

// The first name of the key.
template <class Key, std::size_t size>
constexpr std::optional<std::string_view> name_of(const Named<Key> (&table)[size], Key key) {
  for (const Named<Key>& row : table)
    if (row.key == key) return row.name;
  return std::nullopt;
}

// What ends the refusal of a name that the table lacks: " (allowed: a, b)".
template <class Row, std::size_t size>
std::string allowed_names(const Row (&table)[size]) {
  std::string names;
  for (const Row& row : table) names.append(names.empty() ? " (allowed: " : ", ").append(row.name);
  return names + ')';
}

}  // namespace velmora
