// What the leak checker passes over, because it is lost inside other people's libraries:
// - HDF5 1.10 loses the half-read header of an object whose checksum is wrong. Identifiers that our own code leaves
//   open are not hidden by this: they never show as leaks, so the tests count them instead.
// - An appender that log4cpp makes from a property file has no owner, and is forgotten when another takes its name.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
  return "leak:libhdf5\nleak:log4cpp::PropertyConfiguratorImpl\n";
}
