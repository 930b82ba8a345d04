#pragma once

#include <filesystem>
#include <fstream>
#include <istream>
#include <string>
#include <vector>

namespace File_IO {

// Like std::getline, but also takes one carriage return off the end of the line.
std::istream& cross_getline(std::istream& stream, std::string& line, char delimiter = '\n');

// Reads a text file line by line and splits each line into fields.
class File_Reader {
 public:
  // Any one of `delimiters` ends a field. Fatal if the path can't be opened or is a directory.
  File_Reader(const std::filesystem::path& path, std::string delimiters);

  // Moves on to the next line; false when there is none. A final line end starts no line; a read error is fatal.
  bool Read();

  // The fields of the line last read: always one more than it has delimiters.
  const std::vector<std::string>& fields() const { return fields_; }

 private:
  std::filesystem::path path_;
  std::string delimiters_;
  std::ifstream stream_;
  std::vector<std::string> fields_;
};

// An output file that closes itself. For hosts.
using File_Writer = std::ofstream;

}  // namespace File_IO
