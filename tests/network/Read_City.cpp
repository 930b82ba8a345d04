/*
 * Builds a small test city with one extra street, lets the test alter it, writes it to a temporary
 * folder and reads it back as a scenario and a network. The world and its random engines are set
 * up before anything is read, and the static scenario pointer is set before the network reader
 * runs.
 */
#include "Read_City.h"

#include <stdexcept>

#include "core/World.h"
#include "network_reader/Network_DB_Reader.h"
#include "repository/Random_Engine.h"
#include "scenario_manager/Options_File.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"

namespace network_test {

io::Link& spur(City& city) { return city.street(spur_id); }

Read_City::Read_City(const Change& change, int workers) {
  City city(grid);
  city.rows<io::Node>().push_back({.node = spur_id, .x = -200, .zone = 2});
  io::Link street = city.street(grid.east_street(0, 0));
  street.link = street.node_b = spur_id;
  city.rows<io::Link>().push_back(street);
  city.scenario["ending_time_hh_mm"] = R"("01:00")";
  // Runs after the spur is added and before the city is written, so a change can reach the spur
  // too.
  if (change) change(city);

  velmora::World::Instance().Initialize_Simulation({workers, 0, 360, 20, 100, 1000, 10, 5, 0});
  GLOBALS::create_random_engines(workers);
  scenario_ = std::make_unique<Scenario>();
  scenario_->read_scenario_data(city.write(folder_.path()), /*disable_outputs=*/true, false);
  network_ = velmora::Make_Owned<Network>();
  MasterType_IntegratedModel::scenario = scenario_.get();
  network_->make<Network_DB_Reader>()->_read_network_data(*network_);
}

Read_City::~Read_City() {
  velmora::World::Instance().Terminate_Simulation();
  // The static pointer would otherwise outlive scenario_, which is destroyed right after this
  // body.
  MasterType_IntegratedModel::scenario = nullptr;
}

void Read_City::initialize() { network_->_simulation_initialize({.walk = 1.25f, .bike = 5}); }

Turn_Movement& Read_City::turn(int from, int to) const {
  Turn_Movement* const movement = Network::find_turn_movement(link(from), link(to));
  if (!movement) throw std::out_of_range("There is no such turn.");
  return *movement;
}

}  // namespace network_test
