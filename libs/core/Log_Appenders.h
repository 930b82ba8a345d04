// What the logging facade needs of log4cpp's appenders beyond their public interface.
#pragma once

#include <filesystem>
#include <functional>
#include <log4cpp/CategoryStream.hh>
#include <log4cpp/FileAppender.hh>
#include <log4cpp/OstreamAppender.hh>
#include <memory>

namespace log4cpp {

// Reads the protected members of any file appender, also of one that a property file made.
class VelmoraFileAppender : public FileAppender {
 public:
  VelmoraFileAppender() = delete;
  static std::filesystem::path GetFilename(const FileAppender& appender) {
    return appender.*&VelmoraFileAppender::_fileName;
  }
  static Layout* GetLayout(FileAppender& appender) { return &(appender.*&VelmoraFileAppender::_getLayout)(); }
};

// The same for an appender that writes to a stream.
class VelmoraOstreamAppender : public OstreamAppender {
 public:
  VelmoraOstreamAppender() = delete;
  static Layout* GetLayout(OstreamAppender& appender) { return &(appender.*&VelmoraOstreamAppender::_getLayout)(); }
};

// For tools that run without a log file: sends NOTICE and above to the console, and returns a source of streams.
std::function<CategoryStream()> Temporary_Console_Stream();

}  // namespace log4cpp

namespace velmora {

// An appender of the same kind, name, limits, threshold and layout that appends to `new_file`.
std::unique_ptr<log4cpp::Appender> copyAppender(log4cpp::FileAppender& appender, const std::filesystem::path& new_file);

// A layout of the same kind and pattern. Throws for a kind that log4cpp's property files can't name.
std::unique_ptr<log4cpp::Layout> copyLayout(const log4cpp::Layout* layout);

}  // namespace velmora
