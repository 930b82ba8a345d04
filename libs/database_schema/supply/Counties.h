/*
 * Maps counties to a table without a primary key, so it accepts repeated `county` numbers.
 */
#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A county.
#pragma db object no_id
struct Counties {
#pragma db null
  int county{};
  double x{};
  double y{};
  std::string name{};
  std::string statefp{};
  std::string state{};
};

}  // namespace io
}  // namespace velmora
