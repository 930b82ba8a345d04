#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A named setting of the model. Supply databases carry this table too.
#pragma db object
struct About_Model {
#pragma db id
  std::string infoname{};
  std::string infovalue{};
};

}  // namespace io
}  // namespace velmora
