#pragma once

namespace velmora {

// Sizes the execution blocks of the agent types so that every worker gets its share of blocks: those of persons for
// `people_hint` persons, if that is above 0, and those of a few long-running agents for one object each.
// Changes nothing while the world is running.
void set_objects_per_block_of_agents(int people_hint);

}  // namespace velmora
