#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "core/Spin_Lock.h"
#include "traffic_flow/Link_Set.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/Parking_Queue.h"
#include "traffic_flow/link/Link_Conditions.h"

namespace Network_Components::Implementations {

// Neighbouring intersections with the roads that lead into them. A district is one agent, which in each step of a
// simulation interval visits the nodes and links that have work. Within a step it changes only its own links and the
// entering queues of the links that leave its nodes; all that it reads of other districts stands still. So the outcome
// depends neither on how the network is divided nor on which workers run the districts. The engine doesn't call a
// district that has nothing to do.
template <>
class Traffic_District_Implementation<MasterType_IntegratedModel> final
    : public Component<Traffic_District, Execution_Object> {
 public:
  // Takes its links, those of one node next to each other, and schedules the first interval. All districts share the
  // queue of cars that look for parking.
  void start(std::span<Link_Traffic> links, Parking_Queue& parking_queue);

  // These four tell the district that one of its links has work; for any thread. In their order: a vehicle wants to
  // start there; a weather or accident event has begun or ended; a vehicle has entered or left; its costs may have
  // changed.
  void hand_in(Link_Traffic& link, Vehicle& vehicle);
  template <class Event>
  void notify(Link_Traffic& link, const Event& event) {
    const ScopedLock guard(lock_);
    link.conditions().note(event);
    mark(notified_, link);
  }
  void touch(const Link_Traffic& link) { mark(touched_, link); }
  void publish_again(const Link_Traffic& link) { mark(used_.front(), link); }

  // Has the node at the end of a link visit it in the interval with this index, if not before. For the steps of this
  // district.
  void expect(const Link_Traffic& link, int interval);

  // Keeps a car that looks for parking, until all who do so in this interval have had their turn. For any thread.
  void let_look(Link_Traffic& link, Link_Traffic::Car car);
  // Adds those of a link to these vehicles, when the run has ended before their turn.
  void take_searching_cars(const Link_Traffic& link, std::vector<Vehicle*>& vehicles);

  // Puts the vehicles that were handed in into the origin queues of their links.
  void admit_departures();

 private:
  using Interval = Traffic_Interval;
  using Step = std::uint32_t;

  struct Departure {
    Revision revision;
    std::int32_t vehicle_id;
    Vehicle* vehicle;
    Link_Traffic* link;
  };

  struct Searching_Car {
    Link_Traffic::Car car;
    Link_Traffic* link;
  };

  static void Newells_Conditional(Traffic_District* district, Event_Response& response);

  std::size_t position(const Link_Traffic& link) const { return static_cast<std::size_t>(&link - links_.data()); }
  void mark(Link_Set& set, const Link_Traffic& link) {
    set.insert(position(link));
    if (asleep_) wake();
  }
  // Between two intervals it falls asleep if it has nothing to do. It wakes for the first step that may have work.
  bool falls_asleep();
  void wake();

  Step first_step() const;
  // Does the work of a step, and returns the next: one that isn't later belongs to the next interval.
  Step run(Step step, Interval interval);
  Step run_lagrangian(Step step, Interval interval);

  void _handle_events();
  void begin_interval(Interval interval);
  // Fill `visited_`.
  void list_due_links(Interval interval);
  void list_links(const Link_Set& set);
  void step_nodes(Interval interval);
  void note_idle_supplies(Interval interval);
  void move_vehicles(int step, Interval interval);
  void merge_vehicles(int sub_step, Interval interval);
  void load_vehicles(Interval interval);
  void end_parking_searches(Interval interval);
  void sort_searching_cars();  // workers let them look in any order
  void end_interval(Interval interval);
  void publish(Interval interval);
  void apply_overrides();

  std::span<Link_Traffic> links_;
  std::vector<Link_Traffic*> scheduled_;  // those with incidents, overrides or tolls
  std::vector<int> due_;                  // for each link, the next interval in which its node has work with it
  int earliest_due_ = Interval::never;
  std::atomic<bool> asleep_ = false;

  Link_Set notified_;
  Link_Set touched_;  // in this interval
  Link_Set loading_;  // vehicles wait to start there
  // The links with traffic in this assignment interval and in the two before. Penalties follow the flow of the interval
  // before, so a link's costs go on changing for that long.
  std::array<Link_Set, 3> used_;

  Spin_Lock lock_ = 0;  // guards the links' events and these two
  std::vector<Departure> departures_;
  std::vector<Searching_Car> searching_cars_;
  Parking_Queue* parking_queue_ = nullptr;

  // Scratch space, kept so that a step allocates nothing.
  std::vector<Departure> admitted_;
  std::vector<Link_Traffic*> visited_;
  std::vector<Turn_Traffic*> busy_;
};

}  // namespace Network_Components::Implementations
