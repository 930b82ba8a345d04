/*
 * Does the logging and error handling for the table templates, turning exceptions into fatal
 * errors.
 */
#include "io/Tables.h"

#include "core/Fatal_Error.h"
#include "core/Logging.h"

namespace velmora::io::detail {

void log_reading(const std::string& label) { Log::info("Reading table: " + label); }

void fail_reading(const std::string& label, const odb::exception& error) {
  THROW_FATAL_ERROR("Encountered an error while reading '"
                    << label << "' table. Try upgrading your db.\nDB error: " << error.what() << '\n');
}

void fail_visiting(const odb::exception& error) { THROW_FATAL_ERROR(error.what()); }

// Catches whatever `write` or the transaction throws, not just database errors. The fatal error
// leaves `persist_vector` before it empties its records, which is how they survive a failure.
void write_in_transaction(odb::database& database, const std::string& label, const std::function<void()>& write) {
  try {
    run_in_transaction(database, write);
  } catch (const std::exception& error) {
    THROW_FATAL_ERROR(error.what() << ". DB error in " << label);
  } catch (...) {
    THROW_FATAL_ERROR("Unknown DB error in " << label);
  }
}

}  // namespace velmora::io::detail
