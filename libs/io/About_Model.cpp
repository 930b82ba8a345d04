#include "io/About_Model.h"

#include <optional>

#include <odb/sqlite/exceptions.hxx>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "database_schema/Rows.h"
#include "database_schema/demand/About_Model.h"
#include "io/Statement.h"

namespace velmora::io {
namespace {

odb::connection& current_connection() { return odb::transaction::current().connection(); }

std::optional<std::string> stored_value(const std::string& name) {
  Statement query(current_connection(), "SELECT infovalue FROM About_Model WHERE infoname = ?", {name});
  return query.step() ? std::optional(query.text(0)) : std::nullopt;
}

std::string describe(const std::string& name, const std::string& value) {
  return "About_Model key " + name + " - " + value;
}

void warn_unwritable(const std::string& description, const std::exception& error) {
  Log::warnStream() << "Using a default that the database can't store (" << error.what() << "): " << description;
}

void store_default(odb::database& database, const std::string& name, const std::string& value) {
  const std::string description = describe(name, value);
  try {
    About_Model record{name, value};
    insert_row(database, record);
  } catch (const odb::recoverable& error) {
    warn_unwritable(description, error);
  } catch (const odb::sqlite::database_exception& error) {
    // CANTOPEN: the folder doesn't let SQLite create its journal. ERROR: the table is a view.
    if (error.error() == SQLITE_READONLY || error.error() == SQLITE_CANTOPEN || error.error() == SQLITE_ERROR)
      return warn_unwritable(description, error);
    THROW_FATAL_ERROR("DB error " << error.what() << ':' << error.message() << " in writing " << description);
  } catch (const std::exception& error) {
    THROW_FATAL_ERROR(error.what() << ". ERROR when writing " << description);
  } catch (...) {
    THROW_FATAL_ERROR("Some other ERROR in writing " << description);
  }
}

}  // namespace

std::string read_about_model(const Database& database, const std::string& name, const std::string& default_value) {
  if (const std::optional<std::string> value = stored_value(name)) return *value;
  store_default(*database, name, default_value);
  return default_value;
}

std::string read_about_model_tx(const Database& database, const std::string& name, const std::string& default_value) {
  std::optional<std::string> value;
  try {
    run_in_transaction(*database, [&] { value = read_about_model(database, name, default_value); });
  } catch (const odb::recoverable& error) {
    // With a value in hand it was the commit of the default that failed, because another process is reading the file.
    if (!value) throw;
    warn_unwritable(describe(name, default_value), error);
  }
  return *value;
}

// Not SQLite's own upsert: that needs a key, and the table of a freight database has none.
void write_about_model(const Database& database, const std::string& name, const std::string& value) {
  if (stored_value(name)) {
    Statement(current_connection(), "UPDATE About_Model SET infovalue = ? WHERE infoname = ?", {value, name}).step();
  } else {
    About_Model record{name, value};
    insert_row(*database, record);
  }
}

void write_about_model_tx(const Database& database, const std::string& name, const std::string& value) {
  run_in_transaction(*database, [&] { write_about_model(database, name, value); });
}

}  // namespace velmora::io
