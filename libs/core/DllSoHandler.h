#pragma once

#include <string>

namespace velmora {

// Loads one shared library by name. The library stays loaded when the handler goes: its code may still be in use.
class DllSoHandler {
 public:
  // The folder of the running program, with a separator at its end; empty if the system doesn't tell.
  static std::string Process_Directory();

  // Loads the file `name` from the program's folder or, if it isn't there, from where the system looks for libraries.
  // Closes the library that was loaded before. Failure is a fatal error.
  void Load_Process(const std::string& name);

  std::string library_name;
  void* library_handle = nullptr;
};

}  // namespace velmora
