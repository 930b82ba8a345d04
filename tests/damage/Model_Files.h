#pragma once

#include <filesystem>
#include <string>

inline constexpr int day_seconds = 20 * 60;

// Writes the small city with everything switched on that `load` or a day can read. Its "day.json" has the same keys as
// its "scenario.json", and runs for `day_seconds` of the morning peak. Its "keys.txt" lists every key that a scenario
// can have.
void write_model(const std::filesystem::path& folder, const std::string& flow_model);
