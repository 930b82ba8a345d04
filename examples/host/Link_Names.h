#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>

struct sqlite3;

// The library answers with link codes. What kind of link a code stands for is in the supply database.
class Link_Names {
 public:
  // Reads the first "*-Supply.sqlite" of `folder`. Without one, every link passes for a road.
  explicit Link_Names(const std::filesystem::path& folder);

  // "drive", "walk", "cycle", or "ride route 3".
  std::string way_of_travel(std::uint32_t link) const;

  // Whether a traveller goes on along `next` as on the link before it, and in the same vehicle.
  bool goes_on(std::uint32_t link, std::uint32_t next) const;

  // For a transit link: the seconds from stop to stop of the vehicle that arrives nearest to `arrival`.
  std::optional<float> running_time(std::uint32_t link, float arrival) const;

 private:
  std::optional<std::int64_t> ask(const char* sql, std::uint32_t link, double time = 0) const;

  std::shared_ptr<sqlite3> database_;
};
