#include "scenario_manager/reading/Agent_Blocks.h"

#include <algorithm>
#include <cstdint>

#include "core/Component_Managers.h"
#include "core/Model.h"
#include "core/World.h"

namespace velmora {
namespace {

std::uint32_t objects_per_block(std::uint64_t expected_objects) {
  const World& world = World::Instance();
  const auto most = static_cast<std::uint32_t>(world.max_execution_objects_per_block());
  if (world.num_threads() <= 1) return most;
  const std::uint64_t blocks = (world.execution_blocks_per_thread() + std::uint64_t{1}) * world.num_threads();
  return expected_objects < blocks ? 1 : std::min<std::uint64_t>(expected_objects / blocks, most);
}

template <class... Agents>
void expect(std::uint64_t objects) {
  for (auto* manager : {execution_manager<Agents>()...})
    if (manager) manager->objects_per_block = objects_per_block(objects);
}

}  // namespace

void set_objects_per_block_of_agents(int people_hint) {
  if (World::Instance().is_running()) return;
  if (people_hint > 0) {
    const std::uint64_t people = people_hint;
    expect<QUELTA_Activity_Plan>(people * 3 / 2);
    expect<QUELTA_At_Home_Activity_Plan>(people * 2);
    expect<QUELTA_Routine_Activity_Plan, Routing_Request, Person, Person_Mover>(people);
  }
  expect<TNC_Strategy_Worker, Skim_Table_Updater, Skim_Routing, Multimodal_Skim_Routing, Truck_Tour_Generation, ALNS>(
      1);
}

}  // namespace velmora
