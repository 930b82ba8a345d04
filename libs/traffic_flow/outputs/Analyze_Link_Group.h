#pragma once

#include <filesystem>
#include <fstream>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_flow/measures/Link_Measures.h"

namespace Analyze_Link_Group_Components::Implementations {

// Links that an analyst has named, such as a corridor, with a CSV file of their measures.
template <>
class Analyze_Link_Group_Implementation<MasterType_IntegratedModel> final
    : public Component<Analyze_Link_Group, Data_Object> {
 public:
  // Begins the file of the group with this number in the output directory. One that can't be opened gives a warning.
  Analyze_Link_Group_Implementation(int index, std::vector<const Link*> links);

  // A row for each link, of the assignment interval that began at the second `time` of the clock. A fatal error if the
  // file can't take them.
  void _output_moe(int time, const Link_Records& records);

  // A fatal error if the file is incomplete.
  void close();

 private:
  std::vector<const Link*> _links;
  const std::filesystem::path _path;
  std::ofstream _output_file;
};

}  // namespace Analyze_Link_Group_Components::Implementations

namespace velmora {

// The groups of the scenario's open definition file, which the network owns. An id stands for both directions of a
// link; an unknown one is passed over. A group without its line of two times is fatal.
std::vector<Analyze_Link_Group*> _read_analyze_link_groups(Network& network);

}  // namespace velmora
