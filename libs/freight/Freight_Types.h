// The vocabulary of freight, for hosts that plan tours: nothing in the library uses it. A number that a function has no
// answer for is fatal.
#pragma once

#include <cstdint>
#include <string>
#include <utility>

namespace Freight_Components::Types {

enum class COMMODITY_TYPE : std::int32_t { NONE, BULK, INTERMEDIATE, FINISHED, ANIMAL };
enum class FREIGHTMODE_TYPE : std::int32_t { NONE = -99, TRUCK = 0, RAIL, AIR, COURIER };
// By weight.
enum class SHIPMENTSIZE_TYPE : std::int32_t {
  NO_SIZE = -99,
  UP_TO_200 = 0,
  UP_TO_1000,
  UP_TO_4000,
  UP_TO_30000,
  ABOVE_30000
};
enum class COMMATTRIBUTE_TYPE : std::int32_t {
  NONE = -99,
  Fragile = 1,
  Perishable,
  Expedited,
  Hazardous,
  Timesensitive,
  Drybulk,
  Liquidbulk
};

// These are known only by their numbers.
enum class COMMODITY_GROUP : std::int32_t {};  // 1 to 15
enum class LEG_TYPE : std::int32_t {};         // 0 to 5
enum class TRADE_TYPE : std::int32_t {};       // 1 to 5
enum class SECTOR : std::int32_t {};           // the first digits of an industry code: 1, 3, or two digits

// From the numbers of a database.
LEG_TYPE LegTypeFromInt(int number);
COMMODITY_TYPE commTypeFromInt(int number);
COMMODITY_GROUP comm_group_from_int(int number);
TRADE_TYPE trade_type_from_int(int number);

std::string commTypeToString(COMMODITY_TYPE type);
std::string freightModeToString(FREIGHTMODE_TYPE mode);
std::string freightShipmentsizeToString(SHIPMENTSIZE_TYPE size);
std::string freightCommattributeToString(COMMATTRIBUTE_TYPE attribute);

// The sector of a three-digit industry code. A code without a sector is written to standard output before it is fatal.
SECTOR sectorFrom3Int(int code);

// The group's sector, 0 to 7, in the Frank-copula model.
int frankCopulaSectorFromCommodityGroup(COMMODITY_GROUP group);

// The least and the greatest weight of a shipment.
std::pair<float, float> get_size_bounds(SHIPMENTSIZE_TYPE size, FREIGHTMODE_TYPE mode);

}  // namespace Freight_Components::Types
