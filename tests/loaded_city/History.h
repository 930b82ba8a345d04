#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "city/City.h"
#include "core/Model.h"

namespace city {

// Two hours of an earlier run over a network, to be changed before they are written. At first no time was measured.
struct History {
  // One group of the result file.
  struct Measure {
    explicit Measure(std::vector<int> record_ids);

    std::vector<int> ids;
    std::vector<std::vector<float>> rows;
    std::size_t claimed_rows = 2;
    std::map<std::string, int> attributes;
  };

  explicit History(const Network& network);

  // Writes the result files into `folder`, and makes `city` route by them.
  void add_to(City& city, const std::filesystem::path& folder) const;

  Measure links;
  Measure turns;
};

}  // namespace city
