// How vehicles come onto a Lagrangian link and drive along it.
#include "traffic_flow/lagrangian/Lanes.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "scenario_manager/Scenario.h"
#include "traffic_flow/Intersection_Traffic.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {

using namespace Turn_Movement_Components::Types;

// Only a host and the recorded trajectories ask a vehicle where it is.
void tell_vehicle(const Driver& driver, const Link& link) {
  const Scenario& scenario = the_scenario();
  if (scenario.use_traffic_api || scenario.write_lc_traffic_trajectory)
    driver.vehicle->_set_state({link.uuid, driver.position, driver.speed, driver.step});
}

bool goes_through(const Driver& driver) { return driver.turn && driver.turn->movement_type == THROUGH_TURN; }

}  // namespace

Driver::Driver(const Queued_Vehicle& record, float at, float first_speed, int first_step)
    : car(&record),
      vehicle(record.vehicle),
      turn(record.turn),
      spacing_shift(record.spacing_shift),
      position(at),
      previous_position(at),
      speed(first_speed),
      step(first_step) {}

Lanes::Lanes(Link_Traffic& traffic)
    : Flow_Model(traffic),
      law_(*traffic.link),
      length_(traffic.link->length),
      num_lanes_(traffic.link->num_lanes),
      pocket_start_(std::max(length_ - traffic.pocket_length_meters, 0.0f)) {}

// The length and the start of the pockets stay as the constructor set them; speeds, densities and
// the number of lanes are read anew from the link.
void Lanes::refresh() {
  law_ = Speed_Law(*traffic_.link);
  num_lanes_ = traffic_.link->num_lanes;
}

bool Lanes::empty() const { return main_lane_.empty() && curb_.empty() && sections_are_empty(); }

bool Lanes::sections_are_empty() const {
  return std::ranges::all_of(sections_, [](const Section& section) { return section.file.empty(); });
}

// Drivers point to records in the queues, so the files are cleared along with them. Vehicles
// already in the queues of their turns are not handed over here.
void Lanes::take_vehicles(std::vector<Vehicle*>& vehicles) {
  entering_vehicle_queue_.move_to(vehicles);
  ending_vehicles_.move_to(vehicles);
  for (File* file : {&main_lane_, &sections_[left].file, &sections_[right].file, &sections_[thru].file, &curb_,
                     &entering_, &starting_})
    file->clear();
}

const Queued_Vehicle* Lanes::_get_first_vehicle_not_in_any_pocket() const {
  return main_lane_.empty() ? nullptr : main_lane_.front().car;
}

Lanes::Side Lanes::side_of(const Driver& driver) const {
  if (!driver.turn) return thru;
  const Turn_Movement_Type_Keys side = the_network()._junction_rules.side_of(driver.turn->movement_type);
  return side == LEFT_TURN ? left : side == RIGHT_TURN ? right : thru;
}

int Lanes::lanes_of(Side side) const {
  return side == left ? traffic_.left_pocket_lanes : side == right ? traffic_.right_pocket_lanes : num_lanes_;
}

// Keeps the old place in previous_position, from which follow measures the gap of the vehicle
// behind. A second move in one step would lose it, so callers check the driver's step first.
void Lanes::move(Driver& driver, float position, float speed, int step) const {
  driver.previous_position = std::exchange(driver.position, position);
  driver.speed = speed;
  driver.step = step;
  tell_vehicle(driver, *traffic_.link);
}

// For a start at the beginning of the link the last vehicle counts, which is that of entering_ if
// it has any, since those join behind the main lane. In the middle, nobody in the main lane may be
// within a jam spacing: on a link of 100 m with a spacing of 7 m, one at 44 m is in the way and
// one at 42 m is not.
bool Lanes::has_room_to_start() const {
  const Scenario& scenario = the_scenario();
  if (!scenario.traffic_midblock_start_end) {
    const File& last = entering_.empty() ? main_lane_ : entering_;
    return last.empty() || last.back().position > scenario.minimum_spacing_origin_loading;
  }
  const auto is_in_the_way = [&](const Driver& driver) {
    return std::abs(driver.position - length_ / 2) < law_.jam_spacing(num_lanes_);
  };
  return std::ranges::none_of(main_lane_, is_in_the_way);
}

void Lanes::load_vehicles(Interval interval, int step) {
  if (!has_room_to_start()) return;
  if (const Queued_Vehicle* const car = traffic_.load_vehicle(interval, step))
    drive_on(*car, /*from_origin=*/true, step);
}

void Lanes::drive_on(const Queued_Vehicle& car, bool from_origin, int step) {
  if (from_origin && the_scenario().traffic_midblock_start_end)
    starting_.emplace_back(car, length_ / 2, 0, step);
  else
    entering_.emplace_back(car, 0, 0, step);
}

void Lanes::end_interval(Interval interval) {
  merge_entering_vehicles();
  for (Turn_Traffic& turn : traffic_.turns) turn.note_penalty(turn.head_delay(interval), interval);
}

// Vehicles that start in the middle are taken out of entering_vehicle_queue_ one by one; what is
// left then goes into the queues with nobody behind it. entrance_ comes last, as it depends on the
// new end of the main lane.
void Lanes::merge_entering_vehicles() {
  // A vehicle that starts in the middle of the link comes late: those behind it may be in their queues already.
  for (const Driver& driver : starting_) {
    const auto is_behind = [&](const Driver& other) { return other.position < driver.position; };
    const auto place = std::ranges::find_if(main_lane_, is_behind);
    // With others at 80, 60 and 30 m and a start at 50 m, `place` is the one at 30 m. The queue of
    // a turn has to keep the order of the file, so the newcomer goes in front of the first vehicle
    // from there on that has the same turn.
    const auto next = std::find_if(place, main_lane_.end(), [&](const Driver& it) { return it.turn == driver.turn; });
    queue(entering_vehicle_queue_.extract(*driver.car), next == main_lane_.end() ? nullptr : next->car);
    // The driver still points to its record, which has just gone to another queue, so the record
    // must keep its address on the way.
    main_lane_.insert(place, driver);
  }
  main_lane_.insert(main_lane_.end(), entering_.begin(), entering_.end());
  while (!entering_vehicle_queue_.empty()) queue(entering_vehicle_queue_.pop_front(), nullptr);
  starting_.clear();
  entering_.clear();

  entrance_ = {};
  if (main_lane_.empty()) return;
  const Driver& last = main_lane_.back();
  const float furthest = last.position - law_.jam_spacing(num_lanes_);
  // With a jam spacing of 7 m, a last vehicle at 10 m leaves 3 m, which is free if its extra
  // spacing is no more than that. At 5 m the result is -2 m, and nobody fits in. On an empty lane
  // the defaults stand: free, and no limit.
  entrance_ = {furthest, last.spacing_shift, furthest >= Speed_Law::extra_spacing(last, num_lanes_)};
}

void Lanes::queue(Link_Traffic::Car car, const Queued_Vehicle* behind) {
  if (Turn_Traffic* const turn = car->turn)
    turn->_accept_vehicle(std::move(car), behind);
  else
    ending_vehicles_.push_back(std::move(car));
}

// Only those count that will cross if the node lets them: it spends its capacity on each, and has others wait for it.
void Lanes::count_demand(std::vector<Turn_Traffic*>& ready, int step) const {
  for (const Side side : {left, right, thru}) {
    if (sections_[side].file.empty()) continue;
    const Driver& head = sections_[side].file.front();
    // This leaves out the host's wish and may be negative, hence the clamp below. On a link of 100
    // m with sub-steps of 1 s, a head at 95 m counts at 5 m/s but not at 4.
    const float speed = law_.lawful_speed(head, gap_at_stop_line(head, side, step), lanes_of(side), nullptr);
    if (head.position + std::max(speed, 0.0f) * law_.sub_step_length() < length_) continue;
    ready.push_back(head.turn);
    ready.back()->demand = 1;
  }
}

// The main lane goes before the sections, because its head measures the room to the last vehicle
// of a section as it stood before this step. A vehicle that drives into a section carries this
// step's number by then, so it is not moved twice.
void Lanes::_run_step(int step, Interval interval) {
  Credit& credit = thru_outflow_credit_;
  credit.open(step, Interval::for_a_sub_step(traffic_._get_capacity()));
  const Head head = run_main_lane(step, interval);
  if (the_scenario().traffic_midblock_start_end)
    _process_curb_overtakes(step);
  else
    end_trip_at_pockets();

  const bool blocked = head == Head::blocked;
  const float capacity = blocked ? traffic_.capacity_beside_blocked_lanes(1) : traffic_._get_capacity();
  credit.close(Interval::for_a_sub_step(capacity), head == Head::entered_thru_section ? 1 : 0);
  credit.change(std::max(-credit.balance(), 0.0f));  // a vehicle that enters beyond it leaves no debt
  // Letting one pass costs a whole unit, and a balance of exactly 1 is not enough.
  if (blocked && credit.balance() > 1) let_through_traffic_pass(step, interval);

  for (const Side side : {left, right, thru})
    if (!sections_[side].file.empty()) _run_step_pocket(side, step, interval);
  // Delays are those at the start of the interval.
  if (step == interval.step(0))
    for (Turn_Traffic& turn : traffic_.turns) turn._push_delayed_vehicles_from_network(interval);
}

// Moves all but the first of a file, each by the room to where the one ahead was before this step.
void Lanes::follow(File& file, int lanes, bool brakes_for_leader, int step) const {
  for (std::size_t i = 1; i < file.size(); ++i) {
    Driver& driver = file[i];
    if (driver.step == step) continue;
    const Driver& leader = file[i - 1];
    // The leader has had its turn in this step, hence its previous position: if it went from 50 to
    // 60 m, a driver at 38 m has a gap of 12 m, not 22, before the extra spacing comes off.
    const float gap = leader.previous_position - driver.position - Speed_Law::extra_spacing(leader, lanes);
    const float speed =
        driver.is_at_the_curb() ? 0 : law_._compute_speed(driver, gap, lanes, brakes_for_leader ? &leader : nullptr);
    // Vehicles at the curb are moved too, by nothing, so that their previous position catches up
    // with the present one.
    move(driver, driver.position + speed * law_.sub_step_length(), speed, step);
  }
}

Lanes::Head Lanes::run_main_lane(int step, Interval interval) {
  if (main_lane_.empty()) return Head::drove;
  Driver& head = main_lane_.front();
  const Head outcome = head.step == step ? Head::drove : move_head(head, step);
  // This comes before the head leaves the file, since the second vehicle measures its gap from it.
  follow(main_lane_, num_lanes_, /*brakes_for_leader=*/false, step);
  if (outcome == Head::entered_pocket || outcome == Head::entered_thru_section) {
    traffic_.count_delay(*head.car, interval);
    sections_[side_of(head)].file.push_back(head);
    main_lane_.erase(main_lane_.begin());
  }
  return outcome;
}

// A street that ends at a node without any control lets one vehicle at a time up to it.
bool Lanes::is_held_at_pockets() const {
  const Link& link = *traffic_.link;
  return !sections_are_empty() && Link_Components::Types::is_street(link.link_type) &&
         !link.downstream_intersection->intersection_control;
}

Lanes::Head Lanes::move_head(Driver& head, int step) {
  const Side side = side_of(head);
  const File& section = sections_[side].file;
  const Driver* const leader = section.empty() ? nullptr : &section.back();
  // Where the section is empty, the last vehicle that entered one of the three counts as the leader, at free flow.
  const float beyond = leader ? static_cast<float>(lanes_of(side)) / static_cast<float>(std::max(num_lanes_, 1)) *
                                        (leader->position - pocket_start_) -
                                    Speed_Law::extra_spacing(*leader, num_lanes_)
                              : static_cast<float>(step - pocket_section_last_entry_step_) * law_.sub_step_length() *
                                    law_.free_flow_speed();
  // A leader 20 m into a pocket of one lane, on a road of two, counts as 10 m in, because the
  // speed is worked out for all the lanes of the road. With 15 m left to the pockets and no extra
  // spacing, the gap is 25 m.
  const float gap = beyond + (pocket_start_ - head.position);
  const float speed = head.is_at_the_curb() ? 0 : law_._compute_speed(head, gap, num_lanes_, leader);
  const float position = head.position + speed * law_.sub_step_length();

  if (is_held_at_pockets()) {
    // The inner maximum keeps a head that is past the start of the pockets already, such as one on
    // its way to a curb, from being set back.
    move(head, std::min(position, std::max(head.position, pocket_start_)), speed, step);
    return Head::drove;
  }
  move(head, position, speed, step);
  // A head exactly at the start is still in the main lane. One that turns left or right below free
  // flow counts as blocking, however far it is from its pocket.
  if (position <= pocket_start_) return side != thru && speed < law_.free_flow_speed() ? Head::blocked : Head::drove;
  // One that drives on to a curb beside the pockets counts as it passes their start, and not again.
  if (head.turn || head.previous_position <= pocket_start_) pocket_section_last_entry_step_ = step;
  if (!head.turn) return Head::drove;
  return side == thru ? Head::entered_thru_section : Head::entered_pocket;
}

// The first through vehicle behind a head that waits for its pocket takes another lane, once free flow would have
// brought it to the end, or the speed that a host allows it.
void Lanes::let_through_traffic_pass(int step, Interval interval) {
  constexpr float just_inside = 0.1f;
  // Turning vehicles are passed over, but not one that is yet to end its trip here: if that comes
  // first, nobody gets by.
  const auto driver = std::ranges::find_if(
      main_lane_, [](const Driver& it) { return !it.is_at_the_curb() && (!it.turn || goes_through(it)); });
  if (driver == main_lane_.end() || !driver->turn) return;
  const float time_here = interval.start - std::trunc(driver->car->enter_time);
  if (time_here < traffic_.link->link_fftt) return;
  File& section = sections_[thru].file;
  if (!section.empty() && section.back().position - pocket_start_ <
                              Speed_Law::extra_spacing(section.back(), num_lanes_) + law_.jam_spacing(num_lanes_))
    return;
  const float speed = Speed_Law::heeding_host(law_.free_flow_speed(), *driver, length_ - driver->position, num_lanes_);
  // On a link of 300 m, a vehicle that its host holds to 10 m/s may pass after 30 s.
  if (speed < law_.free_flow_speed() && time_here * speed < length_) return;

  traffic_.count_delay(*driver->car, interval);
  thru_outflow_credit_.change(-1);
  driver->position = pocket_start_ + just_inside;
  driver->step = step - 1;  // it drives on in this one
  section.push_back(*driver);
  main_lane_.erase(driver);
}

// The section must not be empty. Its head stays in the file until the others have followed it and
// cross has read it, since erasing it ends the reference.
void Lanes::_run_step_pocket(Side side, int step, Interval interval) {
  Section& section = sections_[side];
  Driver& head = section.file.front();
  const bool leaves = head.step != step && move_to_stop_line(head, side, step);
  follow(section.file, lanes_of(side), /*brakes_for_leader=*/true, step);
  if (!leaves) return;
  section.last_exit_step = step;
  cross(head, interval);
  section.file.erase(section.file.begin());
}

// To the last that left the section, which counts as driving on at free flow.
float Lanes::gap_at_stop_line(const Driver& head, Side side, int step) const {
  const auto steps = static_cast<float>(step - sections_[side].last_exit_step);
  // Two steps of 1 s after the last exit, at a free flow of 15 m/s, a head 8 m before the line has
  // a gap of 38 m.
  return steps * law_.free_flow_speed() * law_.sub_step_length() + (length_ - head.position);
}

// True if it drives over the line. It is then as far beyond the end of the link as it gets.
bool Lanes::move_to_stop_line(Driver& head, Side side, int step) const {
  const float duration = law_.sub_step_length();
  const float left_to_drive = length_ - head.position;
  float speed = law_._compute_speed(head, gap_at_stop_line(head, side, step), lanes_of(side), nullptr);
  // Such a head keeps to a speed from which it can still stop at the line: 8 m/s at 8 m, if it
  // brakes by 4 m/s each second.
  if (the_scenario().lc_bounds_in_acceleration && head.turn->signal_priority > Turn_Traffic::permitted_priority &&
      !head.vehicle->api_control)
    speed = std::min(speed, Speed_Law::stopping_speed(left_to_drive));

  const float position = head.position + speed * duration;
  if (position < length_) {
    move(head, position, speed, step);
  } else if (head.turn->served_vehicles == 0) {
    // It stops at the line, and its speed is that of the distance it really covers: 6 m in a step
    // of 1 s give 6 m/s.
    move(head, length_, std::max(left_to_drive, 0.0f) / duration, step);
  } else {
    // Set without move, which would tell the vehicle a place beyond the end of this link; cross
    // tells it the one on the next.
    head.previous_position = std::exchange(head.position, position);
    head.speed = speed;
    head.step = step;
    return true;
  }
  return false;
}

void Lanes::cross(const Driver& head, Interval interval) const {
  Link_Traffic& next = *head.turn->exit->outbound_link;
  const Queued_Vehicle* const car = head.turn->_push_vehicle_to_outbound_link(*head.car, interval);
  if (!car) return;
  // A head at 103 m on a link of 100 m comes 3 m into the next one, or less if the last vehicle
  // there leaves less room. It waits in entering_ until that link merges it.
  const float position = std::min(head.position - length_, next.lanes->entrance_.furthest_position);
  tell_vehicle(next.lanes->entering_.emplace_back(*car, position, head.speed, head.step), *next.link);
}

void Lanes::_change_turn(const Queued_Vehicle& car) {
  const auto is_it = [&](const Driver& driver) { return driver.car == &car; };
  if (const auto driver = std::ranges::find_if(main_lane_, is_it); driver != main_lane_.end()) driver->turn = car.turn;
  for (Section& section : sections_) {
    const auto place = std::ranges::find_if(section.file, is_it);
    if (place == section.file.end()) continue;
    Driver driver = *place;
    section.file.erase(place);
    driver.turn = car.turn;
    File& file = sections_[side_of(driver)].file;
    // The file must stay in order: a driver at 90 m that joins behind one at 85 m is set back to
    // 85 m.
    if (!file.empty()) driver.position = std::min(driver.position, file.back().position);
    file.push_back(driver);
    // Without this, the loop could find the driver again in the section it has just joined.
    return;
  }
}

void Lanes::_remove_delayed_vehicle(const Queued_Vehicle& car) {
  for (File* file : {&main_lane_, &sections_[left].file, &sections_[right].file, &sections_[thru].file})
    std::erase_if(*file, [&](const Driver& driver) { return driver.car == &car; });
}

}  // namespace velmora
