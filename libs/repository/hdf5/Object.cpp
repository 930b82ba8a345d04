/*
 * Releases HDF5 identifiers, and reads and writes the attributes of an open object. Every write
 * ends in `add_attribute`, directly for a new attribute or through `replace_attribute`. A read
 * checks the stored type and the number of values before it allocates memory and lets the library
 * convert.
 */
#include "repository/hdf5/Object.h"

#include "repository/hdf5/C_Library.h"

namespace velmora::h5 {
namespace {

// Attributes are small by design; more values than this mean a damaged size.
constexpr hssize_t max_attribute_values = 1 << 24;

void add_attribute(hid_t object, const std::string& name, hid_t type, const Handle& space, const void* values) {
  Handle attribute = acquire(H5Acreate2, object, name.c_str(), type, space.id(), H5P_DEFAULT, H5P_DEFAULT);
  // An empty span may come with a null pointer, and has nothing to write.
  if (call(H5Sget_simple_extent_npoints, space.id()) > 0) call(H5Awrite, attribute.id(), type, values);
  attribute.close();
}

void replace_attribute(hid_t object, const std::string& name, hid_t type, const Handle& space, const void* values) {
  // The old attribute is deleted and not overwritten, since its type and size were fixed when it
  // was created.
  if (call(H5Aexists, object, name.c_str()) > 0) call(H5Adelete, object, name.c_str());
  add_attribute(object, name, type, space, values);
}

}  // namespace

Handle::~Handle() {
  if (id_ == none) return;
  // A destructor can't throw, so a failure is dropped here; callers who need to know of it use
  // `close` first.
  const Silence silence;
  H5Idec_ref(id_);
}

void Handle::close() {
  // The identifier is given up before the call, so that the destructor doesn't release it again if
  // the call throws. A second `close` does nothing.
  if (id_ != none) call(H5Idec_ref, std::exchange(id_, none));
}

bool Object::has_attribute(const std::string& name) const { return call(H5Aexists, id(), name.c_str()) > 0; }

template <Number T>
std::vector<T> Object::read_attribute(const std::string& name) const {
  const Handle attribute = acquire(H5Aopen, id(), name.c_str(), H5P_DEFAULT);
  require_numbers(acquire(H5Aget_type, attribute.id()));
  const hssize_t count = call(H5Sget_simple_extent_npoints, acquire(H5Aget_space, attribute.id()).id());
  if (count > max_attribute_values) throw Error("the attribute claims " + std::to_string(count) + " values");
  std::vector<T> values(count);
  if (count > 0) call(H5Aread, attribute.id(), native_type(type_of<T>), values.data());
  return values;
}

template <Number T>
void Object::create_attribute(const std::string& name, T value) {
  add_attribute(id(), name, native_type(type_of<T>), acquire(H5Screate, H5S_SCALAR), &value);
}

template <Number T>
void Object::set_attribute(const std::string& name, std::span<const T> values) {
  replace_attribute(id(), name, native_type(type_of<T>), make_space({values.size()}), values.data());
}

void Object::set_attribute(const std::string& name, const std::string& text) {
  const Handle type = acquire(H5Tcopy, H5T_C_S1);
  // One byte more for the terminator: "abc" takes 4. An empty text takes 1, as the library refuses
  // a size of 0.
  call(H5Tset_size, type.id(), text.size() + 1);
  replace_attribute(id(), name, type.id(), acquire(H5Screate, H5S_SCALAR), text.c_str());
}

// The templates' bodies are only in this source, so a type that is added to `Number` needs a line
// below to link.
#define INSTANTIATE(T)                                                      \
  template std::vector<T> Object::read_attribute(const std::string&) const; \
  template void Object::create_attribute(const std::string&, T);            \
  template void Object::set_attribute(const std::string&, std::span<const T>)
INSTANTIATE(float);
INSTANTIATE(int);
INSTANTIATE(unsigned);
INSTANTIATE(unsigned long);

}  // namespace velmora::h5
