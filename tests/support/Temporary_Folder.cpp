/*
 * Creates uniquely named folders for tests, fills them with files and removes them again.
 */
#include "support/Temporary_Folder.h"

#include <cerrno>
#include <cstdlib>
#include <fstream>
#include <sstream>
#include <system_error>

namespace support {

Temporary_Folder::Temporary_Folder() {
  // Has to be a mutable string, as mkdtemp writes the final name over the X's.
  std::string name = std::filesystem::temp_directory_path() / "quendar-XXXXXX";
  if (!mkdtemp(name.data())) throw std::system_error(errno, std::generic_category(), name);
  path_ = name;
}

Temporary_Folder::~Temporary_Folder() {
  // Takes the error code because an exception leaving a destructor would end the program.
  std::error_code ignored;
  std::filesystem::remove_all(path_, ignored);
}

std::filesystem::path Temporary_Folder::write(const std::filesystem::path& name, std::string_view text) const {
  const auto file = path_ / name;
  std::filesystem::create_directories(file.parent_path());
  // The temporary stream closes at the end of this statement, so the text is written out before
  // the path is returned.
  std::ofstream(file, std::ios::binary) << text;
  return file;
}

std::string read_file(const std::filesystem::path& file) {
  std::ostringstream text;
  text << std::ifstream(file, std::ios::binary).rdbuf();
  return text.str();
}

}  // namespace support
