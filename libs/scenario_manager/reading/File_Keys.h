#pragma once

#include <filesystem>
#include <string>

namespace velmora {

// The directories and databases of a run. An input name holds the absolute path of the file that was found.
struct File_Keys {
  std::filesystem::path model_directory;
  std::filesystem::path input_directory;
  std::string database_name;
  std::filesystem::path output_directory;
  std::filesystem::path input_demand_database_name;
  std::filesystem::path input_supply_database_name;
  std::filesystem::path input_freight_database_name;
  std::filesystem::path input_result_database_name;
  std::filesystem::path output_demand_database_name;
  std::filesystem::path output_freight_database_name;
  std::filesystem::path output_result_database_name;
  std::filesystem::path output_popsyn_database_name;  // for a host to set: no key does
  std::filesystem::path output_result_h5_name;
};

}  // namespace velmora
