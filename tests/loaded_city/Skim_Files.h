#pragma once

#include <map>
#include <string>
#include <vector>

#include "city/City.h"
#include "support/Temporary_Folder.h"

// Skims for the four zones of the shared city, to be changed before they are written. Between all zones it is a mile,
// ten minutes and $3 by car, and there is no transit.
class Skim_Files {
 public:
  explicit Skim_Files(std::vector<float> period_ends = {1440});

  // The value of a matrix from the first zone to the zone with this index.
  float& at(const std::string& matrix, int destination = 1) { return matrices.at(matrix).at(destination); }

  // Opens a connection by `mode` to the second zone: 30 minutes in the vehicle, 10 on foot, 5 waiting, for $2.
  void connect(const std::string& mode_and_period);

  // Writes both files and returns a city that reads them.
  city::City city() const;
  // Writes them beside the other files of `city`, and makes it read them.
  void add_to(city::City& city, const std::filesystem::path& folder) const;

  std::vector<float> ends;
  int interval_count;
  std::vector<int> zones = {1, 2, 3, 4};
  std::string zones_name = "taz";
  int columns = 4;
  std::map<std::string, std::vector<float>> matrices;  // the one row that all origins share

 private:
  void write(const std::filesystem::path& name, bool highway) const;

  support::Temporary_Folder folder_;
};
