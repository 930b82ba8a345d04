/*
 * Sets up the logger in a temporary working directory and reads back what reaches the console, the
 * log files and standard error. The Logging tests follow a log through its life: set-up from
 * defaults or a property file, archiving of an old log, the choice of a free name and the move to
 * another output folder. They share log4cpp's global root category, so whatever a test leaves
 * there would act on the next one. The last two tests cover fatal errors, with logging captured
 * and before it is set up.
 */
#include "core/Logging.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <log4cpp/Category.hh>

#include "core/Fatal_Error.h"
#include "core/Log_Appenders.h"
#include "core/Log_Claims.h"
#include "support/Log_Capture.h"
#include "support/Temporary_Folder.h"

using support::read_file;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;
using velmora::Log;

namespace {

class Logging : public testing::Test {
 protected:
  // The body runs before the members are destroyed, so the appenders are gone before the folder
  // is. The root's priority is not reset here; tests whose property file changes it do that
  // themselves.
  ~Logging() override { log4cpp::Category::getRoot().removeAllAppenders(); }

  support::Temporary_Folder folder;
  // Uses folder.path(), so it must stay declared after folder. Relative names such as log/run.log
  // count from this directory.
  support::Working_Directory inside{folder.path()};
};

TEST_F(Logging, TheFileGetsInfoAndTheConsoleNoticesOnceHoweverOftenItIsSetUp) {
  testing::internal::CaptureStdout();
  EXPECT_TRUE(Log::initialize_logger("none", "run.log", true));
  EXPECT_TRUE(Log::initialize_logger("none", "run.log", true));
  Log::noticeStream() << "link " << 7;
  // The pattern has to match the whole output. One line therefore shows that the second set-up
  // added no second console appender and that the INFO message stayed in the file.
  EXPECT_THAT(testing::internal::GetCapturedStdout(), testing::MatchesRegex("[-0-9]+ [:,0-9]+ \\[NOTICE\\] link 7\n"));
  EXPECT_THAT(read_file("log/run.log"), HasSubstr("[  INFO] Successfully initialized logging from defaults"));
}

TEST_F(Logging, ASilencedConsoleGetsNothingMore) {
  ASSERT_TRUE(Log::initialize_logger("none", "run.log", true));
  testing::internal::CaptureStdout();
  Log::print("heard\n");
  Log::silence_console();
  Log::print("unheard");
  Log::notice("unheard");
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "heard\n");
}

TEST_F(Logging, TheConsoleLayoutCanBeCopied) {
  ASSERT_TRUE(Log::initialize_logger("none", "run.log", true));
  auto& console = dynamic_cast<log4cpp::OstreamAppender&>(*Log::Log().getAppender("cout"));
  const auto layout = velmora::copyLayout(log4cpp::VelmoraOstreamAppender::GetLayout(console));
  EXPECT_THAT(layout->format({"", "text", "", log4cpp::Priority::WARN}), HasSubstr(" [  WARN] text\n"));
}

TEST_F(Logging, ATemporaryConsoleShowsNotices) {
  testing::internal::CaptureStdout();
  const auto console = log4cpp::Temporary_Console_Stream();
  console() << "shown";
  Log::info("not shown");
  EXPECT_THAT(testing::internal::GetCapturedStdout(), testing::EndsWith(" shown\n"));
}

TEST_F(Logging, AnOldLogIsArchivedUnderTheNextFreeNumber) {
  folder.write("log/run.log", "old");
  // A plain file is enough to make the name archive1 taken, so the old log goes to archive2.
  folder.write("log/archive1", "taken");
  ASSERT_TRUE(Log::initialize_logger("none", "run.log", false));
  EXPECT_EQ(read_file("log/archive2/run.log"), "old");
  EXPECT_THAT(read_file("log/run.log"), Not(HasSubstr("old")));
}

TEST_F(Logging, AMovedLogKeepsItsPastLayoutAndThreshold) {
  // The conversion pattern has no line break, so messages stand side by side in the file.
  folder.write("log/properties",
               "log4cpp.rootCategory=DEBUG, A\nlog4cpp.appender.A=FileAppender\nlog4cpp.appender.A.threshold=WARN\n"
               "log4cpp.appender.A.fileName=log/own.log\nlog4cpp.appender.A.layout=PatternLayout\n"
               "log4cpp.appender.A.layout.ConversionPattern=<%m>\n");
  ASSERT_TRUE(Log::initialize_logger("properties", "run.log", true));
  Log::warn("before");
  // The text written so far moves along, and the log in the new folder keeps the threshold WARN:
  // it drops the INFO message although the root category lets DEBUG through.
  Log::set_output_folder(folder / "out");
  Log::info("too mild");
  Log::warn("after");
  EXPECT_EQ(read_file(Log::get_output_folder() / "own.log"), "<before><after>");
  EXPECT_FALSE(std::filesystem::exists("log/own.log"));
  // The property file set the root to DEBUG, which would last into later tests, as the fixture
  // removes just the appenders.
  log4cpp::Category::getRoot().setPriority(log4cpp::Priority::INFO);
}

TEST_F(Logging, ProcessesInOneFolderHaveALogEachUntilItMoves) {
  const std::string properties =
      "log4cpp.rootCategory=DEBUG, A\nlog4cpp.appender.A=FileAppender\nlog4cpp.appender.A.fileName=log/run.log\n"
      "log4cpp.appender.A.append=false\nlog4cpp.appender.A.layout=BasicLayout\n";
  folder.write("log/run.log", "old");
  folder.write("log/properties", properties);
  for (const char* configuration : {"none", "properties"}) {
    SCOPED_TRACE(configuration);
    {
      // Lives in this inner block so that its claim ends before the next configuration claims the
      // same name.
      velmora::Log_Claims neighbour;
      ASSERT_EQ(neighbour.claim("log/run.log"), "log/run.log");
      // With run.log claimed, this logger has to take run2.log, so even append=false doesn't empty
      // the neighbour's file. In the new folder the name is free, and the log is called run.log
      // again.
      ASSERT_TRUE(Log::initialize_logger(configuration, "run.log", false));
      Log::warn("mine");
      EXPECT_EQ(read_file("log/run.log"), "old");
      EXPECT_THAT(read_file("log/run2.log"), HasSubstr("mine"));
      Log::set_output_folder(folder / configuration);
    }
    EXPECT_THAT(read_file(folder / configuration / "log/run.log"), HasSubstr("mine"));
    // The second configuration must start without the appenders of the first.
    log4cpp::Category::getRoot().removeAllAppenders();
  }
  log4cpp::Category::getRoot().setPriority(log4cpp::Priority::INFO);
}

TEST_F(Logging, APipeIsUsedAsItIs) {
  std::filesystem::create_directory("log");
  ASSERT_EQ(mkfifo("log/run.log", 0600), 0);
  // The reader has to be there first, since opening a pipe for writing normally waits for one.
  // O_NONBLOCK lets this call return although nobody writes yet.
  const int reader = open("log/run.log", O_RDONLY | O_NONBLOCK);
  ASSERT_TRUE(Log::initialize_logger("none", "run.log", false));
  Log::warn("before");
  Log::set_output_folder(folder / "out");
  Log::warn("after");

  std::string text(1000, ' ');
  // read() returns -1 on failure, which would turn into a huge size; with 0 the text is empty and
  // the check below fails instead.
  text.resize(std::max<ssize_t>(read(reader, text.data(), text.size()), 0));
  close(reader);
  EXPECT_THAT(text, testing::AllOf(HasSubstr("before"), HasSubstr("after")));
  EXPECT_TRUE(std::filesystem::is_fifo("log/run.log"));
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator("log"), {}), 1) << "no lock and no archive";
}

TEST_F(Logging, ALinkIsUsedAsItIs) {
  folder.write("stdout", "old\n");
  std::filesystem::create_directory("log");
  std::filesystem::create_symlink(folder / "stdout", "log/run.log");
  ASSERT_TRUE(Log::initialize_logger("none", "run.log", false));
  // The link stays where it is, and messages keep going to its target, after the old text.
  Log::set_output_folder(folder / "out");
  Log::warn("after");

  EXPECT_THAT(read_file("stdout"), testing::AllOf(testing::StartsWith("old\n"), HasSubstr("after")));
  EXPECT_TRUE(std::filesystem::is_symlink("log/run.log"));
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator("log"), {}), 1) << "no lock and no archive";
}

TEST_F(Logging, ABadPropertyFileIsReported) {
  // LOUD is no log4cpp priority. The failure comes back as false, not as an exception.
  folder.write("log/properties", "log4cpp.rootCategory=LOUD, A\n");
  testing::internal::CaptureStderr();
  EXPECT_FALSE(Log::initialize_logger("properties", "run.log", true));
  EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr(". error in "));
}

TEST(Fatal_Error, LogsPlaceMessageAndStackResetsHandlersAndThrows) {
  const support::Log_Capture log;
  // Ignoring SIGTERM differs from the default. std::signal returns the previous handler, so
  // SIG_DFL below shows that the fatal error has reset it.
  std::signal(SIGTERM, SIG_IGN);
  EXPECT_EQ(support::error_of([] { THROW_FATAL_ERROR("Link " << 7); }),
            "An exception occurred, check your logs: Link 7");
  EXPECT_EQ(std::signal(SIGTERM, SIG_DFL), SIG_DFL);
  EXPECT_THAT(log.text(), ContainsRegex("RUNTIME_ERROR at .*Logging_Test.cpp:[0-9]+\n\tMessage: Link 7\n\n"));
  EXPECT_THAT(log.text(), ContainsRegex("Turned off signal handler.* at Logging_Test.cpp:[0-9]+"));
  EXPECT_THAT(log.text(), Not(HasSubstr("PrintStack")));
}

TEST(Fatal_Error, GoesToStandardErrorBeforeLoggingIsSetUp) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // A new process, in which nothing has set logging up.
  const auto fail_early = [] {
    try {
      THROW_FATAL_ERROR("early");
    } catch (const std::runtime_error&) {
      // Ends the process at once with the expected code, which is reached just when the error
      // arrives as a std::runtime_error.
      std::_Exit(0);
    }
  };
  EXPECT_EXIT(fail_early(), testing::ExitedWithCode(0), "Message: early");
}

}  // namespace
