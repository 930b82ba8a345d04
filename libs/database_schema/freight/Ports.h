#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {
namespace freight {

// A rail port.
#pragma db object no_id table("Railport")
struct Railport_DB {
  int railport = -1;
  std::string name{};
  double capacity{};
  double x{};
  double y{};
};

// A location of a rail port.
#pragma db object no_id
struct Railport_Locations {
  int railport = -1;
  int location = -1;
};

// A rail operator.
#pragma db object no_id table("Rail_Operator")
struct Rail_Operator_DB {
  int rail_operator = -1;
  std::string name{};
  std::string short_name{};
};

// A county of a rail operator.
#pragma db object no_id
struct Rail_Operator_Counties {
  int rail_operator = -1;
  int county = -1;
};

// A rail port of a rail operator.
#pragma db object no_id
struct Rail_Operator_Railports {
  int rail_operator = -1;
  int railport = -1;
};

// An airport.
#pragma db object no_id table("Airport")
struct Airport_DB {
  int airport = -1;
  double x{};
  double y{};
  std::string name{};
  double capacity{};
};

// A location of an airport.
#pragma db object no_id
struct Airport_Locations {
  int airport = -1;
  int location = -1;
};

// The location that trucks use between an internal and an external county.
#pragma db object no_id
struct Truck_Poe {
  int internal_county = -1;
  int external_county = -1;
  int location = -1;
};

// An international port.
#pragma db object no_id table("International_Port")
struct International_Port_DB {
  int international_port = -1;
  std::string name{};
  int county = -1;
  double x{};
  double y{};
  double imports{};
  double exports{};
  bool is_rail = true;
  bool is_air = true;
};

// A location of an international port.
#pragma db object no_id
struct International_Port_Locations {
  int international_port = -1;
  int location = -1;
};

}  // namespace freight
}  // namespace io
}  // namespace velmora
