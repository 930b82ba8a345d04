/*
 * Rebuilds log4cpp appenders and layouts, which it tells apart by `dynamic_cast`, so that logging
 * can go on in another file with the same settings. It also sets up a plain console log on the
 * root category.
 */
#include "core/Log_Appenders.h"

#include <iostream>
#include <log4cpp/BasicLayout.hh>
#include <log4cpp/Category.hh>
#include <log4cpp/OstreamAppender.hh>
#include <log4cpp/PatternLayout.hh>
#include <log4cpp/RollingFileAppender.hh>
#include <log4cpp/SimpleLayout.hh>
#include <stdexcept>

std::function<log4cpp::CategoryStream()> log4cpp::Temporary_Console_Stream() {
  Category& root = Category::getRoot();
  root.setPriority(Priority::NOTICE);
  // An appender passed by pointer belongs to the category, which deletes it; the stream itself
  // stays the caller's.
  root.addAppender(new OstreamAppender("cout", &std::cout));
  return [&root] { return root.noticeStream(); };
}

namespace velmora {

std::unique_ptr<log4cpp::Appender> copyAppender(log4cpp::FileAppender& appender,
                                                const std::filesystem::path& new_file) {
  // Copied first, so that an unknown layout throws before the new file is opened.
  auto layout = copyLayout(log4cpp::VelmoraFileAppender::GetLayout(appender));
  std::unique_ptr<log4cpp::Appender> copy;
  // A rolling appender is a `FileAppender` too, so it has to be asked for first, or the copy would
  // lose its size limit and backups. The `true` in both calls is the append flag, which keeps what
  // `new_file` already holds.
  if (const auto* rolling = dynamic_cast<const log4cpp::RollingFileAppender*>(&appender)) {
    copy = std::make_unique<log4cpp::RollingFileAppender>(appender.getName(), new_file, rolling->getMaxFileSize(),
                                                          rolling->getMaxBackupIndex(), true, appender.getMode());
  } else {
    copy = std::make_unique<log4cpp::FileAppender>(appender.getName(), new_file, true, appender.getMode());
  }
  copy->setLayout(layout.release());
  copy->setThreshold(appender.getThreshold());
  return copy;
}

std::unique_ptr<log4cpp::Layout> copyLayout(const log4cpp::Layout* layout) {
  if (dynamic_cast<const log4cpp::BasicLayout*>(layout)) return std::make_unique<log4cpp::BasicLayout>();
  if (dynamic_cast<const log4cpp::SimpleLayout*>(layout)) return std::make_unique<log4cpp::SimpleLayout>();
  if (const auto* pattern = dynamic_cast<const log4cpp::PatternLayout*>(layout)) {
    auto copy = std::make_unique<log4cpp::PatternLayout>();
    copy->setConversionPattern(pattern->getConversionPattern());
    return copy;
  }
  // A null layout fails all the casts and ends here too.
  throw std::runtime_error("Could not figure out what type of layout was in use");
}

}  // namespace velmora
