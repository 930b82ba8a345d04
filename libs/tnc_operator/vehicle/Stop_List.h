#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "core/Allocation.h"
#include "core/Model.h"
#include "tnc_operator/TNC_Operator_Types.h"

namespace velmora {

// One stop: where a request boards or leaves.
struct CSP_Label {
  CSP_Label(const TNC_Request& request, bool is_pickup);

  Place place() const;

  const TNC_Request* _request;
  bool is_pickup;
  Point position;  // the start of its link
};

// The requests of one car, which it owns, and the order of their stops. The first of the order is being served.
class Stop_List {
 public:
  struct PU_DO_Info {
    Owned<TNC_Request> _request;
    bool is_on_board = false;
    std::size_t _plan_index_at_pickup = 0;  // the first leg of the tour with the party on board
  };

  Stop_List();
  ~Stop_List();

  // Its stops join the order at the next `reorder`.
  void add(Owned<TNC_Request> request);
  // To be called when the first stop, a pickup, has been made. The party is on board from `next_leg` of the tour on.
  void board(std::size_t next_leg);
  // Takes a request out, with its remaining stops.
  Owned<TNC_Request> remove(const TNC_Request& request);

  // All stops, and those of a `candidate`: always the nearest next, but no drop-off before its pickup and no party for
  // which there is no room. Of stops at the same distance the candidate's come first, then those of the latest request
  // that waits, then those on board in the order of boarding. No party may be larger than `capacity`.
  std::vector<CSP_Label> _get_new_order(Point from, int capacity, const TNC_Request* candidate = nullptr) const;
  void reorder(Point from, int capacity) { _pickup_and_dropoff_order = _get_new_order(from, capacity); }

  bool empty() const { return entries_.empty(); }
  std::span<const PU_DO_Info> entries() const { return entries_; }
  std::span<const CSP_Label> order() const { return _pickup_and_dropoff_order; }
  const CSP_Label& next() const { return _pickup_and_dropoff_order.front(); }
  const PU_DO_Info& next_entry() const;
  int occupancy() const;     // the persons on board
  int seats_booked() const;  // these and all who wait for the car

 private:
  std::vector<PU_DO_Info> entries_;  // those that wait, the latest first; then those on board, in the order of boarding
  std::vector<CSP_Label> _pickup_and_dropoff_order;
};

}  // namespace velmora
