/*
 * Adds the thread's error context to the message once, so that the log and the exception carry the
 * same text. The message is logged before the signal handlers are reset and the stack is printed.
 */
#include "core/Fatal_Error.h"

#include "core/Error_Context.h"
#include "core/Logging.h"
#include "core/Refusal.h"
#include "core/Signal_Handler.h"

namespace velmora {

void throw_fatal_error(const char* file, int line, const std::string& message) {
  const std::string text = Error_Context::added_to(message);
  Log::errorStream() << "\n\tRUNTIME_ERROR at " << file << ':' << line << "\n\tMessage: " << text << "\n\n";
  remove_signal_handlers();
  PrintStack();
  throw Fatal_Error(see_logs + text);
}

}  // namespace velmora
