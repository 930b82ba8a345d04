/*
 * Creates, reads and writes one HDF5 file with float tables under "/data" and integer lookups
 * under "/lookup". createFile or openFile comes first and sets the shape and the table index that
 * later calls rely on. Reads go through file() and writes through writableFile(), which reopens a
 * file that was opened for reading only. Table data then passes through openDataset, which keeps
 * one table open from call to call, so closeFile has to close that table before the file. Numbers
 * that count from 1 become positions from 0 on the way to HDF5.
 */
#include "omx-cpp/OMXMatrix.h"

#include <array>
#include <ctime>
#include <utility>

#include "core/Error_Context.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Side_By_Side.h"
#include "omx-cpp/Build_Information.h"

namespace h5 = velmora::h5;
using velmora::Log;

// Runs the statement; a failure of the HDF5 layer is logged and becomes a fatal error with the given message. That a
// disk is full is for the user to know too.
#define OR_FATAL(statement, message)                       \
  do {                                                     \
    try {                                                  \
      statement;                                           \
    } catch (const h5::No_Room& error) {                   \
      THROW_FATAL_ERROR(message << ": " << error.what());  \
    } catch (const h5::Error& error) {                     \
      Log::errorStream() << "HDF5 says: " << error.what(); \
      THROW_FATAL_ERROR(message);                          \
    }                                                      \
  } while (false)

namespace {

// Logs the known tables before the fatal error, so that a misspelt name can be compared with them.
// The map sorts them by name, so their numbers may appear out of order.
[[noreturn]] void TableNotFoundError(const std::string& table, const std::string& file_name,
                                     const std::map<std::string, int>& table_index) {
  Log::errorStream() << "Trying to open table " << table << " that does not exist in OMX file " << file_name;
  Log::error("Available tables:");
  for (const auto& [name, index] : table_index) Log::errorStream() << "Table " << index << ": " << name;
  const velmora::Error_Context context(file_name + " has no table " + table);
  THROW_FATAL_ERROR("Exiting VELMORA");
}

std::string lookup_path(const std::string& name) { return "/lookup/" + name; }

// A number below 1 wraps around to a position that no table has.
std::uint64_t position_of(int number) { return static_cast<std::uint64_t>(number) - 1; }

h5::Shape shape_of(std::int64_t rows, std::int64_t cols) {
  return {static_cast<std::uint64_t>(rows), static_cast<std::uint64_t>(cols)};
}

// ctime_r needs room for at least 26 characters, and the text it gives ends with a newline, which
// is kept.
std::string current_time_text() {
  const std::time_t now = std::time(nullptr);
  char text[26];
  return ctime_r(&now, text);
}

}  // namespace

// ROOT passes unchanged so that the attribute methods can address the file itself as well as a
// table: "AUTO" becomes "/data/AUTO", "/" stays "/".
std::string OMXMatrix::_tName(const std::string& table) { return table == ROOT ? table : "/data/" + table; }

void OMXMatrix::createFile(int tables, int rows, int cols, const std::vector<std::string>& table_names,
                           const std::string& file_name, const std::string& lookup_name, int deflate_level,
                           float fill_value) {
  // Comes before the members change, as its error messages still need the old file's name.
  closeFile();
  file_name_ = file_name;
  rows_ = rows;
  cols_ = cols;
  // Only what getTables reports; the tables made are those in `table_names`.
  table_count_ = tables;
  // Stays empty for a created file, so getTableName finds no names until the file is opened again.
  table_names_.clear();
  table_index_.clear();

  OR_FATAL(openAs(h5::File::truncate), "OMX: Could not create file " << file_name_);
  writeAttributeString("OMX_VERSION", "0.2", ROOT);
  writeAttributeString("OMX_CREATED_WITH", "VELMORA C++ OMX", ROOT);
  writeAttributeInt("SHAPE", std::array{rows, cols}, ROOT);
  for (const char* group : {"/data", "/lookup"})
    OR_FATAL(file().create_group(group, true), "OMX: Error creating group " << group << " in file " << file_name_);
  init_tables(table_names, lookup_name, deflate_level, fill_value);
}

void OMXMatrix::init_tables(const std::vector<std::string>& table_names, const std::string& lookup_name,
                            int deflate_level, float fill_value) {
  const auto create = [&](const std::string& path, h5::Type type, const h5::Shape& shape, const h5::Shape& chunk,
                          float fill) {
    OR_FATAL(file().create_data_set(path, {type, shape, shape, chunk, deflate_level, fill}).close(),
             "OMX: Error creating dataset " << path << " in file " << file_name_);
  };
  int index = 0;
  for (const std::string& name : table_names) {
    // Each row is a chunk of its own. writeTable depends on this, as it stores one packed chunk
    // for each row.
    create(_tName(name), h5::Type::float32, shape_of(rows_, cols_), shape_of(1, cols_), fill_value);
    table_index_[name] = ++index;
  }
  const h5::Shape one_for_each_row = {static_cast<std::uint64_t>(rows_)};
  create(lookup_path(lookup_name), h5::Type::int32, one_for_each_row, one_for_each_row, 0);
  // The lookup is numbered after the tables: with two tables it gets 3. emplace keeps the number
  // of a table that has the same name. As the lookup is not under "/data", openDataset's second
  // test still turns its name away.
  table_index_.emplace(lookup_name, ++index);
  // Permits writeMapping for this lookup until closeFile resets it.
  created_lookup_ = lookup_name;
}

void OMXMatrix::openFile(const std::filesystem::path& path) {
  closeFile();
  file_name_ = path.string();
  OR_FATAL(openAs(h5::File::read_only), "OMX: Can't find or open file " << path);
  readShape();
  readTableNames();
}

void OMXMatrix::openFile() { openFile(std::filesystem::path(file_name_)); }

void OMXMatrix::readShape() {
  const std::filesystem::path path = file_name_;
  std::vector<int> shape;
  OR_FATAL(shape = file().object(ROOT).read_attribute<int>("SHAPE"),
           "OMX: " << path << " doesn't have SHAPE attribute");
  // Negative sizes must not get through: shape_of and the buffers sized by rows_ or cols_ would
  // turn them into huge unsigned numbers. Zero is accepted.
  if (shape.size() != 2 || shape[0] < 0 || shape[1] < 0)
    THROW_FATAL_ERROR("OMX: The SHAPE attribute of " << path << " is not a number of rows and a number of columns");
  rows_ = shape[0];
  cols_ = shape[1];
}

void OMXMatrix::readTableNames() {
  OR_FATAL(table_names_ = file().names_in("/data"), "OMX: Couldn't list the tables in file " << file_name_);
  table_count_ = 0;
  table_index_.clear();
  // Numbers follow the order of names_in, so table n is table_names_[n - 1], as getTableName
  // expects. Nothing ties this order to the one in which createFile numbered the tables.
  for (const std::string& name : table_names_) table_index_[name] = ++table_count_;
}

void OMXMatrix::closeFile() {
  // Taking the file out of the member first leaves this object closed even if a step below fails.
  // The file itself lives on in `closing` until its table is closed. With nothing open, the call
  // does nothing.
  std::optional<h5::File> closing = std::exchange(file_, std::nullopt);
  created_lookup_.reset();
  closeDataset();
  if (closing) OR_FATAL(closing->close(), "OMX: Couldn't finish writing file " << file_name_);
}

// Callers run closeFile first, as emplace would destroy a file still open without reporting a
// failed write. If opening throws, file_ is left empty, and file() reports that at the next use.
void OMXMatrix::openAs(h5::File::Mode mode) {
  file_.emplace(file_name_, mode);
  writable_ = mode != h5::File::read_only;
}

h5::File& OMXMatrix::file() {
  if (!file_) THROW_FATAL_ERROR("OMX: File " << file_name_ << " is not open");
  return *file_;
}

// Reopens at most once for each openFile, as writable_ is true afterwards. The shape and the table
// index survive closeFile, so they aren't read again. It closes the open table too, which makes a
// reference from openDataset invalid: call this first. A file that isn't open at all ends in the
// fatal error of file().
h5::File& OMXMatrix::writableFile() {
  if (file_ && !writable_) {
    closeFile();
    OR_FATAL(openAs(h5::File::read_write), "OMX: Can't find or open file " << std::filesystem::path(file_name_));
  }
  return file();
}

// The reference holds until another table is asked for or the file is closed. Asking for the same
// table again skips the checks, which is why going table by table is fast.
h5::Data_Set& OMXMatrix::openDataset(const std::string& table) {
  if (open_table_ && open_table_name_ == table) return *open_table_;
  closeDataset();
  // The index alone isn't enough, since after createFile it also holds the lookup's name.
  if (!table_index_.contains(table) || !file().exists(_tName(table)))
    TableNotFoundError(table, file_name_, table_index_);
  h5::Data_Set opened = file().data_set(_tName(table));
  // Rows and columns are transferred by rows_ and cols_, so a table of another shape is refused
  // before it becomes the open one.
  if (opened.shape() != shape_of(rows_, cols_))
    THROW_FATAL_ERROR("OMX: Table " << table << " in file " << file_name_ << " doesn't have the " << rows_
                                    << " rows and " << cols_ << " columns of the SHAPE attribute");
  open_table_name_ = table;
  return open_table_.emplace(std::move(opened));
}

void OMXMatrix::closeDataset() {
  if (!open_table_) return;
  // The member is emptied before the close, so a failed close isn't tried again. The message needs
  // the old name, so openDataset replaces open_table_name_ only after this call.
  OR_FATAL(std::exchange(open_table_, std::nullopt)->close(),
           "OMX: writing table " << open_table_name_ << " in file " << file_name_);
}

std::string OMXMatrix::getTableName(int index) const {
  // Number 0 wraps to the largest 64-bit value, so this single comparison rejects numbers that are
  // too low as well as too high.
  return position_of(index) < table_names_.size() ? table_names_[position_of(index)] : "";
}

void OMXMatrix::requireRoom(int tables) {
  // Counts the values uncompressed: 2 tables of 1000 by 1000 need 8,000,000 bytes.
  const std::uint64_t bytes = tables * h5::element_count(shape_of(rows_, cols_)) * sizeof(float);
  OR_FATAL(writableFile().require_room(bytes), "OMX: writing tables in file " << file_name_);
}

void OMXMatrix::writeRow(const std::string& table, int row, std::span<const float> values) {
  // Has to precede openDataset, because reopening the file for writing would close the table just
  // opened.
  writableFile();
  OR_FATAL(openDataset(table).write({position_of(row), 0}, shape_of(1, cols_), values),
           "OMX: writing table " << table << ", row " << row << " in file " << file_name_);
}

// Works in two steps: the rows are computed and compressed side by side, then the calling thread
// alone writes them in order. HDF5 is thus used by one thread, at the price of holding the whole
// compressed table in memory.
void OMXMatrix::writeTable(const std::string& table, int deflate_level,
                           const std::function<void(int, std::span<float>)>& fill) {
  writableFile();
  // Sized beforehand, so that each thread fills only the elements of its own rows and no lock is
  // needed.
  std::vector<std::vector<unsigned char>> packed(rows_);
  const auto pack_rows = [&](std::size_t first, std::size_t end) {
    // One buffer serves all rows of a range. `fill` may find the previous row's values in it and
    // has to set every one.
    std::vector<float> values(cols_);
    for (std::size_t row = first; row < end; ++row) {
      fill(static_cast<int>(row) + 1, values);
      packed[row] = h5::pack_chunk(values, deflate_level);
    }
  };
  const auto write = [&](h5::Data_Set& data) {
    constexpr std::size_t batch = 16;
    velmora::run_side_by_side(packed.size(), batch, pack_rows);
    for (std::uint64_t row = 0; row < packed.size(); ++row) data.write_packed_chunk({row, 0}, packed[row]);
  };
  OR_FATAL(write(openDataset(table)), "OMX: writing table " << table << " in file " << file_name_);
}

void OMXMatrix::getRow(const std::string& table, int row, std::span<float> values) {
  readBlock(table, ", subrow ", row, {position_of(row), 0}, shape_of(1, cols_), values);
}

// As each row is a chunk in files from createFile, a column touches as many chunks as there are
// rows, while getRow touches one.
void OMXMatrix::getCol(const std::string& table, int col, std::span<float> values) {
  readBlock(table, ", subcol ", col, {0, position_of(col)}, shape_of(rows_, 1), values);
}

void OMXMatrix::readBlock(const std::string& table, const char* kind, int index, const h5::Shape& start,
                          const h5::Shape& extents, std::span<float> values) {
  const auto read = [&](h5::Data_Set& data) {
    // Tested before reading, so that a row or column outside the table is reported by its number.
    // `kind` and `index` serve only the messages.
    if (!data.contains(start, extents))
      THROW_FATAL_ERROR("OMX: Couldn't select DATA subregion for table " << table << kind << index << " in file "
                                                                         << file_name_);
    data.read(start, extents, values);
  };
  OR_FATAL(read(openDataset(table)),
           "OMX: Couldn't read table " << table << kind << index << " in file " << file_name_);
}

// A lookup that is absent gives an empty optional, but one that can't be read as rows_ integers is
// fatal, whereas getMappings leaves it out.
std::optional<std::vector<int>> OMXMatrix::getMapping(const std::string& lookup_name) {
  std::optional<std::vector<int>> values;
  const auto read = [&] {
    if (!file().exists(lookup_path(lookup_name))) return;
    values.emplace(rows_);
    file().data_set(lookup_path(lookup_name)).read<int>({0}, {values->size()}, *values);
  };
  OR_FATAL(read(), "OMX: reading map " << lookup_name << " in file " << file_name_);
  return values;
}

std::map<std::string, std::vector<int>> OMXMatrix::getMappings() {
  std::map<std::string, std::vector<int>> mappings;
  if (!file().exists("/lookup")) return mappings;
  for (const std::string& name : file().names_in("/lookup")) {
    std::vector<int> values(rows_);
    // Caught for each lookup separately, so that one that doesn't fit leaves the others in the
    // result.
    try {
      file().data_set(lookup_path(name)).read<int>({0}, {values.size()}, values);
      mappings[name] = std::move(values);
    } catch (const h5::Error&) {
      // It holds texts, or has another size.
    }
  }
  return mappings;
}

void OMXMatrix::writeMapping(const std::string& lookup_name, const std::vector<int>& values) {
  if (std::ssize(values) != rows_)
    THROW_FATAL_ERROR("OMX: mapping dimension: " << values.size() << "   does not equal matrix dimension:" << rows_
                                                 << " in file " << file_name_);
  const auto write = [&] {
    // Thrown as an HDF5 error so that OR_FATAL adds the names of lookup and file. After openFile
    // created_lookup_ is empty, which differs from every name, so writing is refused.
    if (created_lookup_ != lookup_name) throw h5::Error("only the lookup of a file just created can be written");
    h5::Data_Set lookup = file().data_set(lookup_path(lookup_name));
    lookup.write<int>({0}, {values.size()}, values);
    // Closed explicitly, so that a failure to store the values surfaces inside OR_FATAL.
    lookup.close();
  };
  OR_FATAL(write(), "OMX: writing map " << lookup_name << " in file " << file_name_);
}

template <class Value>
void OMXMatrix::writeAttribute(const std::string& name, const Value& value, const std::string& table) {
  OR_FATAL(writableFile().object(_tName(table)).set_attribute(name, value),
           "OMX: writing attribute " << name << " of " << table << " in file " << file_name_);
}

void OMXMatrix::writeAttributeString(const std::string& name, const std::string& value, const std::string& table) {
  writeAttribute(name, value, table);
}

void OMXMatrix::writeAttributeInt(const std::string& name, std::span<const int> values, const std::string& table) {
  writeAttribute(name, values, table);
}

void OMXMatrix::writeAttributeFloat(const std::string& name, std::span<const float> values, const std::string& table) {
  writeAttribute(name, values, table);
}

template <class T>
std::vector<T> OMXMatrix::getAttribute(const std::string& name, std::size_t count, const std::string& table) {
  std::vector<T> values;
  // A missing table or an unsuitable type gives this message too; the log line from OR_FATAL tells
  // the actual reason.
  OR_FATAL(values = file().object(_tName(table)).read_attribute<T>(name),
           "OMX: " << file_name_ << " doesn't have " << name << " attribute");
  // Callers can index the result up to `count` without a test of their own.
  if (values.size() != count)
    THROW_FATAL_ERROR("OMX: The " << name << " attribute in file " << file_name_ << " has " << values.size()
                                  << " values, not " << count);
  return values;
}

std::vector<int> OMXMatrix::getAttributeInt(const std::string& name, std::size_t count, const std::string& table) {
  return getAttribute<int>(name, count, table);
}

std::vector<float> OMXMatrix::getAttributeFloat(const std::string& name, std::size_t count, const std::string& table) {
  return getAttribute<float>(name, count, table);
}

// Needs an open file, which is reopened for writing if necessary. Each call also prints the
// compile date and time, as build_information does so.
void OMXMatrix::pushMetadata(float skim_averaging_factor) {
  const Build_Information build = build_information();
  writeAttributeString("VELMORA GIT_COMMIT_HASH", build.commit, ROOT);
  writeAttributeString("VELMORA GIT_BRANCH", build.branch, ROOT);
  writeAttributeString("VELMORA BUILD_TYPE_STR", build.type, ROOT);
  writeAttributeString("VELMORA BUILD_TIME", build.time, ROOT);
  writeAttributeString("VELMORA DEPS_HASH", build.dependencies, ROOT);
  writeAttributeString("VELMORA Run Date & Time", current_time_text(), ROOT);
  writeAttributeFloat("skim_averaging_factor", std::array{skim_averaging_factor}, ROOT);
  writeAttributeString("Original Path", file_name_, ROOT);
}

// There are three outcomes: false for a file that isn't HDF5, true for HDF5 with an OMX_VERSION
// attribute, whatever its value, and a fatal error for other HDF5 files. The file is opened as a
// temporary, so it is closed again before the result is judged.
bool isOMX(const std::filesystem::path& path) {
  if (!h5::File::is_hdf5(path)) return false;
  bool has_version = false;
  OR_FATAL(has_version = h5::File(path, h5::File::read_only).object(OMXMatrix::ROOT).has_attribute("OMX_VERSION"),
           "OMX: Can't find or open file " << path);
  if (!has_version) THROW_FATAL_ERROR("OMX: " << path.string() << " is HDF5, but is not a valid OMX file.");
  return true;
}
