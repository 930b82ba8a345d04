/*
 * Checks the functions that sort modes and vehicle attributes into groups, turn them into text and
 * read them back. Numbers are cast to the key types, so values that no enumerator names can be
 * passed as well. Sweeps over a range of numbers are compared with fixed lists, which fails both
 * for a missing member and for an unexpected one. Errors are checked with EXPECT_FATAL against a
 * piece of the message. The tests share no state and need no order.
 */
#include <gmock/gmock.h>

#include <vector>

#include "scenario_manager/Scenario_Types.h"
#include "scenario_manager/Vehicle_Attribute_Keys.h"
#include "scenario_manager/Vehicle_Type_Keys.h"
#include "support/Log_Capture.h"

namespace {

using namespace Demand_Components::Types;
using namespace Scenario_Components::Types;
using namespace Vehicle_Components::Types;
using testing::ElementsAre;

// Collects the numbers in ascending order, so ElementsAre can compare them place by place. The
// sweep from -5 to 999 takes in negative numbers and 999, the one number for which is_fail holds.
std::vector<int> modes_where(bool (*predicate)(Vehicle_Type_Keys)) {
  std::vector<int> modes;
  for (int mode = -5; mode < 1000; ++mode)
    if (predicate(Vehicle_Type_Keys(mode))) modes.push_back(mode);
  return modes;
}

TEST(Modes, FallIntoTheirGroups) {
  EXPECT_THAT(modes_where(is_multimodal), ElementsAre(4, 5, 7, 8, 11, 12, 13, 14, 15, 25, 26, 27, 28, 29, 30, 31, 32));
  EXPECT_THAT(modes_where(is_transit), ElementsAre(4, 5, 11, 12, 13, 14, 15, 25, 26, 27, 28));
  EXPECT_THAT(modes_where(is_rail_enforced), ElementsAre(5, 11, 12, 13, 14, 25, 26, 27, 28));
  EXPECT_THAT(modes_where(is_freight_vehicle), ElementsAre(3, 17, 18, 19, 20));
  EXPECT_THAT(modes_where(is_fail), ElementsAre(999));
  // Each pair is a mode and the mode whose skim is used for it: 25 reads the skim of 11 and 30
  // that of 7, while 0 keeps its own.
  for (const auto& [mode, skim] : {std::pair{0, 0}, {25, 11}, {28, 14}, {30, 7}})
    EXPECT_EQ(get_skim_mode(Vehicle_Type_Keys(mode)), Vehicle_Type_Keys(skim));
}

TEST(Modes, AreReadBackFromTheirNames) {
  int named = 0;
  for (int number = -5; number < 1100; ++number) {
    const std::string name = Get_Vehicle_Mode_String(Vehicle_Type_Keys(number));
    // A number without a name comes back as "FAIL: " and the number, which is how the sweep tells
    // gaps from modes.
    if (name == "FAIL: " + std::to_string(number)) continue;
    EXPECT_EQ(vehicleTypeFromString(name), Vehicle_Type_Keys(number));
    ++named;
  }
  // Without this count the loop would also pass if no number had a name. A new named mode within
  // the sweep changes it.
  EXPECT_EQ(named, 43);
}

TEST(TripTypes, FreightIsWrittenOtherwiseThanRead) {
  // Reading takes "FREIGHT" and writing gives "Freight", so the written text can't be fed back:
  // the scenario reader refuses "Freight" as a trip type.
  EXPECT_EQ(tripTypeToString(tripTypeFromString("FREIGHT")), "Freight");
  EXPECT_EQ(tripTypeToString(tripTypeFromInt(-1)), "NULL");
  EXPECT_FATAL(tripTypeFromInt(0), "Trip type '0' is not a valid type of trip in our schema!");
}

TEST(VehicleAttributes, CodesGiveTheStoredNumbersInAnyCase) {
  EXPECT_EQ(static_cast<int>(vehClassFromString("Midsize SUV")), 9);
  EXPECT_EQ(static_cast<int>(vehClassFromString("e_scooter")), 25);
  EXPECT_TRUE(is_mdt(vehClassFromString("Class6P&D")) && is_hdt(EPA_Vehicle_Class_Keys(21)));
  EXPECT_EQ(static_cast<int>(powertrainTypeFromString("ISG")), 6);
  EXPECT_EQ(static_cast<int>(fuelTypeFromString("H2")), 3);
  EXPECT_EQ(static_cast<int>(automationLevelFromString("L3/4")), 1);
  EXPECT_EQ(static_cast<int>(fleetTypeFromString("E-Bike")), 10);
  // The message quotes 'ship' for the input "Ship", because the text is put in lower case before
  // it is looked up.
  EXPECT_FATAL(fleetTypeFromString("Ship"), "Can't convert 'ship' to vehicle fleet type");
  EXPECT_FATAL(tripPurposeFromInt(-1), "Trip purpose '-1' is not a valid");
  EXPECT_FATAL(vintageFromInt(3), "Vintage type '3' is not a valid");
}

TEST(ScenarioTypes, HaveTheirTexts) {
  EXPECT_EQ(earlyExitToString(earlyExitFromString("after_loc_choice")), "AFTER_LOC_CHOICE");
  EXPECT_EQ(earlyExitToString(EarlyExit::none), "NO_EARLY_EXIT");
  // 16 still has a text and 17 has none, so these two lines mark where the causes end.
  EXPECT_EQ(causeForEnrouteSwitchingToString(Cause_For_Enroute_Switching(16)), "ENROUTE_CHARGING");
  EXPECT_FATAL(causeForEnrouteSwitchingToString(Cause_For_Enroute_Switching(17)), "switching cause '17'");
}

}  // namespace
