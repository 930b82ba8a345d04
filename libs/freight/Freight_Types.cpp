/*
 * Turns raw numbers into the freight enums, the enums into text, and codes, groups and sizes into
 * sectors and weight bounds, by a range check or a linear search of a constant table. The
 * number-to-enum functions share `checked` and the to-string functions share `text_of`, so they
 * supply just a range or texts and the words of the error. Nothing here keeps state. An input
 * without an answer is fatal, except in the copula lookup, which has a sector for the remaining
 * groups.
 */
#include "freight/Freight_Types.h"

#include <initializer_list>
#include <optional>
#include <string>

#include "core/Fatal_Error.h"
#include "core/Logging.h"

namespace Freight_Components::Types {
namespace {

// Must equal the -99 that the mode, size and attribute enums give their empty value.
// `COMMODITY_TYPE` has 0 for that instead.
constexpr int none = -99;

// Both ends of the range are valid. The enums have a fixed underlying type and can hold any such
// integer, so the cast alone would reject nothing.
template <class Type>
Type checked(int number, int first, int last, const char* subject, const char* kind) {
  if (number < first || number > last)
    THROW_FATAL_ERROR(subject << " '" << number << "' is not a valid type of " << kind);
  return static_cast<Type>(number);
}

// A new enumerator needs a pair in its caller's list, or converting it is fatal at run time; the
// compiler doesn't notice the gap.
std::string text_of(auto key, const char* subject, std::initializer_list<std::pair<int, const char*>> texts) {
  for (const auto& [number, text] : texts)
    if (number == static_cast<int>(key)) return text;
  THROW_FATAL_ERROR("Forgot to write string convert for " << subject << " type '" << static_cast<int>(key) << "'");
}

struct Code_Range {
  int first;
  int last;
  int sector;
};
// Both ends belong to a range, and the gaps between ranges have no sector: 199 gives 1, 325 gives
// 3, and 200 is fatal.
constexpr Code_Range sectors[] = {{100, 199, 1},  {210, 219, 21}, {220, 229, 22}, {230, 239, 23}, {310, 339, 3},
                                  {420, 429, 42}, {440, 459, 44}, {480, 489, 48}, {720, 729, 72}};

// Pairs of commodity group and sector. Groups 5, 6 and 13 share sector 6.
constexpr std::pair<int, int> copula_sector_of_group[] = {{1, 0},  {4, 1}, {9, 2}, {8, 3}, {2, 4},
                                                          {10, 5}, {5, 6}, {6, 6}, {13, 6}};
constexpr int other_copula_sector = 7;

// The first row that fits counts.
struct Size_Band {
  SHIPMENTSIZE_TYPE size;
  std::optional<FREIGHTMODE_TYPE> mode;
  std::pair<float, float> bounds;
};
// A row without a mode fits every mode, so it must stay below the rows of its size that name one.
constexpr Size_Band size_bands[] = {
    {SHIPMENTSIZE_TYPE::UP_TO_200, {}, {0, 200}},
    {SHIPMENTSIZE_TYPE::UP_TO_1000, {}, {200, 1000}},
    {SHIPMENTSIZE_TYPE::UP_TO_4000, {}, {1000, 4000}},
    {SHIPMENTSIZE_TYPE::UP_TO_30000, FREIGHTMODE_TYPE::AIR, {4000, 10000}},
    {SHIPMENTSIZE_TYPE::UP_TO_30000, {}, {4000, 30000}},
    {SHIPMENTSIZE_TYPE::ABOVE_30000, FREIGHTMODE_TYPE::TRUCK, {30000, 88000}},
    {SHIPMENTSIZE_TYPE::ABOVE_30000, FREIGHTMODE_TYPE::RAIL, {30000, 160000}},
    {SHIPMENTSIZE_TYPE::ABOVE_30000, FREIGHTMODE_TYPE::COURIER, {30000, 45000}},
    {SHIPMENTSIZE_TYPE::ABOVE_30000, {}, {10000, 10000}},
};

}  // namespace

LEG_TYPE LegTypeFromInt(int number) { return checked<LEG_TYPE>(number, 0, 5, "Leg type", "leg type"); }

COMMODITY_TYPE commTypeFromInt(int number) {
  return checked<COMMODITY_TYPE>(number, 0, 4, "Commodity type", "commodity in our schema!");
}

COMMODITY_GROUP comm_group_from_int(int number) {
  return checked<COMMODITY_GROUP>(number, 1, 15, "Commodity group", "commodity group in our schema!");
}

TRADE_TYPE trade_type_from_int(int number) {
  return checked<TRADE_TYPE>(number, 1, 5, "Trade type", "trade in our schema!");
}

std::string commTypeToString(COMMODITY_TYPE type) {
  return text_of(type, "commodity", {{0, "NONE"}, {1, "BULK"}, {2, "INTERMEDIATE"}, {3, "FINISHED"}, {4, "ANIMAL"}});
}

std::string freightModeToString(FREIGHTMODE_TYPE mode) {
  return text_of(mode, "Mode", {{none, "NONE"}, {0, "TRUCK"}, {1, "RAIL"}, {2, "AIR"}, {3, "COURIER"}});
}

std::string freightShipmentsizeToString(SHIPMENTSIZE_TYPE size) {
  return text_of(size, "Shipment Size",
                 {{none, "NONE"},
                  {0, "shipsize<=200"},
                  {1, "200<shipsize<=1000"},
                  {2, "1000<shipsize<=4000"},
                  {3, "4000<shipsize<=30000"},
                  {4, "shipsize>30000"}});
}

std::string freightCommattributeToString(COMMATTRIBUTE_TYPE attribute) {
  return text_of(attribute, "Commodity attribute",
                 {{none, "NONE"},
                  {1, "Fragile"},
                  {2, "Perishable"},
                  {3, "Expedited"},
                  {4, "Hazardous"},
                  {5, "Timesensitive"},
                  {6, "Drybulk"},
                  {7, "Liquidbulk"}});
}

SECTOR sectorFrom3Int(int code) {
  for (const auto& [first, last, sector] : sectors)
    if (code >= first && code <= last) return SECTOR{sector};
  velmora::Log::print(std::to_string(code) + '\n');
  THROW_FATAL_ERROR("NAICS Group '" << code << "' is not a valid type of naics grouppings in our schema!");
}

// A group outside the table isn't an error: group 3, for one, gets sector 7.
int frankCopulaSectorFromCommodityGroup(COMMODITY_GROUP group) {
  for (const auto& [number, sector] : copula_sector_of_group)
    if (COMMODITY_GROUP{number} == group) return sector;
  return other_copula_sector;
}

std::pair<float, float> get_size_bounds(SHIPMENTSIZE_TYPE size, FREIGHTMODE_TYPE mode) {
  if (size == SHIPMENTSIZE_TYPE::NO_SIZE) THROW_FATAL_ERROR("Not defined for 'NO_SIZE'");
  // An empty mode takes the value of the argument and so matches. UP_TO_30000 by AIR stops at the
  // row up to 10000; by TRUCK it passes that row and gets 4000 to 30000.
  for (const Size_Band& band : size_bands)
    if (band.size == size && band.mode.value_or(mode) == mode) return band.bounds;
  THROW_FATAL_ERROR("Should never reach here");
}

}  // namespace Freight_Components::Types
