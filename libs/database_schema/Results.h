#pragma once

// Included by generated code only: the mapper's three kinds of query result, with a quicker way to fetch a row.
//
// The mapper asks SQLite for the type of every value before it asks for the value, which costs a quarter of the time
// of reading a table. These classes skip that where they can, and leave to their base each row for which a text buffer
// has to grow or has just moved.

#include <cstdint>
#include <limits>

#include <odb/nullable.hxx>
#include <odb/sqlite/no-id-object-result.hxx>
#include <odb/sqlite/simple-object-result.hxx>
#include <odb/sqlite/view-result.hxx>

namespace velmora::io {

// Copies the current row into the bound buffers. False if one of them can't take its value.
bool fetch_row(sqlite3_stmt* statement, const odb::sqlite::binding& columns);

// Throws a mapper's error that names the column and the value.
[[noreturn]] void refuse_wide_value(const char* column, long long value);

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

template <class Base>
class Fetching_Result : public Base {
 public:
  using Statements = typename Base::statements_type;

  Fetching_Result(const odb::sqlite::query_base& query,
                  const odb::details::shared_ptr<odb::sqlite::select_statement>& select, Statements& statements,
                  const odb::schema_version_migration* version)
      : Base(query, select, statements, version), select_(select->handle()), statements_(statements) {}

 protected:
  // Whether the image now holds the current row.
  bool fetch() {
    if constexpr (requires(Statements & of_view) { of_view.image_binding(); })
      return image().version == statements_.image_version() && fetch_row(select_, statements_.image_binding());
    else
      return image().version == statements_.select_image_version() &&
             fetch_row(select_, statements_.select_image_binding());
  }

  auto& image() { return statements_.image(); }

 private:
  sqlite3_stmt* select_;
  Statements& statements_;
};

template <class Record, class Base = odb::sqlite::object_result_impl<Record>>
class Keyed_Result final : public Fetching_Result<Base> {
 public:
  using Fetching_Result<Base>::Fetching_Result;

  void load(Record& record, bool needs_fetch) override { Base::load(record, needs_fetch && !this->fetch()); }

  typename Base::id_type load_id() override {
    return this->fetch() ? Base::object_traits::id(this->image()) : Base::load_id();
  }
};

template <class Record, class Base, class Traits>
class Plain_Result final : public Fetching_Result<Base> {
 public:
  using Fetching_Result<Base>::Fetching_Result;

  void load(Record& record) override {
    if (this->fetch())
      Traits::init(record, this->image(), &this->db_);
    else
      Base::load(record);
  }
};

template <class Record>
using Keyless_Result = Plain_Result<Record, odb::sqlite::no_id_object_result_impl<Record>,
                                    odb::object_traits_impl<Record, odb::id_sqlite>>;

template <class Record>
using View_Result =
    Plain_Result<Record, odb::sqlite::view_result_impl<Record>, odb::view_traits_impl<Record, odb::id_sqlite>>;

}  // namespace velmora::io
