#pragma once

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "core/Model.h"

namespace velmora {
struct Turn_Traffic;

// What the roads know of a vehicle from its departure to its arrival: enough to let it wait without looking at it.
// Times are seconds from the start of the run.
struct Queued_Vehicle {
  Vehicle* vehicle = nullptr;
  Queued_Vehicle* behind = nullptr;  // the next in its queue

  // On its current link.
  Turn_Traffic* turn = nullptr;  // null if its trip ends here
  // `now()` as it came here; before that, as it came to the origin queue.
  float enter_time = 0;
  // The link's free-flow time after the start of the interval in which it came. In the first interval that starts then
  // or later, it is at the end.
  float exit_time = 0;
  bool turns_off = false;         // its turn isn't the one straight on
  bool has_looked_round = false;  // for another way than a road that has closed

  float spacing_shift = 0;  // metres that it takes in a jam beyond a car's
  bool automated = false;
  bool connected = false;
  bool medium_truck = false;
  bool heavy_truck = false;

  // The network's counts that it raised, and lowers again.
  bool counts_in_network = false;
  bool counts_as_passenger = false;
  bool counts_as_freight = false;
};

// Vehicles in the order of their coming. It owns their records, which it links: moving on allocates nothing.
class Vehicle_Queue {
 public:
  class Iterator {
   public:
    explicit Iterator(const Queued_Vehicle* at) : at_(at) {}
    const Queued_Vehicle& operator*() const { return *at_; }
    void operator++() { at_ = at_->behind; }
    bool operator==(const Iterator&) const = default;

   private:
    const Queued_Vehicle* at_;
  };

  Vehicle_Queue() = default;
  Vehicle_Queue(Vehicle_Queue&& other) noexcept
      : front_(std::exchange(other.front_, nullptr)), back_(other.back_), size_(std::exchange(other.size_, 0)) {}
  ~Vehicle_Queue() {
    while (!empty()) pop_front();
  }

  bool empty() const { return size_ == 0; }
  int size() const { return size_; }
  // Null if it is empty.
  const Queued_Vehicle* front() const { return front_; }
  // Of a queue that isn't.
  const Queued_Vehicle* back() const { return back_; }
  Iterator begin() const { return Iterator(front_); }
  Iterator end() const { return Iterator(nullptr); }

  void push_back(std::unique_ptr<Queued_Vehicle> car) {
    car->behind = nullptr;
    Queued_Vehicle*& place = size_++ == 0 ? front_ : back_->behind;
    place = back_ = car.release();
  }

  std::unique_ptr<Queued_Vehicle> pop_front() {
    --size_;
    return std::unique_ptr<Queued_Vehicle>(std::exchange(front_, front_->behind));
  }

  // Takes out a vehicle that stands anywhere in this queue.
  std::unique_ptr<Queued_Vehicle> extract(const Queued_Vehicle& car) {
    if (front_ == &car) return pop_front();
    Queued_Vehicle* ahead = front_;
    while (ahead->behind != &car) ahead = ahead->behind;
    if (back_ == &car) back_ = ahead;
    --size_;
    return std::unique_ptr<Queued_Vehicle>(std::exchange(ahead->behind, car.behind));
  }

  // Empties the queue, and adds its vehicles to these.
  void move_to(std::vector<Vehicle*>& vehicles) {
    while (!empty()) vehicles.push_back(pop_front()->vehicle);
  }

  // Puts a vehicle in front of one of this queue, or at its end if that is null.
  void insert_before(const Queued_Vehicle* behind, std::unique_ptr<Queued_Vehicle> car) {
    if (!behind) return push_back(std::move(car));
    Queued_Vehicle** place = &front_;
    while (*place != behind) place = &(*place)->behind;
    car->behind = *place;
    *place = car.release();
    ++size_;
  }

  // Has all of them reach the end of the link by this time, if nothing is in their way.
  void bring_exits_forward(float latest) {
    for (Queued_Vehicle* car = front_; car; car = car->behind) car->exit_time = std::min(car->exit_time, latest);
  }

  // The first connected vehicle, or null.
  const Queued_Vehicle* first_connected() const {
    const Queued_Vehicle* car = front_;
    while (car && !car->connected) car = car->behind;
    return car;
  }

 private:
  Queued_Vehicle* front_ = nullptr;
  Queued_Vehicle* back_ = nullptr;
  int size_ = 0;
};

}  // namespace velmora
