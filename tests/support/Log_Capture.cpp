/*
 * Gathers log events as text for tests: the constructor hooks a Sink into the global log category,
 * which appends a line for each event, and the destructor unhooks it.
 */
#include "support/Log_Capture.h"

#include <log4cpp/AppenderSkeleton.hh>
#include <log4cpp/Category.hh>

#include "core/Logging.h"

namespace support {

// The category serialises its calls of `_append`.
struct Log_Capture::Sink final : log4cpp::AppenderSkeleton {
  Sink() : AppenderSkeleton("capture") {}
  void _append(const log4cpp::LoggingEvent& event) override {
    text += log4cpp::Priority::getPriorityName(event.priority) + ' ' + event.message + '\n';
  }
  void close() override {}
  bool requiresLayout() const override { return false; }
  void setLayout(log4cpp::Layout*) override {}

  std::string text;
};

Log_Capture::Log_Capture() : sink_(std::make_unique<Sink>()) {
  velmora::Log::setup_test_logger();
  // Passed by reference, the appender stays owned by `sink_`; the destructor has to remove it
  // before the Sink is freed.
  velmora::Log::Log().addAppender(*sink_);
}

Log_Capture::~Log_Capture() { velmora::Log::Log().removeAppender(sink_.get()); }

std::string Log_Capture::text() const { return sink_->text; }

std::size_t Log_Capture::count(std::string_view part) const {
  std::size_t found = 0;
  // Moves on by one character, so overlapping matches count: "aa" is found twice in "aaa".
  for (auto at = sink_->text.find(part); at != std::string::npos; at = sink_->text.find(part, at + 1)) ++found;
  return found;
}

}  // namespace support
