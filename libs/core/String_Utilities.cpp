/*
 * Splits, cuts and lowers text byte by byte, independent of the locale. The cutting functions all
 * go through `substring`, which relies on how negative numbers convert to unsigned.
 */
#include "core/String_Utilities.h"

#include <algorithm>

namespace velmora {

void string_split(std::vector<std::string>& fields, std::string_view text) {
  constexpr std::string_view separators = " \t\r,";
  text = text.substr(0, text.find('\0'));
  std::vector<std::string> found;
  for (std::size_t start = text.find_first_not_of(separators); start != text.npos;) {
    const std::size_t end = text.find_first_of(separators, start);
    // For the last field `end` is npos; the length is then larger than the rest, and substr cuts
    // it to fit.
    found.emplace_back(text.substr(start, end - start));
    start = text.find_first_not_of(separators, end);
  }
  // Assigned only now, so `text` may be a view of one of the old fields.
  fields = std::move(found);
}

void string_split(std::vector<std::string>& fields, std::string_view text, int count) {
  string_split(fields, text);
  fields.resize(std::max(count, 0));
}

std::string left(std::string_view text, int count) { return substring(text, 0, count); }

std::string right(std::string_view text, int position) { return substring(text, position, -1); }

std::string substring(std::string_view text, int start, int length) {
  // A length of -1 becomes the largest size and so takes the rest; a negative start lands beyond
  // any text, and substr throws.
  return std::string(text.substr(static_cast<std::size_t>(start), static_cast<std::size_t>(length)));
}

std::string lower_case(std::string text) {
  for (char& c : text)
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
  return text;
}

}  // namespace velmora
