#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A code for who may use a link.
#pragma db object
struct Use_Code {
#pragma db id
  std::string use_code{};
  int rank{};
  int routable{};
  std::string subset_of{};
  std::string superset_of{};
  std::string alternative_labels{};
  std::string notes{};
};

}  // namespace io
}  // namespace velmora
