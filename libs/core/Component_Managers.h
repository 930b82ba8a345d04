// The three kinds of manager. None needs the definition of its type before an object is allocated or freed.
#pragma once

#include <cstdint>

#include "core/Registry.h"
#include "core/engine/Scheduled_Component_Manager.h"

namespace velmora {

class Execution_Component_Manager_Base : public Scheduled_Component_Manager_Base {
 public:
  using Scheduled_Component_Manager_Base::Scheduled_Component_Manager_Base;
  Component_Manager_Kind Component_Manager_Type() const override { return EXECUTION_MANAGER; }

 private:
  Object_Block* new_block(std::uint32_t slot_size, Block_Memory& memory) override;
};

class Event_Component_Manager_Base : public Scheduled_Component_Manager_Base {
 public:
  using Scheduled_Component_Manager_Base::Scheduled_Component_Manager_Base;
  Component_Manager_Kind Component_Manager_Type() const override { return EVENT_MANAGER; }

 private:
  Object_Block* new_block(std::uint32_t slot_size, Block_Memory& memory) override;
};

class Data_Component_Manager_Base : public Component_Manager_Base {
 public:
  void Initialize() override {}
  void Terminate() override {}
  Component_Manager_Kind Component_Manager_Type() const override { return DATA_MANAGER; }

  // Deletes an object. Null is a fatal error.
  static void Free(Data_Object* object);
};

template <class T>
struct Execution_Component_Manager final : Execution_Component_Manager_Base {
  using Component_Type = T;
  explicit Execution_Component_Manager(std::uint32_t id)
      : Execution_Component_Manager_Base(id, velmora::type_name<T>()) {}
};

template <class T>
struct Event_Component_Manager final : Event_Component_Manager_Base {
  using Component_Type = T;
  explicit Event_Component_Manager(std::uint32_t id) : Event_Component_Manager_Base(id, velmora::type_name<T>()) {}
};

template <class T>
struct Data_Component_Manager final : Data_Component_Manager_Base {
  using Component_Type = T;
  explicit Data_Component_Manager(std::uint32_t) {}
};

// The manager of the execution type T, of which a declaration is enough: `execution_manager<Person>()`.
// Null if T isn't registered as one.
template <class T>
Execution_Component_Manager_Base* execution_manager() {
  return registered_manager<Execution_Component_Manager<T>>;
}

}  // namespace velmora
