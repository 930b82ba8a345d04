#pragma once

#include <memory>

#include <odb/nullable.hxx>

#include "database_schema/Column_Rules.h"
#include "database_schema/supply/Roads.h"

namespace velmora {
namespace io {

// An operator of shared bicycles or scooters.
#pragma db object
struct Micromobility_Agencies {
#pragma db id
  int agency_id{};
};

// A docking station of an agency.
#pragma db object
struct Micromobility_Docks {
#pragma db id
  int dock_id{};
#pragma db not_null
  std::shared_ptr<Micromobility_Agencies> agency_id{};
  std::shared_ptr<Zone> zone{};
  double x{};
  double y{};
  double z{};
  int regular_docks{};
  int charging_docks{};
  int has_parking{};
#pragma db index member(dock_id)
};

// `Micromobility_Docks` with keys in place of the records that it refers to.
#pragma db view object(Micromobility_Docks)
struct Micromobility_Docks_Row {
  int dock_id{};
  int agency_id{};
  odb::nullable<int> zone{};
  double x{};
  double y{};
  double z{};
  int regular_docks{};
  int charging_docks{};
  int has_parking{};
};

}  // namespace io
}  // namespace velmora
