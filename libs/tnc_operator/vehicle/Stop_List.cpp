/*
 * Keeps a car's requests and plans their stops by a greedy search for the nearest next one. The
 * entries own the requests while the labels in the order only point to them, so remove strikes a
 * request's labels before it hands the request over. board and next_entry go by the first label,
 * so reorder has to run before them once a request is added.
 */
#include "tnc_operator/vehicle/Stop_List.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "tnc_operator/TNC_Request.h"

namespace velmora {
namespace {

template <class Entries>
auto entry_of(Entries& entries, const TNC_Request* request) {
  // Gives the end if the request isn't there; callers dereference the result unchecked, so they
  // must pass one that the list holds.
  return std::ranges::find(entries, request, [](const auto& entry) { return entry._request.get(); });
}

}  // namespace

// The position is worked out by place(), which reads the two members before it, so their order of
// declaration matters.
CSP_Label::CSP_Label(const TNC_Request& request, bool is_pickup)
    : _request(&request), is_pickup(is_pickup), position(position_of(*place().link)) {}

Place CSP_Label::place() const { return is_pickup ? _request->pickup() : _request->dropoff(); }

Stop_List::Stop_List() = default;
Stop_List::~Stop_List() = default;

void Stop_List::add(Owned<TNC_Request> request) { entries_.insert(entries_.begin(), {std::move(request)}); }

void Stop_List::board(std::size_t next_leg) {
  const auto entry = entry_of(entries_, next()._request);
  entry->is_on_board = true;
  entry->_plan_index_at_pickup = next_leg;
  // Moves the entry to the back and keeps the others in sequence: with B and A waiting and C on
  // board, boarding B leaves A, C, B.
  std::rotate(entry, entry + 1, entries_.end());
  _pickup_and_dropoff_order.erase(_pickup_and_dropoff_order.begin());
}

Owned<TNC_Request> Stop_List::remove(const TNC_Request& request) {
  std::erase_if(_pickup_and_dropoff_order, [&](const CSP_Label& stop) { return stop._request == &request; });
  const auto entry = entry_of(entries_, &request);
  Owned<TNC_Request> removed = std::move(entry->_request);
  entries_.erase(entry);
  if (entries_.empty()) {
    entries_.shrink_to_fit();
    _pickup_and_dropoff_order.shrink_to_fit();
  }
  return removed;
}

// A car has a handful of stops: looking at each is faster than any index.
std::vector<CSP_Label> Stop_List::_get_new_order(Point from, int capacity, const TNC_Request* candidate) const {
  std::vector<CSP_Label> open;  // the next stop of each request
  open.reserve(entries_.size() + 1);
  if (candidate) open.emplace_back(*candidate, true);
  for (const PU_DO_Info& entry : entries_) open.emplace_back(*entry._request, !entry.is_on_board);

  std::vector<CSP_Label> order;
  order.reserve(2 * open.size());
  for (int free_seats = capacity - occupancy(); !open.empty();) {
    const auto nearest = std::ranges::min_element(open, {}, [&](const CSP_Label& stop) {
      // A pickup without room counts as infinitely far, so any drop-off goes first. With 4 seats
      // and a party of 3 on board, a party of 2 waits until that drop-off has raised the free
      // seats from 1 to 4.
      const bool fits = !stop.is_pickup || stop._request->_party_size <= free_seats;
      return fits ? squared_distance(from, stop.position) : std::numeric_limits<float>::infinity();
    });
    const CSP_Label stop = order.emplace_back(*nearest);
    from = stop.position;
    free_seats += stop.is_pickup ? -stop._request->_party_size : stop._request->_party_size;
    // The drop-off takes over its pickup's slot, so it can't be chosen earlier, and ties still go
    // by the original sequence.
    if (stop.is_pickup)
      *nearest = CSP_Label(*stop._request, false);
    else
      open.erase(nearest);
  }
  return order;
}

const Stop_List::PU_DO_Info& Stop_List::next_entry() const { return *entry_of(entries_, next()._request); }

int Stop_List::occupancy() const {
  int persons = 0;
  for (const PU_DO_Info& entry : entries_) persons += entry.is_on_board ? entry._request->_party_size : 0;
  return persons;
}

int Stop_List::seats_booked() const {
  int persons = 0;
  for (const PU_DO_Info& entry : entries_) persons += entry._request->_party_size;
  return persons;
}

}  // namespace velmora
