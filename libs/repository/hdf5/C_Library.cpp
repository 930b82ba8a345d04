/*
 * Turns failures of the HDF5 C library into exceptions and converts number types and shapes for
 * it. `Silence` only detaches the handler that prints errors; the library still fills its error
 * stack, from which `throw_last_error` takes its text.
 */
#include "repository/hdf5/C_Library.h"

#include <algorithm>
#include <string>
#include <type_traits>

namespace velmora::h5 {

static_assert(std::is_same_v<hid_t, std::int64_t>);

Silence::Silence() {
  H5Eget_auto2(H5E_DEFAULT, &handler_, &handler_data_);
  H5Eset_auto2(H5E_DEFAULT, nullptr, nullptr);
}

Silence::~Silence() { H5Eset_auto2(H5E_DEFAULT, handler_, handler_data_); }

void throw_last_error() {
  // The outermost entry of the stack says what failed, the innermost says why.
  struct Ends {
    const char* outermost = nullptr;
    const char* innermost = nullptr;
  } ends;
  // The walk meets the outermost entry first, and each later one overwrites `innermost`, so the
  // last stays; a single entry leaves it null.
  const auto note = [](unsigned, const H5E_error2_t* entry, void* data) -> herr_t {
    auto& found = *static_cast<Ends*>(data);
    (found.outermost ? found.innermost : found.outermost) = entry->desc;
    return 0;
  };
  H5Ewalk2(H5E_DEFAULT, H5E_WALK_DOWNWARD, note, &ends);
  std::string text = ends.outermost ? ends.outermost : "the HDF5 library failed";
  if (ends.innermost) text += std::string(": ") + ends.innermost;
  throw Error(text);
}

hid_t native_type(Type type) {
  // Indexed by the value of `Type`, so the order must match its enumerators.
  const hid_t types[] = {H5T_NATIVE_FLOAT, H5T_NATIVE_INT, H5T_NATIVE_UINT, H5T_NATIVE_ULONG};
  return types[static_cast<int>(type)];
}

void require_numbers(const Handle& stored_type) {
  const hid_t plain[] = {H5T_IEEE_F32LE, H5T_STD_I32LE,  H5T_IEEE_F64LE, H5T_STD_I64LE, H5T_STD_U32LE,
                         H5T_STD_U64LE,  H5T_STD_I16LE,  H5T_STD_U16LE,  H5T_STD_I8LE,  H5T_STD_U8LE,
                         H5T_IEEE_F32BE, H5T_IEEE_F64BE, H5T_STD_I32BE,  H5T_STD_I64BE, H5T_STD_U32BE,
                         H5T_STD_U64BE,  H5T_STD_I16BE,  H5T_STD_U16BE,  H5T_STD_I8BE,  H5T_STD_U8BE};
  // Either byte order passes; strings, compounds and the like match no entry.
  if (std::ranges::none_of(plain, [&](hid_t type) { return call(H5Tequal, stored_type.id(), type) > 0; }))
    throw Error("the values are not plain numbers");
}

Handle make_space(const Shape& shape) {
  // Without maximum extents the space is fixed at this size.
  return acquire(H5Screate_simple, static_cast<int>(shape.size()), extents_of(shape).data(), nullptr);
}

Shape shape_of(const Handle& space) {
  // A scalar has rank 0 and gives an empty shape.
  std::vector<hsize_t> extents(call(H5Sget_simple_extent_ndims, space.id()));
  call(H5Sget_simple_extent_dims, space.id(), extents.data(), nullptr);
  return {extents.begin(), extents.end()};
}

}  // namespace velmora::h5
