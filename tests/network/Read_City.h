#pragma once

#include <functional>
#include <memory>

#include "city/City.h"
#include "core/Allocation.h"
#include "scenario_manager/Scenario.h"
#include "support/Log_Capture.h"
#include "support/Temporary_Folder.h"
#include "traffic_simulator/Network.h"

namespace network_test {

namespace io = velmora::io;
using city::City;
using Change = std::function<void(City&)>;

inline constexpr city::Grid grid;

// A dead-end street without turns, from the city's south-west corner to a node of the same id: 200 m of one local lane
// each way at 10 m/s. Nothing else refers to it, so a test may change all of it.
inline constexpr int spur_id = 900;
io::Link& spur(City& city);

// The shared city with its spur and one change, read into a network of a fresh world.
class Read_City {
 public:
  explicit Read_City(const Change& change = {}, int workers = 0);
  ~Read_City();

  // Runs the network's start-up, with walking at 1.25 m/s and cycling at 5 m/s.
  void initialize();

  Network& network() const { return *network_; }
  Link& link(int code) const {
    return *network_->get_link_ptr(Network_Components::Types::Link_ID_Dir::from_code(code));
  }
  Link& spur(int direction = 0) const { return link(2 * spur_id + direction); }
  Intersection& node(int x, int y) const { return *network_->get_intersection_by_uuid(grid.node(x, y)); }
  Turn_Movement& turn(int from, int to) const;

 private:
  support::Temporary_Folder folder_;
  std::unique_ptr<Scenario> scenario_;
  velmora::Owned<Network> network_;
};

}  // namespace network_test
