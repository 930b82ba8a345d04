#pragma once

#include <string>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A migration that was applied to the database.
#pragma db object
struct Migrations {
#pragma db id
  std::string migration_id{};
  std::string description{};
  std::string applied_at{};
};

}  // namespace io
}  // namespace velmora
