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
  Point position;  // where its link started when the order was made
};

// The requests of one car, which it owns, and the order of their stops. The first of the order is being served.
class Stop_List {
 public:
  struct PU_DO_Info {
    Owned<TNC_Request> _request;
    bool is_on_board = false;
    std::size_t _plan_index_at_pickup = 0;  // the first leg of the tour that it rode
  };

  Stop_List();
  ~Stop_List();

  // Its stops join the order when that is next made.
  void add(Owned<TNC_Request> request);
  // The first stop, a pickup, has been made.
  void board(std::size_t next_leg);
  // Takes a request out, with the stops that it has left.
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
  // The persons on board, and those together with all who wait for it.
  int occupancy() const;
  int seats_booked() const;

 private:
  std::vector<PU_DO_Info> entries_;  // those that wait, the latest first; then those on board, in the order of boarding
  std::vector<CSP_Label> _pickup_and_dropoff_order;
};

}  // namespace velmora
