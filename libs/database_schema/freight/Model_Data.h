#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {
namespace freight {

// A named setting of the model.
#pragma db object no_id
struct About_Model {
  std::string infoname{};
  std::string infovalue{};
};

// A migration that was applied to the database.
#pragma db object no_id
struct Migrations {
  std::string migration_id{};
  std::string description{};
  std::string applied_at{};
};

// The land use of an industry code.
#pragma db object no_id
struct Naics_Landuses {
#pragma db null
  int naics{};
  std::string land_use{};
};

// The distances from one county to another.
#pragma db object no_id
struct County_Skims {
  int county_orig{};
  int county_dest{};
  double gcd_miles{};
  double hwy_miles{};
};

}  // namespace freight
}  // namespace io
}  // namespace velmora
