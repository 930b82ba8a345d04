#include "io/Demand_Records.h"

#include <iterator>
#include <tuple>
#include <utility>

#include "core/Spin_Lock.h"
#include "core/World.h"
#include "database_schema/demand/Activities.h"
#include "database_schema/demand/Parking_Events.h"
#include "database_schema/demand/Shared_Mobility.h"
#include "database_schema/demand/Station_Visits.h"
#include "database_schema/demand/Trips.h"
#include "io/Tables.h"

namespace velmora::io {

// The rows of one thread, on cache lines of their own. Only a batch that is being taken contends for the lock.
struct alignas(64) Demand_Records::Buffer {
  template <class... Records>
  using Tables = std::tuple<std::vector<Records>...>;

  Spin_Lock lock = 0;
  Tables<Trip, Transit_Vehicle, EV_Charging, TNC_Servicing, Parking_Records, Parking_Choice_Records, Activity,
         Planned_Activity, TNC_Trip, TNC_Request, MM_Trip>
      tables;
};

Demand_Records::Demand_Records(std::shared_ptr<odb::database> database)
    : database_(std::move(database)), buffers_(World::Instance().num_threads() + 1) {}

Demand_Records::~Demand_Records() = default;

template <class Record>
void Demand_Records::add(Record row) {
  if (!is_open()) return;
  Buffer& buffer = buffers_.at(__thread_id);
  const ScopedLock guard(buffer.lock);
  std::get<std::vector<Record>>(buffer.tables).push_back(std::move(row));
}

template void Demand_Records::add(Trip);
template void Demand_Records::add(Transit_Vehicle);
template void Demand_Records::add(EV_Charging);
template void Demand_Records::add(TNC_Servicing);
template void Demand_Records::add(Parking_Records);
template void Demand_Records::add(Parking_Choice_Records);
template void Demand_Records::add(Activity);
template void Demand_Records::add(Planned_Activity);
template void Demand_Records::add(TNC_Trip);
template void Demand_Records::add(TNC_Request);
template void Demand_Records::add(MM_Trip);

template <class Record>
void Demand_Records::write_table(const char* label) {
  std::vector<Record> batch;
  for (Buffer& buffer : buffers_) {
    const ScopedLock guard(buffer.lock);
    auto& rows = std::get<std::vector<Record>>(buffer.tables);
    batch.insert(batch.end(), std::make_move_iterator(rows.begin()), std::make_move_iterator(rows.end()));
    rows.clear();
  }
  if (!batch.empty()) persist_vector(database_, batch, label);
}

void Demand_Records::write() {
  write_table<Trip>("Movement Plans");
  write_table<Transit_Vehicle>("Transit Vehicle Trips");
  write_table<EV_Charging>("EV Charging Records");
  write_table<TNC_Servicing>("TNC Service Records");
  write_table<Parking_Records>("Parking Records");
  write_table<Parking_Choice_Records>("Parking Choice Records");
  write_table<Activity>("Activities");
  write_table<Planned_Activity>("Planned Activities");
  write_table<TNC_Trip>("TNC Trips");
  write_table<TNC_Request>("TNC Requests");
  write_table<MM_Trip>("Micromobility Trips");
}

}  // namespace velmora::io
