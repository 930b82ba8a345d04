#pragma once

#include "city/Transit.h"
#include "core/World.h"
#include "loaded_city/Roads.h"
#include "routing/Graph_Pool.h"

namespace city {

inline constexpr Grid grid;

// Link codes: along a link as it points, and against it.
constexpr int along(int link) { return 2 * link; }
constexpr int against(int link) { return 2 * link + 1; }

// The small city with transit, which asks for every tree.
inline City city_with_trees(const Transit_Plan& plan = {}) {
  City city;
  add_transit(city, plan);
  city.scenario["build_link_to_link_trees"] = "true";
  for (const char* key :
       {"multimodal_dijkstra_walk_to_transit", "multimodal_dijkstra_walk_truncated", "multimodal_dijkstra_drive"})
    city.routing_model[key] = "true";
  return city;
}

// A city in a world with workers, whose run ends when the trees have grown.
class Tree_City : public Roads {
 public:
  explicit Tree_City(const City& city, int workers = 4) : Roads(city, settings(workers)) {}

  void turn() const { velmora::World::Instance().Start_Turning(folder.path()); }

  velmora::Tree_Results& results() const { return routable()._graph_pool().tree_results; }

 private:
  static quendar::Start_Settings settings(int workers) {
    quendar::Start_Settings settings;
    settings.world.num_threads = workers;
    settings.world.num_iterations = 2;
    settings.world.execution_objects_per_block = 2;  // so that the trees of one kind spread over the workers
    return settings;
  }
};

}  // namespace city
