#pragma once

#include <filesystem>

// Writes the small city with everything that `load` can read switched on.
void write_model(const std::filesystem::path& folder);
