/*
 * Runs File_Reader over small texts and over paths it cannot read, and compares the records it
 * returns or the message it fails with.
 */
#include "repository/File_Reader.h"

#include <gmock/gmock.h>

#include "support/Log_Capture.h"
#include "support/Temporary_Folder.h"

namespace File_IO {
namespace {

TEST(FileReader, SplitsLinesIntoFields) {
  using Lines = std::vector<std::vector<std::string>>;
  struct Case {
    const char* why;
    const char* text;
    Lines lines;
  };
  const support::Temporary_Folder folder;
  // A line has one field more than it has delimiters, so the three in ",\t," leave four empty
  // fields.
  for (const auto& [why, text, lines] : std::initializer_list<Case>{
           {"every delimiter ends a field", "a,,b\n,\t,", {{"a", "", "b"}, {"", "", "", ""}}},
           {"a final line end adds no record", "a\nb\n", {{"a"}, {"b"}}},
           {"an empty line is a record", "a\n\nb", {{"a"}, {""}, {"b"}}},
           {"one carriage return belongs to the line end", "a\rb\r\nc\r\r\n", {{"a\rb"}, {"c\r"}}},
           {"an empty file", "", {}},
       }) {
    Lines read;
    for (File_Reader reader(folder.write("list.txt", text), ",\t"); reader.Read();) read.push_back(reader.fields());
    EXPECT_EQ(read, lines) << why;
  }
}

TEST(FileReader, RefusesWhatIsNoReadableFile) {
  const support::Temporary_Folder folder;
  // The message escapes the quotes within the name, so a name with quotes can still be told from
  // the text around it.
  EXPECT_FATAL(File_Reader("no \"such\" file", ","), R"(file '"no \"such\" file"' could not be opened)");
  EXPECT_FATAL(File_Reader(folder.path(), ","), "could not be opened");
  // On Linux this file can be opened, but a read at address 0 fails, so the error has to come from
  // Read() and not from the constructor.
  EXPECT_FATAL(File_Reader("/proc/self/mem", ",").Read(), "could not be read");
}

}  // namespace
}  // namespace File_IO
