/*
 * Splits a text file into fields, one line for each call of Read, whose result stays in the reader
 * until the next line replaces it.
 */
#include "repository/File_Reader.h"

#include <system_error>
#include <utility>

#include "core/Fatal_Error.h"

namespace File_IO {

std::istream& cross_getline(std::istream& stream, std::string& line, char delimiter) {
  if (std::getline(stream, line, delimiter) && line.ends_with('\r')) line.pop_back();
  return stream;
}

File_Reader::File_Reader(const std::filesystem::path& path, std::string delimiters)
    : path_(path), delimiters_(std::move(delimiters)), stream_(path) {
  std::error_code ignored;
  if (!stream_ || std::filesystem::is_directory(path, ignored))
    THROW_FATAL_ERROR("file '" << path << "' could not be opened");
}

bool File_Reader::Read() {
  std::string line;
  if (!cross_getline(stream_, line)) {
    if (stream_.bad()) THROW_FATAL_ERROR("file '" << path_ << "' could not be read");
    return false;
  }
  // Cleared only after a line was read, so the last fields outlive the end of the file. "a,,b"
  // gives three fields, the middle one empty, and an empty line gives one.
  fields_.clear();
  for (std::size_t start = 0;;) {
    const std::size_t end = line.find_first_of(delimiters_, start);
    fields_.push_back(line.substr(start, end - start));
    if (end == line.npos) return true;
    start = end + 1;
  }
}

}  // namespace File_IO
