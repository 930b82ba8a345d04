/*
 * Puts single cars on given paths into a running city and lets a test act at given seconds. Both
 * are errands of agents inside the simulation: one lets cars depart, the other calls the test's
 * functions, each in its own sub-iteration. A Car gets a finished plan when it is made, and its
 * errand later hands it to the traffic of its first link.
 */
#include "loaded_city/Cars.h"

#include <map>
#include <utility>

#include "core/Clock.h"
#include "core/Sub_Iterations.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"

namespace city {

using velmora::Revision;

// An agent that does what it is given, each at its second and all at one sub-iteration.
class Cars::Errands final : public velmora::Component<Errands, velmora::Execution_Object> {
 public:
  explicit Errands(std::uint32_t sub_iteration) : sub_iteration_(sub_iteration) {}

  void add(int second, std::function<void()> errand) {
    const std::uint32_t iteration = velmora::Time_To_Timestep(velmora::Seconds(static_cast<float>(second)));
    errands_[Revision::raw(iteration, sub_iteration_)].push_back(std::move(errand));
    // The map is sorted, so its first key is the earliest errand. The event is loaded again with
    // each addition, since the new errand may be due before the others.
    Load_Event(&Errand_Conditional, errands_.begin()->first);
  }

 private:
  static void Errand_Conditional(Errands* agent, velmora::Event_Response& response) {
    // The due errands leave the map before they run, so one that adds another errand doesn't
    // change the list being walked.
    const auto due = agent->errands_.extract(agent->errands_.begin());
    for (const auto& errand : due.mapped()) errand();
    if (!agent->errands_.empty()) response.next_revision = agent->errands_.begin()->first;
  }

  std::uint32_t sub_iteration_;
  std::map<Revision, std::vector<std::function<void()>>> errands_;
};

// The list of links must not be empty, as the plan takes its origin and destination from the ends
// of the path.
Car::Car(int id, const std::vector<int>& link_codes, int departure, Vehicle_Type_Keys mode, const Characteristics& kind)
    : Vehicle(id, velmora::Vehicle_Use::other, kind) {
  std::vector<velmora::Path_Step> path;
  float time = 0;
  for (const int code : link_codes) {
    Link* const link = the_network().get_link_ptr(Network_Components::Types::Link_ID_Dir::from_code(code));
    // The time includes the link itself: links of 10 and 20 seconds get 10 and 30.
    path.push_back({link, time += link->link_fftt});
  }
  plan.mode(mode);
  plan.trip_type = Trip_Types::EXTERNAL;
  plan.departed_time = static_cast<float>(departure);
  plan._set_trajectory(path);
  plan.origin_link = path.front().link;
  plan.destination_link = path.back().link;
  follow(plan);
}

Cars::Cars() {
  // A static local runs the registration once per process, however many Cars are made.
  [[maybe_unused]] static const bool registered =
      velmora::Register_Components<velmora::Execution_Component_Manager<Errands>>();
  Errands::component_manager->Initialize();  // the world may be older than the type
  departures_ = velmora::Make_Owned<Errands>(velmora::sub_iteration::vehicle_departure);
  looks_ = velmora::Make_Owned<Errands>(velmora::sub_iteration::host);
}

// Defined here because Errands is complete only in this file.
Cars::~Cars() = default;

Car& Cars::add(const std::vector<int>& link_codes, int departure, Vehicle_Type_Keys mode,
               const Car::Characteristics& kind) {
  // Ids count from 1. The errand below keeps a reference to the car, so the container must not
  // move its elements when it grows.
  Car& car = all.emplace_back(static_cast<int>(all.size()) + 1, link_codes, departure, mode, kind);
  departures_->add(departure, [&car] { car.plan.origin_link->traffic->_accept_vehicle_from_origin(car); });
  return car;
}

void Cars::at(int second, std::function<void()> look) { looks_->add(second, std::move(look)); }

}  // namespace city
