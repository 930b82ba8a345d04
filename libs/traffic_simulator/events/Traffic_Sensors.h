// Loop detectors, which only a host places, and the graph of the links that they observe.
#pragma once

#include <map>
#include <vector>

#include "core/Model.h"

namespace Sensor_Components::Implementations {

struct Traffic_Sensor_Implementation {
  const Link* link = nullptr;
  bool enabled = true;

  // Oldest first.
  std::vector<float> occupancies = {};
  std::vector<float> counts = {};
};

}  // namespace Sensor_Components::Implementations

using Traffic_Sensor = Sensor_Components::Implementations::Traffic_Sensor_Implementation;

namespace Traffic_Management_Center_Components::Types {

struct Digraph {
  void add_edge(int from, int to);

  std::map<int, std::vector<int>> adjacency;  // every node has a list
};

// The parts of a graph that hang together if directions are ignored, numbered in the order of their least nodes.
struct WeakCC {
  WeakCC() = default;
  explicit WeakCC(const Digraph& graph);

  std::map<int, int> component_of_node;
  int count = 0;

 private:
  void dfs(const Digraph& both_ways, int start);
};

}  // namespace Traffic_Management_Center_Components::Types
