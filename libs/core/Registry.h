// The component types that the engine knows: each has an id, a name and a manager. Registering a type needs only its
// declaration. It happens while the library is loaded; afterwards the registry is only read, and never destroyed.
#pragma once

#include <cstdint>
#include <string>
#include <typeinfo>
#include <unordered_map>

namespace velmora {

enum Component_Manager_Kind : unsigned { EXECUTION_MANAGER, EVENT_MANAGER, DATA_MANAGER, BASE_MANAGER };

// What the world does with the manager of every registered type.
class Component_Manager_Base {
 public:
  virtual ~Component_Manager_Base() = default;
  virtual void Initialize() = 0;
  virtual void Terminate() = 0;
  virtual Component_Manager_Kind Component_Manager_Type() const { return BASE_MANAGER; }
  // Frees the objects that were handed to the world.
  virtual void Free_World_Objects() {}
};

// The id that was given last.
inline constinit int __component_counter = -1;
// Managers and names by id; null before the first registration.
inline constinit std::unordered_map<std::uint64_t, Component_Manager_Base*>* __all_components = nullptr;
inline constinit std::unordered_map<std::uint64_t, std::string>* __component_names = nullptr;

// The id of T, and the one manager of a class such as `Execution_Component_Manager<T>`: 0 and null unless registered.
template <class T>
inline constinit std::uint64_t component_id_of = 0;
template <class Manager>
inline constinit Manager* registered_manager = nullptr;

// The demangled name of what a pointer type points to; its mangled name if the demangler rejects it.
std::string pointee_name(const std::type_info& pointer);

// The name of T with all its template arguments. T may be incomplete.
template <class T>
std::string type_name() {
  return pointee_name(typeid(T*));
}

// Enters a manager and its type's name into the two maps.
void record_component(std::uint64_t id, Component_Manager_Base* manager, std::string name);

// Records `manager` and `id` as those of the manager's type, and returns the manager.
template <class Manager>
Manager* Add_Component_Manager(Manager* manager, std::uint64_t id) {
  using T = typename Manager::Component_Type;
  component_id_of<T> = id;
  record_component(id, manager, type_name<T>());
  return registered_manager<Manager> = manager;
}

// Gives the type of each manager class the next id and a new manager, in order.
template <class... Managers>
bool Register_Components() {
  ((++__component_counter, Add_Component_Manager(new Managers(__component_counter), __component_counter)), ...);
  return true;
}

}  // namespace velmora
