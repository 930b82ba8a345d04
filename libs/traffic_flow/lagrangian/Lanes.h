#pragma once

#include <array>
#include <limits>
#include <vector>

#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/lagrangian/Speed_Law.h"

namespace velmora {

// A vehicle's place on a link of the Lagrangian model. Metres from the start of the link, and metres a second.
struct Driver {
  static constexpr int not_stopped = -1;

  Driver(const Queued_Vehicle& record, float at, float first_speed, int first_step);

  bool is_at_the_curb() const { return curb_stop_step != not_stopped; }

  const Queued_Vehicle* car;
  // Copied from that record, since every step reads them.
  Vehicle* vehicle;
  Turn_Traffic* turn;
  float spacing_shift;

  float position;
  float previous_position;  // before its last move
  float speed;
  int step;  // that of its last move, or of its start
  int curb_stop_step = not_stopped;
  float overtaking_credit = 0;  // the vehicles that may pass it while it stands at the curb
};

// The Lagrangian model: each vehicle has a place, in one file up to the start of the pockets, then in one of three
// sections side by side. Every list has the vehicle that is furthest ahead first.
class Lanes final : public Flow_Model {
 public:
  using File = std::vector<Driver>;

  explicit Lanes(Link_Traffic& traffic);

  const File& main_lane_queue() const { return main_lane_; }
  const File& left_pocket_queue() const { return sections_[left].file; }
  const File& right_pocket_queue() const { return sections_[right].file; }
  const File& thru_section_queue() const { return sections_[thru].file; }
  bool empty() const;

  // What the upstream node sees, as it was after the last sub-step: whether a vehicle fits in at the start of the link,
  // and how many an interval could follow the last one.
  bool has_room_at_entrance() const { return entrance_.free; }
  float _get_prevailing_upstream_capacity() const { return traffic_._get_capacity(entrance_.spacing_shift); }

  // A sub-step, in this order. First each vehicle that gets to the stop line in it raises its movement's `demand`, and
  // adds the movement to `ready`.
  void count_demand(std::vector<Turn_Traffic*>& ready, int step) const;
  // Moves the vehicles, and hands those that their node has served to the next link.
  void _run_step(int step, Interval interval);
  // Takes the vehicles that have come into the main lane and into the queues of their turns.
  void merge_entering_vehicles();

  void load_vehicles(Interval interval, int step) override;
  void drive_on(const Queued_Vehicle& car, bool from_origin, int step) override;
  void _change_turn(const Queued_Vehicle& car) override;
  void _remove_delayed_vehicle(const Queued_Vehicle& car) override;
  void refresh() override;
  void end_interval(Interval interval) override;
  int next_due(Interval interval) const override { return interval.index + 1; }
  int size() const override { return entering_vehicle_queue_.size() + ending_vehicles_.size(); }
  const Queued_Vehicle* _get_first_vehicle_not_in_any_pocket() const override;
  void take_vehicles(std::vector<Vehicle*>& vehicles) override;

 private:
  enum Side { left, right, thru };

  struct Section {
    File file;
    int last_exit_step = 0;
  };

  struct Entrance {
    float furthest_position = std::numeric_limits<float>::infinity();  // for a vehicle that enters
    float spacing_shift = 0;
    bool free = true;
  };

  // What the head of the main lane did.
  enum class Head { drove, entered_pocket, entered_thru_section, blocked };

  bool sections_are_empty() const;
  Side side_of(const Driver& driver) const;
  int lanes_of(Side side) const;
  void move(Driver& driver, float position, float speed, int step) const;

  bool has_room_to_start() const;
  // Puts a vehicle into the queue of its turn, in front of the one that is `behind` it, if there is one.
  void queue(Link_Traffic::Car car, const Queued_Vehicle* behind);

  void follow(File& file, int lanes, bool brakes_for_leader, int step) const;
  Head run_main_lane(int step, Interval interval);
  bool is_held_at_pockets() const;
  Head move_head(Driver& head, int step);
  void let_through_traffic_pass(int step, Interval interval);
  void _run_step_pocket(Side side, int step, Interval interval);
  float gap_at_stop_line(const Driver& head, Side side, int step) const;
  bool move_to_stop_line(Driver& head, Side side, int step) const;
  void cross(const Driver& head, Interval interval) const;

  File::iterator arrive(File& file, File::iterator driver);
  void end_trip_at_pockets();
  void _process_curb_overtakes(int step);
  bool overtake(std::size_t stopped);
  void end_curb_stops(int step);

  Vehicle_Queue ending_vehicles_;  // the others are in the queues of their turns
  Speed_Law law_;
  float length_;
  int num_lanes_;
  float pocket_start_;
  int pocket_section_last_entry_step_ = 0;
  File main_lane_;
  std::array<Section, 3> sections_;
  File curb_;
  File entering_;  // the upstream node adds to it
  File starting_;  // in the middle of the link
  Entrance entrance_;
};

}  // namespace velmora
