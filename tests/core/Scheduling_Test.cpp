/*
 * Checks when and in what order callbacks run, and what becomes of events that are moved, replaced
 * or dropped. The typed tests run once for execution objects and once for event objects. Scripts
 * made by note append to a trace while the world turns, and the test compares the trace after run
 * has returned. What a callback returns is its next revision, with __revision_omega for no further
 * call and __revision_free for destroying the object.
 */
#include <algorithm>
#include <latch>
#include <random>
#include <string>
#include <vector>

#include "Agents.h"

namespace engine_test {
namespace {

using testing::ElementsAre;

// What holds for execution objects and for event objects alike.
template <class T>
class Scheduling : public Engine_Test {
 protected:
  // A single worker runs the callbacks one after another, so the scripts can share the trace
  // without a lock. Tests that need more workers initialise again.
  Scheduling() { initialise(1); }

  // Notes its name and the revision, and answers `next`.
  Script note(const char* name, Revision next = __revision_omega) {
    return [=, this] {
      // Cuts off the leading Rev, so that a call in revision (5,2) is noted as before(5,2).
      trace.push_back(name + to_string(now()).substr(3));
      return next;
    };
  }

  std::vector<std::string> trace;
};

using Kinds = testing::Types<Agent, Event_Agent>;
TYPED_TEST_SUITE(Scheduling, Kinds);

TYPED_TEST(Scheduling, RunsRandomEventsInTheOrderOfTheirRevisions) {
  TypeParam::component_manager->objects_per_block = 100;
  std::mt19937 random(1);
  std::vector<Revision> wanted(1000), seen;
  std::vector<Owned<TypeParam>> agents;
  // The script refers to the element of wanted itself, so it compares with the value that the
  // second loop writes. For the same reason wanted must not be sorted until the run is over.
  for (Revision& revision : wanted)
    agents.push_back(schedule<TypeParam>(Revision(random() % 50, 0), [&] {
      EXPECT_EQ(now(), revision);
      seen.push_back(now());
      return __revision_omega;
    }));
  for (std::size_t i = 0; i < agents.size(); ++i) {
    // The new revision may be earlier or later than the first one, and in both cases it replaces
    // it.
    wanted[i] = Revision(random() % 50, random() % 3);
    agents[i]->privReschedule(wanted[i]);
  }
  this->run();
  std::ranges::sort(wanted);
  EXPECT_EQ(seen, wanted);
  EXPECT_EQ(agents.front()->next_revision(), __revision_omega);
}

TYPED_TEST(Scheduling, ARequestForNowRunsBeforeTheWorldMovesOn) {
  const auto before = Make_Owned<TypeParam>(this->note("before"));
  const auto other_type = Make_Owned<Other_Agent>(this->note("other"));
  Owned<TypeParam> new_one;
  int repeats = 0;
  const auto caller = schedule<TypeParam>({5, 2}, [&] {
    // Answering with the current revision repeats the call in the same step, here 99 times before
    // the others are started.
    if (++repeats < 100) return now();
    before->start(now());
    other_type->start(now());
    TypeParam::component_manager->objects_per_block = 1;
    new_one = schedule<TypeParam>(now(), this->note("new"));
    return __revision_omega;
  });
  const auto later = schedule<TypeParam>({5, 3}, this->note("later"));
  this->run();
  EXPECT_THAT(this->trace, testing::UnorderedElementsAre("before(5,2)", "other(5,2)", "new(5,2)", "later(5,3)"));
  EXPECT_EQ(this->trace.back(), "later(5,3)");
}

TYPED_TEST(Scheduling, ARequestForAnEarlierRevisionTakesTheWorldBack) {
  const auto planner = Make_Owned<TypeParam>(this->note("planner"));
  // The caller has no further event, so after the step back to (4,1) the world goes straight on to
  // (10,0).
  const auto caller = schedule<TypeParam>({9, 0}, [&] { return planner->start({4, 1}), __revision_omega; });
  const auto next = schedule<TypeParam>({10, 0}, this->note("next"));
  this->run();
  EXPECT_THAT(this->trace, ElementsAre("planner(4,1)", "next(10,0)"));
  EXPECT_TRUE(this->log.contains("WARN The clock goes back from Rev(9,0) to Rev(4,1)"));
}

TYPED_TEST(Scheduling, TheEarlierOfAResponseAndAnEventLoadedMeanwhileHolds) {
  const struct {
    const char* why;
    Revision response;
    const char* next_call;
  } cases[] = {
      {"the event is earlier", {8, 0}, "loaded(7,0)"},
      {"the response is earlier", {6, 0}, "loaded(6,0)"},
      {"no response", __revision_omega, "loaded(7,0)"},
  };
  static Script loaded;
  // A callback given to Load_Event has no captures here, so it reaches the script through a static
  // variable.
  loaded = this->note("loaded");
  for (const auto& race : cases) {
    // Two workers are needed, because target and loader wait for each other inside their
    // callbacks.
    this->initialise(2);
    this->trace.clear();
    std::latch running(1), event_loaded(1);
    const auto target = schedule<TypeParam>({5, 0}, [&] {
      // Would show up in the trace if the old callback were called again instead of the loaded
      // one.
      if (now() != Revision(5, 0)) return this->note("own")();
      running.count_down();
      event_loaded.wait();
      return race.response;
    });
    const auto loader = schedule<Other_Agent>({5, 0}, [&] {
      running.wait();
      // The two latches place this load between the start of the target's callback and its
      // response. The earlier revision wins, but the callback is the loaded one: with a response
      // of (6,0) it runs at (6,0) and not at (7,0).
      target->template Load_Event<TypeParam>([](TypeParam*, Event_Response&) { loaded(); }, 7, 0);
      event_loaded.count_down();
      return __revision_omega;
    });
    this->run();
    EXPECT_THAT(this->trace, ElementsAre(race.next_call)) << race.why;
  }
}

TYPED_TEST(Scheduling, OfTheEventsThatACallbackLoadsForItselfTheLastHolds) {
  const struct {
    const char* why;
    Revision response;
    std::vector<std::string> calls;
  } cases[] = {
      {"also if it is later than the first", __revision_omega, {"second(8,0)"}},
      {"at the response if that is earlier", {7, 0}, {"second(7,0)"}},
      {"but the free response frees", __revision_free, {}},
  };
  static Script second;
  second = this->note("second");
  for (const auto& own : cases) {
    this->initialise(1);
    this->trace.clear();
    TypeParam* const agent = Allocate<TypeParam>();
    agent->script = [&] {
      agent->start({6, 0});
      // Replaces both the callback and the revision set by start, although (8,0) is later than
      // (6,0).
      agent->template Load_Event<TypeParam>([](TypeParam*, Event_Response&) { second(); }, 8, 0);
      return own.response;
    };
    agent->start({5, 0});
    agent->Hand_To_World();
    this->run();
    EXPECT_EQ(this->trace, own.calls) << own.why;
    // Unless it was freed by its response, the object still belongs to the world, which keeps it
    // until it is initialised again or terminated.
    EXPECT_EQ(TypeParam::alive, own.response != __revision_free) << own.why;
  }
}

TYPED_TEST(Scheduling, ABlockThatIsUsedAgainHasForgottenItsEvents) {
  auto victim = schedule<TypeParam>({5, 0}, this->note("freed"));
  const auto killer = schedule<Other_Agent>({1, 0}, [&] { return victim.reset(), __revision_omega; });
  const auto maker = schedule<Other_Agent>({9, 0}, [&] {
    victim = schedule<TypeParam>({12, 0}, this->note("new"));
    return world().Stop_Mid_Simulation(), __revision_omega;
  });
  this->run();
  // The stop in iteration 9 leaves the revision at the next event. It has to be that of the new
  // object and not the (5,0) of the freed one.
  EXPECT_EQ(now(), Revision(12, 0));
}

TYPED_TEST(Scheduling, TheFreeResponseDestroysTheObject) {
  Allocate<TypeParam>(this->note("last", __revision_free))->start({2, 0});
  this->run();
  EXPECT_THAT(this->trace, ElementsAre("last(2,0)"));
  EXPECT_EQ(TypeParam::alive, 0);
}

TYPED_TEST(Scheduling, TheResponseOfAnObjectThatFreedItselfIsIgnored) {
  // A full block joins the queue of the thread that frees a slot, so the successor gets the same one.
  TypeParam::component_manager->objects_per_block = 1;
  static Owned<TypeParam> successor;
  const auto free_itself = [](TypeParam* self, Event_Response& response) {
    const void* const slot = self;
    Free(self);
    successor = Make_Owned<TypeParam>();
    EXPECT_EQ(successor.get(), slot);
    // The response is written after the slot has passed to the successor, so obeying it would
    // destroy the wrong object.
    response.next_revision = __revision_free;
  };
  Allocate<TypeParam>()->template Load_Event<TypeParam>(free_itself, 1, 0);
  this->run();
  EXPECT_EQ(TypeParam::alive, 1);
  // The static pointer outlives the test, and the fixture expects no living object at its end.
  successor.reset();
}

TYPED_TEST(Scheduling, AFreedObjectIsNotRun) {
  Owned<TypeParam> victim;
  const auto first = schedule<TypeParam>({3, 0}, [&] { return victim.reset(), __revision_omega; });
  // Made after first and due in the same revision, so its event is still waiting when first frees
  // it.
  victim = schedule<TypeParam>({3, 0}, this->note("freed in the same step"));
  schedule<TypeParam>({3, 0}, this->note("freed before the run")).reset();
  this->run();
  EXPECT_THAT(this->trace, testing::IsEmpty());
}

TYPED_TEST(Scheduling, RejectsWhatCannotBeRun) {
  const auto agent = Make_Owned<TypeParam>();
  const support::Log_Capture captured;
  EXPECT_FATAL(agent->Load_Event(&TypeParam::act, -1, 0), "sstart < 0");
  EXPECT_EQ(captured.count("Stack trace"), 2u);
  EXPECT_FATAL(agent->Load_Event(&TypeParam::act, 0, -1), "bad subiteration -1");
  // Neither of the rejected loads has left a callback behind, so there is nothing to reschedule.
  EXPECT_FATAL(agent->privReschedule({1, 0}), "without a callback");
  EXPECT_EQ(agent->next_revision(), __revision_omega);
  EXPECT_FATAL(TypeParam().start({1, 0}), "made with Allocate");
}

using Execution_Order = Scheduling<Agent>;

TEST_F(Execution_Order, IsThatOfTheSlotsAndThenTheEventTypes) {
  const auto event = schedule<Event_Agent>({1, 0}, note("event"));
  const auto a = Make_Owned<Agent>(note("a"));
  Owned<Agent> c;
  const auto b = schedule({1, 0}, [&] {
    // The slot of c comes after that of b and is still reached in this pass. The slot of a has
    // been passed already, so a waits for the next pass, after the event types have had their
    // turn.
    c->start(now());
    a->start(now());
    return note("b")();
  });
  c = Make_Owned<Agent>(note("c"));
  run();
  EXPECT_THAT(trace, ElementsAre("b(1,0)", "c(1,0)", "event(1,0)", "a(1,0)"));
}

TEST_F(Execution_Order, AnEventObjectIsDroppedAtTheLimit) {
  // The fixture's default limit is 1000 iterations, so neither response is ever run. The event
  // object loses its event, while the execution object keeps the revision it asked for.
  const auto event = schedule<Event_Agent>({1, 0}, note("event", {1000, 0}));
  const auto agent = schedule({1, 0}, note("agent", Revision::raw(1000, 0xFFFFFFFF)));
  run();
  EXPECT_EQ(event->next_revision(), __revision_omega);
  EXPECT_EQ(agent->next_revision(), Revision::raw(1000, 0xFFFFFFFF));
}

}  // namespace
}  // namespace engine_test
