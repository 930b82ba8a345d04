#pragma once

#include <optional>

#include "core/DllSoHandler.h"
#include "core/Model.h"

namespace PopSyn::Implementations {

template <class MasterType>
struct Synthesis_Zone_Base_Implementation {
  // The external solver, once a scenario has asked for one; for hosts. Its library is never closed.
  static inline std::optional<velmora::DllSoHandler> _popsyn_api;
};

}  // namespace PopSyn::Implementations
