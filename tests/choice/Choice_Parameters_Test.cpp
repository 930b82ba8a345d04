/*
 * Checks that mistakes in the parameter files of the choice models are reported when a city is
 * loaded. One `city` is changed step by step and loaded again after each change, so later checks
 * build on the files set before.
 */
#include <gmock/gmock.h>

#include "choice/Choosing_City.h"

namespace {

using city::Choosing_City;

TEST(Choice_Parameters, AMisspeltKeyIsReportedAndABadLineNamed) {
  city::City city = city::city_with_choices({});
  EXPECT_FALSE(Choosing_City(city).log.contains("Parameters without effect"));
  EXPECT_FALSE(Choosing_City(city).log.contains("\"choice_set_size\""));
  // A key that no model reads is reported, while the correct key beside it still takes effect and
  // the parameters left out keep their defaults.
  city.files["mode_choice.json"] = R"({"b_IVT_Auto": -1, "HBO_ASC_Walk": 2})";
  {
    const Choosing_City loaded(city);
    EXPECT_EQ(loaded.log.count("Parameters without effect"), 1);
    EXPECT_TRUE(loaded.log.contains("'b_IVT_Auto'"));
    EXPECT_EQ(loaded.parameters.mode.shared_parameters.constants[velmora::HBO]._ASC_Walk, 2);
    EXPECT_EQ(loaded.parameters.mode._bTT_multiplier_suburb, 1);
  }
  // Two models now share one file, and each reads only one of its keys. A key counts as without
  // effect only if neither model uses it.
  city.scenario["parking_choice_model_file"] = "\"mode_choice.json\"";
  city.files["mode_choice.json"] = R"({"HBO_ASC_Walk": 2, "B_G_fee": -3})";
  {
    const Choosing_City loaded(city);
    EXPECT_FALSE(loaded.log.contains("Parameters without effect")) << "each key has its effect in one of two models";
    EXPECT_EQ(loaded.parameters.parking.garage._fee, -3);
  }
  city.files["destination_choice.json"] = "{}";
  EXPECT_TRUE(Choosing_City(city).log.contains("\"choice_set_size\" is 0"));
  city.files["start_times.csv"] = "WORK,420,60,1\nWORK,480,60,1\n";
  EXPECT_TRUE(Choosing_City(city).log.contains("has numbers, but is taken for the header"));
  // Eight o'clock is 480 in minutes; these are the same time in seconds and in hours.
  for (const std::string start : {"28800", "8"}) {
    city.files["start_times.csv"] = "type,start,duration,weight\nWORK," + start + ",60,1\n";
    EXPECT_TRUE(Choosing_City(city).log.contains("have to be minutes, not seconds or hours")) << start;
  }
  city.files["start_times.csv"] = "type,start,duration,weight\nWORK,480,60,1\n2,480,long,1\n";
  EXPECT_FATAL(Choosing_City{city}, "Line 3: the duration \"long\"");
}

}  // namespace
