// How this folder's sources call the C library. No other code includes this header, or <hdf5.h>.
#pragma once

#include <hdf5.h>

#include <vector>

#include "repository/hdf5/Data_Set.h"
#include "repository/hdf5/Object.h"

#ifndef H5_HAVE_THREADSAFE
#error "HDF5 has to be built thread-safe: a run writes its paths beside its other files."
#endif

namespace velmora::h5 {

// Keeps the library from printing errors, and then gives a host that uses HDF5 itself its own setting back.
class Silence {
 public:
  Silence();
  ~Silence();
  Silence(const Silence&) = delete;
  Silence& operator=(const Silence&) = delete;

 private:
  H5E_auto2_t handler_ = nullptr;
  void* handler_data_ = nullptr;
};

// Throws what the library says about its last failure on this thread.
[[noreturn]] void throw_last_error();

// The result of a library function; a negative one is thrown as an `Error`.
template <class Function, class... Arguments>
auto call(Function function, Arguments... arguments) {
  const Silence silence;
  const auto result = function(arguments...);
  if (result < 0) throw_last_error();
  return result;
}

// `call` for functions that return a new identifier.
template <class Function, class... Arguments>
Handle acquire(Function function, Arguments... arguments) {
  return Handle(call(function, arguments...));
}

hid_t native_type(Type type);

// An error unless the stored type is a plain integer or IEEE number. The library trusts a type's bit positions when
// it converts, so a damaged type would make it read out of bounds.
void require_numbers(const Handle& stored_type);

// The library's own type for extents differs between its versions.
inline std::vector<hsize_t> extents_of(const Shape& shape) { return {shape.begin(), shape.end()}; }

// A dataspace that can't grow.
Handle make_space(const Shape& shape);

// The extents of a dataspace; none for a scalar.
Shape shape_of(const Handle& space);

}  // namespace velmora::h5
