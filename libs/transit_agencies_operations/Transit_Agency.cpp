/*
 * Numbers an agency's zones, splits its cumulative transfer prices into what each boarding adds,
 * and looks up the fare between two zones. A zone's number is its index into `_zone_fares`, so the
 * matrix has to follow the order in which zones were added.
 */
#include "transit_agencies_operations/Transit_Agency.h"

#include "core/Fatal_Error.h"

namespace Transit_Agency_Components::Implementations {

void Transit_Agency::add_zone(Transit_Zone& zone) {
  zone._agency = this;
  zone._internal_id = static_cast<int>(_zones.size());
  _zones.push_back(&zone);
}

void Transit_Agency::build_boarding_fares() {
  const auto fail = [&](int transfer, const char* column, const char* rule) {
    THROW_FATAL_ERROR("Error in boarding based fare logic for agency: " << _uuid << " and transfer number: " << transfer
                                                                        << ". In Transit_Fare_Attributes, column \""
                                                                        << column << "\" " << rule << '.');
  };
  constexpr const char* numbering = "has to number the agency's fares from 0, without gap or repeat";

  const int count = static_cast<int>(_fares.size());
  std::vector<const Transit_Fare*> by_transfer(count);
  for (const Transit_Fare* fare : _fares) {
    // This range check and the null check below prove the numbering together: with as many slots
    // as fares, a repeat leaves another slot empty. Numbers 0, 0, 2 leave slot 1 null, which fails
    // as transfer 1.
    if (fare->_transfer < 0 || fare->_transfer >= count) fail(fare->_transfer, "transfer", numbering);
    by_transfer[fare->_transfer] = fare;
  }

  _fare_amounts.resize(count);
  _fare_durations.resize(count);
  for (int transfer = count - 1; transfer >= 0; --transfer) {
    const Transit_Fare* const fare = by_transfer[transfer];
    if (!fare) fail(transfer, "transfer", numbering);
    const Transit_Fare* const before = transfer > 0 ? by_transfer[transfer - 1] : nullptr;
    const float paid = before ? before->_price : 0;
    if (fare->_price < paid) fail(transfer, "price", "must not fall from one transfer to the next");
    if (transfer > 0 && fare->_transfer_duration < 0) fail(transfer, "transfer_duration", "must not be negative");
    // Prices of 2.00, 2.50 and 2.50 give amounts of 2.00, 0.50 and 0.
    _fare_amounts[transfer] = fare->_price - paid;
    _fare_durations[transfer] = fare->_transfer_duration;
  }
}

float Transit_Agency::zone_fare(const Transit_Zone* boarded, const Transit_Zone* alighted) const {
  const auto is_own = [this](const Transit_Zone* zone) { return zone && zone->_agency == this; };
  // A zone of another agency has to be turned away before the lookup, because its number counts
  // within that agency and would pick an unrelated fare here.
  if (!_has_zone_fares || !is_own(boarded) || !is_own(alighted)) return 0;
  return _zone_fares(boarded->_internal_id, alighted->_internal_id);
}

}  // namespace Transit_Agency_Components::Implementations
