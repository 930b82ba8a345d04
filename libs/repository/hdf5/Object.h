#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

// A thin owning layer over the HDF5 C library. Every failure is an `Error`; the library itself prints nothing.
namespace velmora::h5 {

class Error : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// The numbers that can be stored. Reading converts from whatever numbers the file holds.
template <class T>
concept Number =
    std::same_as<T, float> || std::same_as<T, int> || std::same_as<T, unsigned> || std::same_as<T, unsigned long>;

enum class Type { float32, int32, uint32, uint64 };

template <Number T>
constexpr Type type_of = std::same_as<T, float>      ? Type::float32
                         : std::same_as<T, int>      ? Type::int32
                         : std::same_as<T, unsigned> ? Type::uint32
                                                     : Type::uint64;

// Owns one HDF5 identifier of any kind.
class Handle {
 public:
  Handle() = default;
  explicit Handle(std::int64_t id) : id_(id) {}
  Handle(Handle&& other) noexcept : id_(std::exchange(other.id_, none)) {}
  Handle& operator=(Handle other) noexcept {
    std::swap(id_, other.id_);
    return *this;
  }
  ~Handle();

  std::int64_t id() const { return id_; }

  // Releases the identifier now and, unlike the destructor, reports when buffered data could not be written.
  void close();

 private:
  static constexpr std::int64_t none = -1;
  std::int64_t id_ = none;
};

// An open group or data set, as the bearer of attributes.
class Object {
 public:
  explicit Object(Handle handle) : handle_(std::move(handle)) {}

  bool has_attribute(const std::string& name) const;

  // All values of a numeric attribute of any shape.
  template <Number T>
  std::vector<T> read_attribute(const std::string& name) const;

  // Adds a single value; an error if the attribute exists.
  template <Number T>
  void create_attribute(const std::string& name, T value);

  // Adds or replaces a one-dimensional attribute.
  template <Number T>
  void set_attribute(const std::string& name, std::span<const T> values);

  // Adds or replaces a fixed-length, null-terminated text.
  void set_attribute(const std::string& name, const std::string& text);

  // See `Handle::close`.
  void close() { handle_.close(); }

 protected:
  std::int64_t id() const { return handle_.id(); }

 private:
  Handle handle_;
};

}  // namespace velmora::h5
