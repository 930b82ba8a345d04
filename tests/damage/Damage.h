#pragma once

#include <filesystem>
#include <string>

// Breaks one thing in the model in `folder`: a value, a row, a column, a table, a key, a parameter, or a file's bytes.
// The seed alone decides what. Returns a description.
std::string damage(const std::filesystem::path& folder, unsigned seed);
