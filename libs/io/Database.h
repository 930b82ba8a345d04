#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include <odb/database.hxx>
#include <odb/transaction.hxx>

namespace velmora::io {

// A database closes when its last owner lets go. Begin a transaction with `odb::transaction t(database->begin())`.
using Database = std::shared_ptr<odb::database>;

// The kinds of database that a model may have: the main one, then the others in the order in which they are attached.
inline constexpr std::array<const char*, 6> db_inventory = {"Supply", "Result",        "Demand",
                                                            "System", "Network_Event", "Popsyn"};

// "PREFIX-KIND.sqlite".
std::string make_name(const std::string& prefix, const std::string& kind);

// Opens the supply database of `prefix`, which may hold a folder, and attaches under its kind's name each other
// database of the model that exists. `found` gives the file of a kind that doesn't lie where the prefix says.
// Throws the mapper's error if a file can't be opened or attached.
Database open_sqlite_database(const std::string& prefix,
                              const std::map<std::string, std::filesystem::path>& found = {});

// Opens one existing file and attaches nothing. Failure is fatal.
Database open_sqlite_database_single(const std::filesystem::path& file);

// Opens or creates `file`, then drops and creates the tables of the unit `schema` in it; other units stay as they are.
// A name that no unit has gives a warning and creates no table. Failure is fatal.
Database create_sqlite_database(const std::filesystem::path& file, const std::string& schema);

// Runs `work` in a transaction of its own and commits it. Whatever fails, the commit included, nothing is stored.
void run_in_transaction(odb::database& database, const std::function<void()>& work);

// Runs `operation`, and again while the database is busy or locked, at most `limit` more times; then it is fatal.
void retry_recoverable(const std::function<void()>& operation, std::uint16_t limit);

}  // namespace velmora::io
