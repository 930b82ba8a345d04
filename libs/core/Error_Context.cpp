/*
 * Keeps a chain of contexts per thread: each one links to the one it displaces as innermost and
 * puts that back when it ends, so their lifetimes have to nest.
 */
#include "core/Error_Context.h"

#include <utility>

namespace velmora {
namespace {

constinit thread_local const Error_Context* innermost = nullptr;

}  // namespace

Error_Context::Error_Context(std::string subject)
    : subject_(std::move(subject)), outer_(std::exchange(innermost, this)) {}

Error_Context::~Error_Context() { innermost = outer_; }

std::string Error_Context::added_to(const std::string& message) {
  return innermost ? message + " (" + innermost->subject_ + ')' : message;
}

}  // namespace velmora
