/*
 * Checks the conversions between numbers, enumerators and texts of the freight model, and that a
 * value outside the known ones stops with a message that names it.
 */
#include "freight/Freight_Types.h"

#include <gmock/gmock.h>

#include "support/Log_Capture.h"

namespace {

using namespace Freight_Components::Types;

TEST(FreightTypes, ConvertWhatTheyKnow) {
  EXPECT_EQ(commTypeToString(commTypeFromInt(4)), "ANIMAL");
  EXPECT_EQ(freightModeToString(FREIGHTMODE_TYPE::RAIL), "RAIL");
  EXPECT_EQ(freightModeToString(FREIGHTMODE_TYPE::NONE), "NONE");
  EXPECT_EQ(freightShipmentsizeToString(SHIPMENTSIZE_TYPE::UP_TO_4000), "1000<shipsize<=4000");
  EXPECT_EQ(freightCommattributeToString(COMMATTRIBUTE_TYPE::Liquidbulk), "Liquidbulk");
  // 339 is the last number of its group: 340 is refused in the test below.
  EXPECT_EQ(sectorFrom3Int(339), SECTOR{3});
  EXPECT_EQ(frankCopulaSectorFromCommodityGroup(comm_group_from_int(13)), 6);
  EXPECT_EQ(frankCopulaSectorFromCommodityGroup(comm_group_from_int(3)), 7);
  // Air freight is capped at 10000. The class from 4000 to 30000 therefore ends at 10000 by air
  // but at 30000 by rail, and the class above 30000 shrinks to the single size 10000.
  EXPECT_EQ(get_size_bounds(SHIPMENTSIZE_TYPE::UP_TO_30000, FREIGHTMODE_TYPE::AIR), std::pair(4000.0f, 10000.0f));
  EXPECT_EQ(get_size_bounds(SHIPMENTSIZE_TYPE::UP_TO_30000, FREIGHTMODE_TYPE::RAIL), std::pair(4000.0f, 30000.0f));
  EXPECT_EQ(get_size_bounds(SHIPMENTSIZE_TYPE::ABOVE_30000, FREIGHTMODE_TYPE::AIR), std::pair(10000.0f, 10000.0f));
}

TEST(FreightTypes, RefuseTheRest) {
  EXPECT_FATAL(LegTypeFromInt(6), "Leg type '6' is not a valid type of leg type");
  EXPECT_FATAL(trade_type_from_int(0), "Trade type '0' is not a valid type of trade in our schema!");
  // The empty braces give the value 0, which has no text of its own.
  EXPECT_FATAL(freightCommattributeToString({}), "Forgot to write string convert for Commodity attribute type '0'");
  EXPECT_FATAL(sectorFrom3Int(340), "NAICS Group '340' is not a valid type");
  EXPECT_FATAL(get_size_bounds(SHIPMENTSIZE_TYPE::NO_SIZE, FREIGHTMODE_TYPE::AIR), "Not defined for 'NO_SIZE'");
}

}  // namespace
