#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "core/Allocation.h"
#include "core/Model.h"
#include "core/Spin_Lock.h"

namespace TNC_Operator_Components::Implementations {

// Keeps the requests of one operator until they have a car. It runs at `tnc_matching` of the iterations in which one is
// due, and takes them in an order that doesn't depend on the threads that brought them.
template <>
class TNC_Strategy_Worker_Implementation<MasterType_IntegratedModel> final
    : public Component<TNC_Strategy_Worker, Execution_Object> {
 public:
  explicit TNC_Strategy_Worker_Implementation(TNC_Operator& owner);
  ~TNC_Strategy_Worker_Implementation();

  // Queues a request for its reserve time. For any thread.
  void _assign_request(Owned<TNC_Request> request);
  // Refuses every request that has no car, when the world has stopped.
  void refuse_all();

 private:
  using Requests = std::vector<Owned<TNC_Request>>;

  static void match_requests(TNC_Strategy_Worker* worker, Event_Response& response);
  Requests take_due_by(std::uint32_t iteration);
  void match(Owned<TNC_Request> request);
  std::vector<TNC_Vehicle*> offers_for(const TNC_Request& request) const;
  void queue(Owned<TNC_Request> request, std::uint32_t iteration);
  // For the holder of the lock.
  void schedule();

  TNC_Operator& operator_;
  Spin_Lock lock_ = 0;                                                 // guards all below
  std::multimap<std::uint32_t, Owned<TNC_Request>> _pending_requests;  // by the iteration of the next attempt
  std::int32_t _request_counter = 0;
};

}  // namespace TNC_Operator_Components::Implementations
