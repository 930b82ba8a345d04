/*
 * Logs a due count and stretches the interval tenfold: at 10, an interval of 1 becomes 10.
 */
#include "core/Progress_Counter.h"

#include "core/Logging.h"

void LogarithmicCountingLogger::report(int count) {
  if (count / 10 == interval_) interval_ = count;
  velmora::Log::infoStream() << '\t' << count;
}
