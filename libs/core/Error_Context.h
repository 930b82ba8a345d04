#pragma once

#include <string>

namespace velmora {

// While it lives, the message of a fatal error on this thread ends with its subject, in brackets. It is for a caller
// that knows what the user has to correct when the code that fails doesn't. The innermost one counts.
class [[nodiscard]] Error_Context {
 public:
  explicit Error_Context(std::string subject);
  Error_Context(const Error_Context&) = delete;
  Error_Context& operator=(const Error_Context&) = delete;
  ~Error_Context();

  // `message` with the subject of the calling thread, if it has one.
  static std::string added_to(const std::string& message);

 private:
  const std::string subject_;
  const Error_Context* const outer_;
};

}  // namespace velmora
