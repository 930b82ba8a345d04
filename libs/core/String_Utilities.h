#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace velmora {

// Replaces `fields` by the runs of characters between blanks, tabs, carriage returns and commas. A NUL ends the text.
void string_split(std::vector<std::string>& fields, std::string_view text);

// The same, cut or filled up with empty strings to exactly `count` fields.
void string_split(std::vector<std::string>& fields, std::string_view text, int count);

// The first `count` characters; all of them if `count` is negative or too large.
std::string left(std::string_view text, int count);

// The characters from `position` on (not the last ones). Throws std::out_of_range for a position outside the text.
std::string right(std::string_view text, int position);

// At most `length` characters from `start` on, all if it is negative. Throws like `right`.
std::string substring(std::string_view text, int start, int length);

// The text with its ASCII capitals made small.
std::string lower_case(std::string text);

}  // namespace velmora
