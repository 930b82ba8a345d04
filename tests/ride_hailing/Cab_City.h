// A small city with one operator, whose riders are scripted, and what its records say afterwards.
#pragma once

#include <gmock/gmock.h>

#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "city/Transit.h"
#include "loaded_city/Cars.h"
#include "loaded_city/Loaded_City.h"
#include "tnc_operator/TNC_Operator_Chooser.h"
#include "tnc_operator/TNC_Request.h"
#include "tnc_operator/strategies/Plain_Strategies.h"
#include "tnc_operator/vehicle/TNC_Vehicle.h"

namespace city {

using namespace TNC_Operator_Components::Implementations;
namespace Types = TNC_Operator_Components::Types;
using velmora::Car_Description;
using velmora::Place;

// Nine zones. A local street takes 20 s a block.
inline constexpr Grid grid = {.size = 12, .zone_size = 4};

// From 6:00 to 7:00, with a depot at (8, 0) that has fast plugs and a bay.
City cab_city();
// The same, but no turn leads into the street of the location at `place`.
City cab_city_with_an_island(Point place);

class Rider final : public Passenger {
 public:
  explicit Rider(std::int64_t id) : id_(id) {}

  std::int64_t passenger_id() const override { return id_; }
  std::shared_ptr<velmora::io::Person> passenger_record() const override { return nullptr; }
  velmora::Passenger_Profile profile() const override { return who; }
  double draw() override { return next_draw; }
  void boarded(velmora::Place_On_Board) override { story += "boarded "; }
  void refused() override { story += "refused"; }
  float alighted(const velmora::Drop_Off& drop_off) override;

  velmora::Passenger_Profile who;
  double next_draw = 0;
  std::string story;
  std::vector<int> links;  // the codes of those ridden

 private:
  std::int64_t id_;
};

class Cab_City {
 public:
  explicit Cab_City(const City& city = cab_city(), int workers = 2, Idle_Structure idle = Idle_Structure::by_zone);

  // Cars are numbered from 1 as they come.
  TNC_Vehicle& add_car(Point stand, Car_Description description = {});
  // A rider who asks at the end of this second of the run, after `change` has had its say. Their ids count from -1,
  // since a table may have any.
  Rider& order(int second, Point from, Point to, std::function<void(TNC_Request&)> change = {});
  Activity_Location& location(Point node) const;
  Place place(Point node) const { return Place::at(location(node)); }

  // Runs the day, and expects one row for each order and no stop left.
  void run();
  std::string ask(const std::string& sql) const;
  double number(const std::string& sql) const { return std::stod(ask(sql)); }
  // What the legs of a car were for in the end, a letter each: pickup, drop-off, repositioning, charging (e), service,
  // cleaning, parking (g). A space parts the tours.
  std::string legs_of(int car = 1) const;

  Loaded_City loaded;
  TNC_Operator& cabs;
  TNC_Operator_Chooser& chooser;
  Cars script;

 private:
  std::deque<Rider> riders_;
};

}  // namespace city
