/*
 * Answers which legs a mode may combine from one constant table. Routes and skims share the rows,
 * and the two public functions differ only in the use they pass to `find`, which scans from the
 * top and copies out the rules of the first row that fits both mode and use. Nothing is kept
 * between calls.
 */
#include "routing/multimodal/Mode_Rules.h"

namespace velmora {
namespace {

using Mode = Vehicle_Type_Keys;
using Lines = Mode_Rules::Lines;
using Walking = Mode_Rules::Walking;
using Cycling = Mode_Rules::Cycling;
using Driving = Mode_Rules::Driving;

// Bits, so that a row for `both` (1 | 2 = 3) passes the mask in `find` for either use, while a row
// for `routes` gives 1 & 2 = 0 when skims are asked for.
enum Use { routes = 1, skims = 2, both = routes | skims };

struct Row {
  Mode mode;
  Use use;
  Mode_Rules rules;
};

// Values stand in the order lines, walking, cycling, driving. Those left out keep the defaults of
// `Mode_Rules`, so WALK neither cycles nor drives.
constexpr Row rows[] = {
    {Mode::SOV, routes, {Lines::none, Walking::never, Cycling::never, Driving::all_the_way}},
    {Mode::WALK, both, {Lines::none, Walking::always}},
    {Mode::BIKE, both, {Lines::none, Walking::never, Cycling::own}},
    {Mode::BUS, both, {Lines::all, Walking::always}},
    {Mode::RAIL, both, {Lines::rail, Walking::always}},
    {Mode::PARK_AND_RIDE, both, {Lines::all, Walking::after_driving, Cycling::never, Driving::to_transit}},
    {Mode::KISS_AND_RIDE, both, {Lines::all, Walking::after_driving, Cycling::never, Driving::to_transit}},
    {Mode::PARK_AND_RAIL, both, {Lines::rail, Walking::after_driving, Cycling::never, Driving::to_transit}},
    {Mode::KISS_AND_RAIL, both, {Lines::rail, Walking::after_driving, Cycling::never, Driving::to_transit}},
    {Mode::TNC_AND_RIDE, both, {Lines::all, Walking::after_hailed_ride, Cycling::never, Driving::hailed}},
    {Mode::RIDE_AND_UNPARK, skims, {Lines::all, Walking::always, Cycling::never, Driving::from_transit}},
    {Mode::RIDE_AND_REKISS, skims, {Lines::all, Walking::always, Cycling::never, Driving::from_transit}},
    {Mode::RAIL_AND_UNPARK, skims, {Lines::rail, Walking::always, Cycling::never, Driving::from_transit}},
    {Mode::RAIL_AND_REKISS, skims, {Lines::rail, Walking::always, Cycling::never, Driving::from_transit}},
    {Mode::MICROM, routes, {Lines::none, Walking::always, Cycling::docked}},
    {Mode::MICROM_NODOCK, routes, {Lines::none, Walking::always, Cycling::dockless}},
    {Mode::MICROM_AND_TRANSIT, routes, {Lines::all, Walking::always, Cycling::docked}},
    {Mode::MICROM_NODOCK_AND_TRANSIT, routes, {Lines::all, Walking::always, Cycling::dockless}},
};

Mode_Rules find(Mode mode, Use use) {
  for (const Row& row : rows)
    if (row.mode == mode && (row.use & use)) return row.rules;
  // Default rules have no lines and no walking, cycling or driving, as for SOV in skims.
  return {};
}

}  // namespace

Mode_Rules Mode_Rules::for_routes(Mode mode) { return find(mode, routes); }
Mode_Rules Mode_Rules::for_skims(Mode mode) { return find(mode, skims); }

}  // namespace velmora
