#pragma once

// Included by generated code only: how the mapper gets from a row of a query to a record.
//
// The mapper's own way of fetching a row is slow, and takes any text for a number. So its three kinds of query result
// read the values here.

#include <cstdint>
#include <limits>
#include <string>

#include <odb/nullable.hxx>
#include <odb/sqlite/database.hxx>
#include <odb/sqlite/no-id-object-result.hxx>
#include <odb/sqlite/simple-object-result.hxx>
#include <odb/sqlite/view-result.hxx>

#include "database_schema/Row_Errors.h"

namespace velmora::io {

// Copies the current row into the bound buffers. False if a text is too long for its buffer, which then knows the
// length. Throws a `Value_Fault`, with all other values in place, if a column of numbers holds something else.
bool fetch_row(sqlite3_stmt* statement, const odb::sqlite::binding& columns);

[[noreturn]] void refuse_wide_value(const char* column, long long value);
[[noreturn]] void refuse_missing_row(const char* column, const char* statement, const std::string& key);

// Fills an integer member, or the key of a reference, from its column. An unsigned one takes negative values too: files
// use -1 for "none".
template <class Member>
void read_narrow(Member& member, const char* column, long long value, bool is_null) {
  if (is_null) value = 0;
  if constexpr (sizeof(Member) < sizeof(value))
    if (value < std::numeric_limits<std::int32_t>::min() || value > std::numeric_limits<Member>::max())
      refuse_wide_value(column, value);
  member = static_cast<Member>(value);
}

template <class Value>
void read_narrow(odb::nullable<Value>& member, const char* column, long long value, bool is_null) {
  if (is_null) return member.reset();
  Value present;
  read_narrow(present, column, value, false);
  member = present;
}

// Loads the row that `column` refers to.
template <class Record, class Key>
auto load_reference(odb::sqlite::database& database, const char* column, const Key& key) {
  if (auto found = database.find<Record>(key)) return found;
  refuse_missing_row(column, odb::object_traits_impl<Record, odb::id_sqlite>::find_statement, text_of_key(key));
}

// Fetches the row of a statement that looks for `key`, as `statement.fetch()` does.
template <class Key>
auto fetch_found(odb::sqlite::select_statement& statement, const odb::sqlite::binding& columns, const Key& key) {
  using odb::sqlite::select_statement;
  if (!statement.next()) return select_statement::no_data;
  const bool has_room = naming_row(
      statement.handle(), [&] { return key; }, [&] { return fetch_row(statement.handle(), columns); });
  return has_room ? select_statement::success : select_statement::truncated;
}

// The row of a container's table that `select` has reached, for the record whose key is bound to `owner`.
std::string name_of_element(sqlite3_stmt* select, const odb::sqlite::binding& owner);

// `read()`, which converts the row that the statements of a container have reached.
template <class Statements, class Read>
void naming_element(Statements& statements, Read read) {
  sqlite3_stmt* const select = statements.select_statement().handle();
  naming_row(
      select, [&] { return name_of_element(select, statements.id_binding()); }, read);
}

template <class Base>
class Fetching_Result : public Base {
 public:
  using Statements = typename Base::statements_type;

  Fetching_Result(const odb::sqlite::query_base& query,
                  const odb::details::shared_ptr<odb::sqlite::select_statement>& select, Statements& statements,
                  const odb::schema_version_migration* version)
      : Base(query, select, statements, version), select_(select->handle()), statements_(statements) {}

 protected:
  auto& image() { return statements_.image(); }
  sqlite3_stmt* select() const { return select_; }

  // Brings the current row into the image. Traits are those of the record or view.
  template <class Traits>
  void fetch() {
    if (image().version != image_version()) bind<Traits>();
    if (fetch_row(select_, binding())) return;
    if (Traits::grow(image(), truncated())) ++image().version;
    bind<Traits>();
    fetch_row(select_, binding());
  }

 private:
  static constexpr bool is_view = requires(Statements & statements) { statements.image_binding(); };

  auto& binding() {
    if constexpr (is_view)
      return statements_.image_binding();
    else
      return statements_.select_image_binding();
  }

  bool* truncated() {
    if constexpr (is_view)
      return statements_.image_truncated();
    else
      return statements_.select_image_truncated();
  }

  std::size_t image_version() const {
    if constexpr (is_view)
      return statements_.image_version();
    else
      return statements_.select_image_version();
  }

  // Points the columns to the image's buffers, which have grown or moved.
  template <class Traits>
  void bind() {
    if constexpr (is_view) {
      Traits::bind(binding().bind, image());
      statements_.image_version(image().version);
    } else {
      Traits::bind(binding().bind, image(), odb::sqlite::statement_select);
      statements_.select_image_version(image().version);
    }
    ++binding().version;
  }

  sqlite3_stmt* select_;
  Statements& statements_;
};

template <class Record, class Base = odb::sqlite::object_result_impl<Record>>
class Keyed_Result final : public Fetching_Result<Base> {
 public:
  using Fetching_Result<Base>::Fetching_Result;

  void load(Record& record, bool needs_fetch) override {
    naming([&] {
      if (needs_fetch) this->template fetch<Traits>();
      Base::load(record, false);
    });
  }

  typename Base::id_type load_id() override {
    return naming([&] {
      this->template fetch<Traits>();
      return Traits::id(this->image());
    });
  }

 private:
  using Traits = typename Base::object_traits;

  template <class Step>
  auto naming(Step step) {
    return naming_row(
        this->select(), [&] { return Traits::id(this->image()); }, step);
  }
};

template <class Record, class Base, class Traits>
class Plain_Result final : public Fetching_Result<Base> {
 public:
  using Fetching_Result<Base>::Fetching_Result;

  void load(Record& record) override {
    const auto no_key = [] { return std::string(); };
    naming_row(this->select(), no_key, [&] {
      this->template fetch<Traits>();
      Traits::init(record, this->image(), &this->db_);
    });
  }
};

template <class Record>
using Keyless_Result = Plain_Result<Record, odb::sqlite::no_id_object_result_impl<Record>,
                                    odb::object_traits_impl<Record, odb::id_sqlite>>;

template <class Record>
using View_Result =
    Plain_Result<Record, odb::sqlite::view_result_impl<Record>, odb::view_traits_impl<Record, odb::id_sqlite>>;

}  // namespace velmora::io
