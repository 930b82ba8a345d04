#include "io/Database.h"

#include <span>
#include <utility>
#include <vector>

#include <odb/schema-catalog.hxx>
#include <odb/sqlite/connection-factory.hxx>
#include <odb/sqlite/database.hxx>
#include <odb/sqlite/exceptions.hxx>

#include "core/Error_Context.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "io/Statement.h"

namespace velmora::io {
namespace {

// Long enough to outlast another process's commit, short enough that a lock which stays ends in an error.
constexpr int busy_timeout_milliseconds = 2000;

// A new row's keys are looked up all over the tables that they name. With the few pages that SQLite keeps by itself,
// most of these are read again each time.
constexpr const char* large_cache = "PRAGMA cache_size = -65536";  // in KiB

// Still a timeout, after which some callers try again.
class Locked_File final : public odb::timeout {
 public:
  explicit Locked_File(const std::string& file) : message_("another program has locked " + file) {}

  const char* what() const noexcept override { return message_.c_str(); }
  Locked_File* clone() const override { return new Locked_File(*this); }

 private:
  std::string message_;
};

// `work()`, with the file in the message if another program has locked it.
template <class Work>
auto naming_locked_file(const std::string& file, Work work) {
  try {
    return work();
  } catch (const odb::timeout&) {
    throw Locked_File(file);
  }
}

// `open()`, with the file in the message of its error.
template <class Open>
auto naming_file(const std::string& file, Open open) {
  try {
    return naming_locked_file(file, open);
  } catch (const odb::sqlite::database_exception& error) {
    throw odb::sqlite::database_exception(error.error(), error.extended_error(), error.message() + " (" + file + ')');
  }
}

struct Attachment {
  std::string kind;
  std::string file;
};

struct Connection_Settings {
  bool synchronous = true;
  bool has_large_cache = false;
  std::vector<Attachment> attachments{};
};

// Pragmas and attachments belong to a connection, so each one that the pool opens is given them.
class Connection_Pool : public odb::sqlite::connection_pool_factory {
 public:
  explicit Connection_Pool(Connection_Settings settings) : settings_(std::move(settings)) {}

 private:
  pooled_connection_ptr create() override {
    pooled_connection_ptr connection = naming_file(db_->name(), [&] { return configured(); });
    for (const auto& [kind, file] : settings_.attachments) {
      Log::debugStream() << "Attaching " << file << " as " << kind;
      naming_file(file, [&] {
        return Statement(*connection, "ATTACH DATABASE ? AS " + quoted_identifier(kind), {file}).step();
      });
    }
    return connection;
  }

  pooled_connection_ptr configured() {
    // The mapper's own pool shares one cache among connections. Then every row read takes a lock, and a connection
    // that meets another's lock waits without a time limit.
    pooled_connection_ptr connection(new (odb::details::shared) pooled_connection(*db_, SQLITE_OPEN_PRIVATECACHE));
    sqlite3_busy_timeout(connection->handle(), busy_timeout_milliseconds);
    if (!settings_.synchronous) connection->execute("PRAGMA synchronous = OFF");
    if (settings_.has_large_cache) connection->execute(large_cache);
    return connection;
  }

  Connection_Settings settings_;
};

// Connects at once, so that a file that can't be opened fails here and not at its first use.
Database open(const std::string& file, int flags, Connection_Settings settings) {
  std::unique_ptr<odb::sqlite::connection_factory> pool = std::make_unique<Connection_Pool>(std::move(settings));
  const bool foreign_keys = true;
  Database database = std::make_shared<odb::sqlite::database>(file, flags, foreign_keys, "", std::move(pool));
  database->connection();
  return database;
}

void recreate_unit(odb::database& database, const std::string& schema) {
  const odb::connection_ptr connection = database.connection();
  connection->execute("PRAGMA foreign_keys=OFF");
  odb::transaction transaction(connection->begin());
  if (odb::schema_catalog::exists(database, schema))
    odb::schema_catalog::create_schema(database, schema, true);
  else
    Log::warn(odb::unknown_schema(schema).what());
  transaction.commit();
  connection->execute("PRAGMA foreign_keys=ON");
}

}  // namespace

std::string make_name(const std::string& prefix, const std::string& kind) { return prefix + "-" + kind + ".sqlite"; }

Database open_sqlite_database(const std::string& prefix, const std::map<std::string, std::filesystem::path>& found) {
  const auto file_of = [&](const std::string& kind) {
    return found.contains(kind) ? found.at(kind).native() : make_name(prefix, kind);
  };
  Connection_Settings settings{.synchronous = false};
  for (const char* kind : std::span(db_inventory).subspan<1>()) {
    const std::string file = file_of(kind);
    Log::debug(file);
    if (std::filesystem::exists(file)) settings.attachments.push_back({kind, file});
  }
  return open(file_of(db_inventory.front()), SQLITE_OPEN_READWRITE, std::move(settings));
}

Database open_sqlite_database_single(const std::filesystem::path& file) {
  try {
    return open(file.native(), SQLITE_OPEN_READWRITE, {.synchronous = false, .has_large_cache = true});
  } catch (const odb::exception& error) {
    Log::errorStream() << "Failed to open database" << file;
    Log::error(error.what());
    const Error_Context context(error.what());
    THROW_FATAL_ERROR("Failed to open database");
  }
}

Database create_sqlite_database(const std::filesystem::path& file, const std::string& schema) {
  try {
    Database database = open(file.native(), SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, {});
    recreate_unit(*database, schema);
    return database;
  } catch (const odb::exception& error) {
    THROW_FATAL_ERROR("Exception in create_sqlite_database while creating database: " << file << "\n Exception:"
                                                                                      << error.what() << '\n');
  }
}

void run_in_transaction(odb::database& database, const std::function<void()>& work) {
  auto& file = static_cast<odb::sqlite::database&>(database);
  const odb::sqlite::connection_ptr connection = file.connection();
  try {
    naming_locked_file(file.name(), [&] {
      odb::transaction transaction(connection->begin());
      work();
      transaction.commit();
    });
  } catch (...) {
    // After a failed commit the mapper forgets the transaction, while SQLite keeps it open, with its rows and locks.
    if (!sqlite3_get_autocommit(connection->handle())) connection->execute("ROLLBACK");
    throw;
  }
}

void retry_recoverable(const std::function<void()>& operation, std::uint16_t limit) {
  for (std::uint32_t retries = 0;; ++retries) {
    try {
      return operation();
    } catch (const odb::recoverable& error) {
      if (retries >= limit)
        THROW_FATAL_ERROR("Could not recover from normally recoverable error '" << error.what() << "' after " << limit
                                                                                << " attempts.");
    }
  }
}

}  // namespace velmora::io
