// HDF5 1.10 loses the half-read header of an object whose checksum is wrong. Identifiers that our own code leaves open
// are not hidden by this: they never show as leaks, so the tests count them instead.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() { return "leak:libhdf5\n"; }
