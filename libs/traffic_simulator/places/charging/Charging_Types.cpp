/*
 * Turns station and fleet types into text by using the number of the enumerator as a position in a
 * list.
 */
#include "traffic_simulator/places/charging/Charging_Types.h"

#include <array>
#include <span>

#include "core/Fatal_Error.h"

namespace EV_Charging_Station_Components::Types {
namespace {

// Has to keep the order of the enumerators: DEPOT is 5 and finds "depot" at index 5.
constexpr std::array station_type_texts = {"public", "private_tnc", "public_freight", "home", "work", "depot", "dock"};
constexpr std::array fleet_type_texts = {"personal", "tnc", "freight"};

std::string text_of(int key, std::span<const char* const> texts) {
  // `std::ssize` is signed, so the comparison with an int key stays a signed one.
  if (key < 0 || key >= std::ssize(texts))
    THROW_FATAL_ERROR("Forgot to write string convert for charging fleet type '" << key << "'");
  return texts[key];
}

}  // namespace

std::string chargingStationTypeToString(Charging_Station_Type_Keys key) {
  return text_of(static_cast<int>(key), station_type_texts);
}

std::string chargingFleetTypeToString(Charging_Fleet_Type_Keys key) {
  return text_of(static_cast<int>(key), fleet_type_texts);
}

}  // namespace EV_Charging_Station_Components::Types
