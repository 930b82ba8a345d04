#pragma once

#include <exception>

namespace velmora {

// For steps that all have to be tried, whichever of them fail.
class Attempts {
 public:
  template <class Step>
  void make(Step step) {
    try {
      step();
    } catch (...) {
      if (!first_failure_) first_failure_ = std::current_exception();
    }
  }

  // Does nothing if all went well.
  void throw_first_failure() const {
    if (first_failure_) std::rethrow_exception(first_failure_);
  }

 private:
  std::exception_ptr first_failure_;
};

}  // namespace velmora
