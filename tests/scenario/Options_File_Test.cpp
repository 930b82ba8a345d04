/*
 * Checks how a JSON options file is flattened, read by type and reported on. The constructor
 * parses the file and dissolves its sections into one list of members; get_parameter then takes
 * the first member of the asked name, converts it and records the value, and write_usage_report
 * writes those records as CSV. Most tests go through the fixture, which writes a JSON text to a
 * temporary folder and opens it. What a section leaves behind, and in which order, decides which
 * of several equal names counts.
 */
#include "scenario_manager/Options_File.h"

#include <gmock/gmock.h>

#include <cstdint>
#include <map>

#include "core/Units.h"
#include "support/Log_Capture.h"
#include "support/Temporary_Folder.h"

namespace {

using testing::HasSubstr;
using enum Options_File::Simplify;

// A fresh fixture is built for each test, so neither files nor log lines carry over from one test
// to another.
class Options : public testing::Test {
 protected:
  // Writes over the same options.json at each call, so only the text of the latest call is on
  // disk. An empty section name keeps all sections.
  Options_File open(const std::string& json, Options_File::Simplify level = OUTER_LEVEL, const char* section = "") {
    return Options_File(folder.write("options.json", json), "Test", level, "", section);
  }

  // The text recorded for reading the value as a T, or the error.
  template <class T>
  std::string outcome(const std::string& value) {
    // The value is pasted in as raw JSON, so a string has to bring its own quotes, as in R"("x")".
    Options_File options = open(R"({"S": {"k": )" + value + "}}");
    const std::string error = support::error_of([&] { options.get_parameter<T>("k"); });
    // A successful read leaves a record with the converted value as text; a refused one leaves
    // none, and the error is returned instead. One helper thus serves both the conversion tests
    // and the refusal tests.
    return options.usage_records().empty() ? error : options.usage_records().back().value;
  }

  const support::Temporary_Folder folder;
  const support::Log_Capture log;
};

// x is the expected result, where 0 is the default handed to get_parameter and means that no
// member was found. A section's members are added at the end, and then the last member moves into
// the section's place. For {"S": {"x": 2}, "x": 1} the list S, x=1, x=2 becomes x=2, x=1, so 2 is
// found first. With a further y=3 in S, it is y that moves to the front, and x=1 comes before x=2.
TEST_F(Options, FindsTheFirstValueAfterDissolvingSections) {
  const struct {
    const char* why;
    Options_File::Simplify level;
    const char* json;
    int x;
  } cases[] = {
      {"one level only", OUTER_LEVEL, R"({"S": {"c": {"x": 1}}})", 0},
      {"every level", ALL_LEVELS, R"({"S": {"c": {"x": 1}}})", 1},
      {"arrays stay whole", ALL_LEVELS, R"({"S": {"c": [{"x": 1}]}})", 0},
      {"a section moved by an empty one", OUTER_LEVEL, R"({"S1": {}, "y": 1, "S2": {"x": 2}})", 2},
      {"the last member takes the section's place", OUTER_LEVEL, R"({"S": {"x": 2}, "x": 1})", 2},
      {"the others go to the end", OUTER_LEVEL, R"({"S": {"x": 2, "y": 3}, "x": 1})", 1},
      {"an earlier top-level value", OUTER_LEVEL, R"({"x": 1, "S": {"x": 2}})", 1},
      {"a key named like a later section", OUTER_LEVEL, R"({"S": {"x": 2}, "x": {"y": 1}})", 2},
  };
  for (const auto& [why, level, json, x] : cases) EXPECT_EQ(open(json, level).get_parameter("x", 0), x) << why;
}

TEST_F(Options, KeepsOnlyTheNamedSection) {
  // Naming T drops the section S with its members, while top-level values such as a stay. T itself
  // is no parameter afterwards, since its members have taken its place.
  const Options_File options = open(R"({"a": 1, "S": {"b": 2}, "T": {"c": 3}})", OUTER_LEVEL, "T");
  EXPECT_TRUE(options.has_parameter("a") && options.has_parameter("c"));
  EXPECT_FALSE(options.has_parameter("b") || options.has_parameter("T"));
}

// The mark comes before the opening brace, where a JSON parser would otherwise meet a character
// that can't begin a document.
TEST_F(Options, PassesOverAByteOrderMark) { EXPECT_EQ(open("\uFEFF{\"x\": 1}").get_parameter("x", 0), 1); }

TEST_F(Options, RefusesFilesThatCannotBeUsed) {
  EXPECT_FATAL(Options_File("", "Test", OUTER_LEVEL), "option file for Test was not specified");
  EXPECT_FATAL(Options_File(folder / "none", "Test", OUTER_LEVEL), "none\"' does not exist");
  EXPECT_FATAL(Options_File(folder.path(), "Test", OUTER_LEVEL), "JSON Parse error");
  // Lifting f out of S would put a field f at the top level, which the fourth argument forbids.
  EXPECT_FATAL(Options_File(folder.write("a", R"({"S": {"f": 1}})"), "Test", OUTER_LEVEL, "f"), "would have field f");
  EXPECT_FATAL(open(""), ":0 - The document is empty.");
  // Offsets count from 0: the comma is at 7, the line break at 8 and the closing brace, where a
  // name was expected, at 9.
  EXPECT_FATAL(open("{\"a\": 1,\n}"), ":9 - Missing a name for object member. (line 2)");
  EXPECT_FATAL(open("{} {}"), "JSON Parse error");
  EXPECT_FATAL(open("[]"), "is not a valid options file");
  EXPECT_FATAL(open("{}", Options_File::Simplify(2)), "Unknown simplify level: 2");
}

// A million levels would exhaust the stack if each level took a nested call. The objects are
// balanced and valid JSON, so they can only be refused for their depth; the arrays are never
// closed, and what counts for them is that the parser returns an error.
TEST_F(Options, DeepNestingEndsInAnError) {
  constexpr int depth = 1'000'000;
  std::string objects;
  for (int level = 0; level < depth; ++level) objects += R"({"a":)";
  EXPECT_FATAL(open(objects + '1' + std::string(depth, '}'), ALL_LEVELS), "levels deep");
  EXPECT_FATAL(open(std::string(depth, '[')), "JSON Parse error");
}

TEST_F(Options, ConvertsByTheRuleOfEachType) {
  EXPECT_EQ(outcome<bool>("true"), "1");
  EXPECT_EQ(outcome<int>("5.0"), "5");
  EXPECT_EQ(outcome<int>("16777217"), "16777217");
  // A number with a decimal point goes through float, which holds whole numbers exactly only up to
  // 16777216, so 16777217.0 loses 1. Written without the point, the same number is read as an
  // integer and stays exact.
  EXPECT_EQ(outcome<int>("16777217.0"), "16777216");
  EXPECT_EQ(outcome<double>("3000000000.0"), "3000000000.000000");
  EXPECT_EQ(outcome<std::uint64_t>("18446744073709551615"), "18446744073709551615");
  EXPECT_EQ(outcome<std::string>(R"("ab\u0000c")"), "ab");
  EXPECT_EQ(outcome<velmora::Kilometers_Per_Hour>("12.5"), "12.5 kph");
  EXPECT_EQ(outcome<velmora::Seconds>("0"), "0 s");
  EXPECT_EQ(outcome<std::vector<velmora::Hours>>("[7, 9]"), "[7 hr, 9 hr]");
  EXPECT_EQ(outcome<std::vector<velmora::Minutes>>("[30]"), "[30 mins]");
  // The map sorts its keys, and the second b replaces the first.
  EXPECT_EQ((outcome<std::map<std::string, float>>(R"({"b": 2, "a": 1, "b": 3})")), "{a:1.000000,b:3.000000}");
  // The value is read as a float even when a double is asked for, so it equals 0.1f widened and
  // not the double 0.1.
  EXPECT_EQ(open(R"({"k": 0.1})").get_parameter<double>("k"), static_cast<double>(0.1f));
}

TEST_F(Options, RefusesValuesOfTheWrongType) {
  // The parentheses at the end of these messages quote the value only if it is a string; for
  // numbers, null and arrays they stay empty.
  EXPECT_THAT(outcome<bool>(R"("true")"), HasSubstr("k is not set as bool value. (true)"));
  EXPECT_THAT(outcome<int>("2.5"), HasSubstr("kis not an integer value and converting to int results in information "
                                             "loss. Value 2.5 would be converted to 2"));
  EXPECT_THAT(outcome<int>("1e10"), HasSubstr("Value 1e+10 would be converted to -2147483648"));
  EXPECT_THAT(outcome<int>("3000000000"), HasSubstr("k is not set as integer (or float) value. ()"));
  // Without a decimal point 3000000000 is an integer too large for int and is refused, while
  // 3000000000.0 is accepted as a double.
  EXPECT_THAT(outcome<double>("3000000000"), HasSubstr("k is not set as double value. ()"));
  EXPECT_THAT(outcome<std::uint64_t>("-1"), HasSubstr("k is not set as unsigned long value. ()"));
  EXPECT_THAT(outcome<std::string>("null"), HasSubstr("k is not set as string value. ()"));
  EXPECT_THAT(outcome<std::vector<int>>("1"), HasSubstr("k is not set as Array value. ()"));
  EXPECT_THAT(outcome<std::vector<int>>(R"([1, "x"])"), HasSubstr("k is not set as integer (or float) value. (x)"));
  EXPECT_THAT((outcome<std::map<std::string, bool>>("[]")), HasSubstr("k is not set as Key,Value object. ()"));
  EXPECT_FATAL(open("{}").get_parameter<bool>("k"), "Required key 'k' missing in file '");
}

// The renamed member stays in first place, so its 1 is found before the 2 that bore the new name
// from the start. Renaming an absent key changes nothing and logs nothing, hence the single
// warning.
TEST_F(Options, ARenamedKeyKeepsItsPlace) {
  Options_File options = open(R"({"old": 1, "new": 2})");
  options.rename_parameter("old", "new");
  options.rename_parameter("absent", "new");
  EXPECT_EQ(options.get_parameter("new", 0), 1);
  EXPECT_EQ(log.count("Outdated parameter"), 1);
}

TEST_F(Options, ReportsUsageSortedBySourceAndName) {
  Options_File options = open(R"({"text": "say \"hi\"", "forced": true})");
  // The file says true, but the asserted value wins: false is returned, and the report shows "0"
  // under asserted.
  EXPECT_FALSE(options.assert_parameter("forced", false));
  int untouched = 7;
  EXPECT_FALSE(options.set_parameter("absent", untouched));
  options.get_parameter<std::string>("text");
  options.get_parameter("b", 1.5f);
  options.get_parameter("Z", 1);

  const std::string file = '"' + (folder / "options.json").string() + "\",";
  // The sources come in the order default, set, missing, asserted. Within a source names are
  // sorted by character code, so "Z" comes before "b". Quotes inside a value are doubled, as CSV
  // needs.
  const std::string lines = file + "default,\"Z\",\"1\"\n" + file + "default,\"b\",\"1.500000\"\n" + file +
                            "set,\"text\",\"say \"\"hi\"\"\"\n" + file + "missing,\"absent\",\"\"\n" + file +
                            "asserted,\"forced\",\"0\"\n";
  // The first call replaces the earlier content and writes the header; the second appends its
  // lines without another header.
  options.write_usage_report(folder.write("usage.csv", "earlier"), false);
  options.write_usage_report(folder / "usage.csv", true);
  EXPECT_EQ(support::read_file(folder / "usage.csv"), "filename,source,param_name,value\n" + lines + lines);

  // An empty file name only logs a message, whereas a path that can't be opened is fatal.
  options.write_usage_report("", true);
  EXPECT_TRUE(log.contains("Bad usage filename when logging params for "));
  EXPECT_FATAL(options.write_usage_report(folder / "none/usage.csv", false), "Can't open output file ");
}

}  // namespace
