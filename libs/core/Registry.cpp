/*
 * Turns type information into readable names and fills the registry's two maps, which share the
 * component id as key.
 */
#include "core/Registry.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>
#include <utility>

namespace velmora {

std::string pointee_name(const std::type_info& pointer) {
  // A pointer's mangled name is "P" and that of its target.
  const char* mangled = pointer.name() + 1;
  const auto release = [](char* text) { std::free(text); };
  // The demangler allocates with malloc, so the text must go back through free. When it fails it
  // returns null, and the mangled name stands in.
  const std::unique_ptr<char, decltype(release)> name(abi::__cxa_demangle(mangled, nullptr, nullptr, nullptr));
  return name ? name.get() : mangled;
}

void record_component(std::uint64_t id, Component_Manager_Base* manager, std::string name) {
  // Both pointers are constant-initialized to null, so registration works in whatever order static
  // initializers run.
  if (!__all_components) __all_components = new std::unordered_map<std::uint64_t, Component_Manager_Base*>;
  if (!__component_names) __component_names = new std::unordered_map<std::uint64_t, std::string>;
  (*__all_components)[id] = manager;
  (*__component_names)[id] = std::move(name);
}

}  // namespace velmora
