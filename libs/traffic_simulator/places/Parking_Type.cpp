/*
 * Translates parking type texts through one table, which also supplies the allowed names for the
 * error message.
 */
#include "traffic_simulator/places/Parking_Type.h"

#include "core/Fatal_Error.h"
#include "scenario_manager/Name_Table.h"

namespace Parking_Components::Types {

PARKING_TYPE parkingTypeFromString(std::string_view text) {
  using enum PARKING_TYPE;
  // Texts may share a type: "airport" becomes GARAGE and "transit" becomes LOT, so the result
  // doesn't tell which text was read.
  static constexpr velmora::Named<PARKING_TYPE> types[] = {
      {GARAGE, "garage"},     {GARAGE, "airport"},    {LOT, "lot"},
      {LOT, "transit"},       {STREET, "street"},     {METER, "meter"},
      {LOCATION, "location"}, {EXTERNAL, "external"}, {PARKING_SINK, "parking_sink"}};
  if (const auto type = velmora::key_named(types, text)) return *type;
  THROW_FATAL_ERROR("Error: undefined parking type code '" << text << "'" << velmora::allowed_names(types));
}

}  // namespace Parking_Components::Types
