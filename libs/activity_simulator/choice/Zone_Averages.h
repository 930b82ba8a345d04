// A zone's average trips, which stand in for a trip whose destination is still open.
#pragma once

#include "scenario_manager/Vehicle_Type_Keys.h"
#include "traffic_simulator/places/Zone_Skim_Summary.h"

namespace velmora {

// Null for a mode that has no transit averages of its own.
inline const Service_Averages* service_of(const Period_Averages& averages, Vehicle_Type_Keys mode) {
  if (mode == Vehicle_Type_Keys::BUS) return &averages.transit;
  if (mode == Vehicle_Type_Keys::RAIL) return &averages.rail;
  if (mode == Vehicle_Type_Keys::PARK_AND_RIDE) return &averages.pnr;
  if (mode == Vehicle_Type_Keys::PARK_AND_RAIL) return &averages.pnrail;
  return nullptr;
}

}  // namespace velmora
