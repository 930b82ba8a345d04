/*
 * Opens a shared library with `dlopen`, preferring a file beside the running executable to the
 * loader's own search. Each load replaces the handle kept in the object and logs the path that the
 * loader settled on.
 */
#include "core/DllSoHandler.h"

#include <dlfcn.h>
#include <link.h>

#include <filesystem>
#include <system_error>

#include "core/Fatal_Error.h"
#include "core/Logging.h"

namespace velmora {
namespace {

// The file behind a handle. Only the loader knows where its search for a bare name ended.
std::string loaded_file(void* handle) {
  link_map* library = nullptr;
  return dlinfo(handle, RTLD_DI_LINKMAP, &library) == 0 ? library->l_name : "";
}

}  // namespace

std::string DllSoHandler::Process_Directory() {
  std::error_code unknown;
  return std::filesystem::read_symlink("/proc/self/exe", unknown).remove_filename().string();
}

void DllSoHandler::Load_Process(const std::string& name) {
  Log::notice("Attempting to load " + name);
  library_name = name;
  // A failed load below leaves the handle null, so the next call doesn't close the old one twice.
  if (library_handle) dlclose(library_handle);

  const std::filesystem::path beside_program = std::filesystem::path(Process_Directory()) / name;
  std::error_code absent;
  // `dlopen` searches its library paths only for a name without a slash. If the program's folder
  // is unknown, both branches give `name` itself.
  const std::string file = std::filesystem::exists(beside_program, absent) ? beside_program.string() : name;
  library_handle = dlopen(file.c_str(), RTLD_LAZY);
  if (!library_handle) THROW_FATAL_ERROR("Unable to load the dynamic library: " << file << ", ERROR: " << dlerror());
  Log::notice("Loaded: " + loaded_file(library_handle));
}

}  // namespace velmora
