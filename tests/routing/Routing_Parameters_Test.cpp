/*
 * Checks how routing options are read from a JSON file: keys are found at any depth, missing ones
 * get defaults, keys that change nothing are reported, and values out of range are refused.
 */
#include "routing/Routing_Parameters.h"

#include <gmock/gmock.h>

#include "support/Log_Capture.h"
#include "support/Temporary_Folder.h"

namespace velmora {
namespace {

Routing_Parameters read(const char* text) {
  const support::Temporary_Folder folder;
  return read_routing_parameters(folder.write("routing.json", text), folder / "usage.csv");
}

TEST(Routing_Parameters, ReadsKeysAtAnyDepthAndDefaultsTheRest) {
  const Routing_Parameters parameters =
      read(R"({"Routing Model": {"weights": {"carWeight": 10}, "bikeSpeed": 18}, "multimodal_dijkstra_drive": true})");
  EXPECT_EQ(parameters._carWeight, 10);
  // Given in km/h and kept in m/s: 18 / 3.6 = 5. The default walking speed of 5 km/h is converted
  // likewise.
  EXPECT_EQ(parameters.bikeSpeed, 5);
  EXPECT_TRUE(parameters._multimodal_dijkstra_drive);
  EXPECT_FLOAT_EQ(parameters.walkSpeed, 5 / 3.6f);
  EXPECT_EQ(parameters._capacityAlpha, 80);
  EXPECT_TRUE(parameters._multimodal_dijkstra);
}

TEST(Routing_Parameters, NamesTheKeysWithoutEffect) {
  const support::Log_Capture log;
  read(R"({"boardDuration": 2, "bordDuration": 2, "VOT": 20})");
  EXPECT_TRUE(log.contains("known, but have no effect, in ")) << log.text();
  // The line break right after each name shows that the known key and the misspelt one end
  // separate messages.
  EXPECT_TRUE(log.contains("routing.json: 'boardDuration'\n")) << log.text();
  EXPECT_TRUE(log.contains("routing.json: 'bordDuration'\n")) << log.text();
}

TEST(Routing_Parameters, RefusesWhatNoSearchCouldWorkWith) {
  // VOT and walkSpeed must lie above 0, while penalties and waiting weights may be 0: the last row
  // has three such zeros and expects no error.
  for (const auto& [text, message] : std::initializer_list<std::pair<const char*, const char*>>{
           {R"({"VOT": 0})", R"("VOT" must be a finite number above 0)"},
           {R"({"walkSpeed": -5})", R"("walkSpeed" must be a finite number above 0)"},
           {R"({"transferPenalty": -1})", R"("transferPenalty" must be a finite number of at least 0)"},
           {R"({"transferPenalty": 0, "waitWeight": 0, "rail_waitWeight": 0})", "(nothing was thrown)"},
       })
    EXPECT_THAT(support::error_of([text = text] { read(text); }), testing::HasSubstr(message));
  // An empty name and a name without a file give different errors.
  EXPECT_FATAL(read_routing_parameters("", ""), "option file for 'multimodal_routing_model_file' was not specified");
  EXPECT_FATAL(read_routing_parameters("gone", ""), "does not exist (scenario key 'multimodal_routing_model_file')");
}

}  // namespace
}  // namespace velmora
