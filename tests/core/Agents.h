// Components whose behaviour a test gives them, and a fixture that leaves the world terminated.
#pragma once

#include <gmock/gmock.h>

#include <atomic>
#include <functional>
#include <utility>

#include "core/Allocation.h"
#include "core/World.h"
#include "support/Log_Capture.h"

namespace engine_test {

using namespace velmora;

inline World& world() { return World::Instance(); }
inline Revision now() { return world().revision(); }
inline Revision in_iterations(int count) { return Revision::raw(world().iteration() + count, 0); }

// What an agent does when it is due; the result is its response.
using Script = std::function<Revision()>;

// Each combination of the two arguments is a type with a manager of its own.
template <class Base, int number = 0>
struct Scripted final : Component<Scripted<Base, number>, Base> {
  explicit Scripted(Script script = {}) : script(std::move(script)) { ++alive; }
  ~Scripted() override { --alive; }

  static void act(Scripted* agent, Event_Response& response) { response.next_revision = agent->script(); }
  void start(Revision first) { this->Load_Event(&act, first); }

  static inline std::atomic<int> alive = 0;
  Script script;
};

using Agent = Scripted<Execution_Object>;
using Other_Agent = Scripted<Execution_Object, 1>;
using Event_Agent = Scripted<Event_Object>;

template <class T = Agent>
Owned<T> schedule(Revision first, Script script) {
  Owned<T> agent = Make_Owned<T>(std::move(script));
  agent->start(first);
  return agent;
}

// Registers test types once, after the model's.
template <class... Types>
void register_once() {
  [[maybe_unused]] static const bool done = Register_Components<typename Types::Manager...>();
}

inline Simulation_Configuration settings(int workers, int iterations) {
  return {workers, 0, iterations, 20, 10, 1000, 10, 5, 0};
}

class Engine_Test : public testing::Test {
 protected:
  Engine_Test() { register_once<Agent, Other_Agent, Event_Agent>(); }

  ~Engine_Test() override {
    world().Terminate_Simulation();
    expect_nothing_left<Agent>();
    expect_nothing_left<Other_Agent>();
    expect_nothing_left<Event_Agent>();
  }

  template <class T>
  static void expect_nothing_left() {
    EXPECT_EQ(T::alive, 0) << type_name<T>();
    EXPECT_EQ(T::component_manager->block_count(), 0u) << type_name<T>();
  }

  static void initialise(int workers, int iterations = 1000) {
    world().Initialize_Simulation(settings(workers, iterations));
  }
  static void run() { world().Start_Turning({}); }

  support::Log_Capture log;
};

}  // namespace engine_test

namespace velmora {
inline void PrintTo(const Revision& revision, std::ostream* stream) { *stream << to_string(revision); }
}  // namespace velmora
