#pragma once

// The mapper's runtime has dynamic exception specifications, which C++17 removed. The build puts this header in front
// of every file that may use the runtime, so that the one header that has them is read without them.

#include <cstddef>
#include <exception>
#include <memory>
#include <new>
#include <stdexcept>
#include <utility>

#define throw(...)
#include <odb/details/shared-ptr/base.hxx>
#undef throw

// g++ can't follow the reference count of a query's result, and takes the release of a copy for a use after free.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wuse-after-free"
#include <odb/pointer-traits.hxx>
#pragma GCC diagnostic pop

// An absent value is left unset by the runtime, yet every copy reads it. These are the types that records use.
#include <odb/nullable.hxx>
template <>
inline odb::nullable<int>::nullable() : value_(), null_(true) {}
template <>
inline odb::nullable<long>::nullable() : value_(), null_(true) {}
template <>
inline odb::nullable<long long>::nullable() : value_(), null_(true) {}
template <>
inline odb::nullable<double>::nullable() : value_(), null_(true) {}
