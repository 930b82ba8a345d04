#include "traffic_simulator/events/Simple_TMC.h"

#include "core/Logging.h"
#include "core/Sub_Iterations.h"
#include "database_schema/its/Devices.h"
#include "io/Tables.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/events/Advisory_Devices.h"

namespace {

namespace io = velmora::io;

// Nobody travels yet, so the centre has nobody to advise and asks for no further turn.
void TMC_Conditional(Simple_TMC*, velmora::Event_Response&) {}

// A device isn't tied to a link, so only the number of rows matters.
template <class Record, class Device>
void read_devices(odb::database& db, const char* label, Network& network, std::vector<Device*>& devices) {
  velmora::Log::info(label);
  io::read_rows<Record>(db, "", [&](const Record&) { devices.push_back(network.make<Device>()); });
}

}  // namespace

void Simple_TMC::_Read_Database(Network& network) {
  const io::Database db = the_scenario().open_input_databases();
  const odb::transaction never_committed(db->begin());
  velmora::Log::info("Reading Components:");
  read_devices<io::VSS>(*db, "VSS", network, _variable_speed_signs);
  read_devices<io::VMS>(*db, "VWS", network, _variable_word_signs);
  read_devices<io::HAR>(*db, "HAR", network, _advisory_radios);
}

void Simple_TMC::_Initialize() { Load_Event(TMC_Conditional, 0, velmora::sub_iteration::traffic_management_center); }
