#pragma once

#include <memory>
#include <string>

#include <odb/nullable.hxx>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// A transit agency.
#pragma db object
struct Transit_Agencies {
#pragma db id
  int agency_id{};
};

// A fare zone of an agency.
#pragma db object
struct Transit_Zones {
#pragma db id
  long long transit_zone_id{};
  int agency_id{};
};

// A route with the capacities of its vehicles.
#pragma db object
struct Transit_Routes {
#pragma db id
  long long route_id{};
  int agency_id{};
  int type{};
#pragma db null
  int seated_capacity{};
  int total_capacity{};
  int design_capacity{};
};

// A fare of an agency.
#pragma db object
struct Transit_Fare_Attributes {
#pragma db id
  long long fare_id{};
  int agency_id{};
  double price{};
  std::string currency{};
  int payment_method{};
  int transfer{};
  double transfer_duration{};
};

// Ties a fare to a route and to fare zones.
#pragma db object no_id
struct Transit_Fare_Rules {
#pragma db not_null
  std::shared_ptr<Transit_Fare_Attributes> fare_id{};
#pragma db not_null
  std::shared_ptr<Transit_Routes> route_id{};
#pragma db not_null
  std::shared_ptr<Transit_Zones> origin{};
#pragma db not_null
  std::shared_ptr<Transit_Zones> destination{};
#pragma db not_null
  std::shared_ptr<Transit_Zones> contains{};
};

// `Transit_Fare_Rules` with keys in place of the records that it refers to.
#pragma db view object(Transit_Fare_Rules)
struct Transit_Fare_Rules_Row {
  long long fare_id{};
  odb::nullable<long long> route_id{};
  odb::nullable<long long> origin{};
  odb::nullable<long long> destination{};
  odb::nullable<long long> contains{};
};

}  // namespace io
}  // namespace velmora
