// The base of every component class:
//
//   template <>
//   class Link_Implementation<MasterType_IntegratedModel> final
//       : public velmora::Component<Link, velmora::Execution_Object> { ... };
//
// The second argument is `Data_Object`, `Execution_Object`, or a plain class of shared behaviour that derives from one.
// No other base with virtual functions may come before it: the engine finds an object at the start of its slot.
#pragma once

#include <cstdint>
#include <type_traits>
#include <utility>

#include "core/Component_Managers.h"
#include "core/Execution_Object.h"
#include "core/Model.h"

namespace velmora {

template <class MasterType, class Types, class Base>
class Velmora_Component;

template <class MasterType, class Self, class Parents, class Base>
class Velmora_Component<MasterType, TypeList<NULLTYPE, TypeList<Self, Parents>>, Base> : public Base {
 public:
  static constexpr bool is_scheduled = std::is_base_of_v<Scheduled_Object, Base>;
  using Manager = std::conditional_t<
      std::is_base_of_v<Event_Object, Base>, Event_Component_Manager<Self>,
      std::conditional_t<is_scheduled, Execution_Component_Manager<Self>, Data_Component_Manager<Self>>>;

  // 0 and null if the type isn't registered.
  static constexpr const std::uint64_t& component_id = component_id_of<Self>;
  static constexpr Manager* const& component_manager = registered_manager<Manager>;

  // The slot that `_allocate` has just taken on this thread, until an object is constructed in it.
  static inline constinit thread_local Slot next_object_mem_block;

  Velmora_Component() { enrol(); }

  // Hands its arguments on to the constructor of `Base`.
  template <class... Arguments>
  explicit Velmora_Component(Arguments&&... arguments) : Base(std::forward<Arguments>(arguments)...) {
    enrol();
  }

 private:
  void enrol() {
    this->_component_id = component_id;
    if constexpr (is_scheduled) this->move_into(next_object_mem_block);
  }
};

template <class Self, class Base>
using Component = Velmora_Component<MasterType_IntegratedModel, TypeList<NULLTYPE, TypeList<Self, NULLTYPE>>, Base>;

}  // namespace velmora
