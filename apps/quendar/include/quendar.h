/* libQuendar: route requests in bulk over a region's roads, transit, walking and cycling.
 *
 * Call `load` once, then ask for any number of routes; calls from several threads take turns. Messages go to
 * ./log/quendar.log, or quendar2.log and so on while other processes log there, and the important ones to standard
 * output too. A fatal error, such as one that fails `load`, puts the process's handlers of SIGINT, SIGTERM, SIGSEGV and
 * the like back to their defaults: a host that goes on has to install its own again.
 *
 * A link is named by its code: its id in the supply database times 2, plus 0 for the direction from node_a to node_b
 * or 1 for the other. Times are seconds; a departure counts from the start of the scenario, and a negative one is 0.
 *
 * The three route functions answer in the caller's buffers:
 *   cost        the time from the departure until the last link is entered; a route of one link counts all of it
 *   link_count  on entry, how many elements `links` and `link_times` hold; on return, how many links the route has.
 *               If that is more, only the first ones were written, and the log got a warning: ask again with larger
 *               buffers.
 *   links       the route's link codes from origin to destination; may be null if there is room for none
 *   link_times  one time a link; written, and needed, only if `return_link_times` is set
 * Before a successful `load` they warn and answer "no route".
 */
#pragma once

#include <stdbool.h>
#include <stdint.h>

#define QUENDAR_API __attribute__((visibility("default")))

#ifdef __cplusplus
extern "C" {
#endif

/* The common values of `vehicle_type` and `mode`. */
enum Quendar_Mode {
  QUENDAR_SOV = 0, /* a car with its driver alone */
  QUENDAR_HOV = 2,
  QUENDAR_BUS = 4, /* on foot and by any transit */
  QUENDAR_RAIL = 5,
  QUENDAR_BIKE = 7,
  QUENDAR_WALK = 8,
  QUENDAR_TAXI = 9, /* starts on the first link of its location, where a car takes the best: often it is slower */
  QUENDAR_PARK_AND_RIDE = 11,
  QUENDAR_KISS_AND_RIDE = 12,
  QUENDAR_MD_TRUCK = 17,
  QUENDAR_HD_TRUCK = 18,
  QUENDAR_MICROM = 29, /* a shared bicycle from dock to dock */
  QUENDAR_MICROM_AND_TRANSIT = 31
};

/* Reads the scenario file and the region that it names. The first two arguments are not used.
 * False if that fails, with the reason in the log; it may then be tried again. False too once a region is loaded. */
QUENDAR_API bool load(int unused_count, char** unused_arguments, const char* scenario_file);

/* A road route from one link to another, chosen by its time plus tolls and 0.18 dollars a mile at the routing model's
 * "VOT". `link_times` are the times from departure to the end of each link. `vehicle_type` only selects a class of
 * tolls; those of the scenario's start time are in force, whatever the departure. Without a route, or with an unknown
 * link, `cost` is FLT_MAX and there are no links. */
QUENDAR_API void compute_route(int origin_link, int destination_link, int departure, int vehicle_type,
                               bool return_link_times, float* cost, uint32_t* link_count, uint32_t* links,
                               float* link_times);

/* The same between two locations, over any of the links that serve them. Where the destination has several, each is
 * weighed as if it were driven to its end, its toll included. So the route may end on another than the best: mostly a
 * few seconds dearer, but more where the last link is long or has a toll. */
QUENDAR_API void compute_location_route(int origin_location, int destination_location, int departure, int vehicle_type,
                                        bool return_link_times, float* cost, uint32_t* link_count, uint32_t* links,
                                        float* link_times);

/* A route between two locations by `mode`, chosen by the weights and within the limits of the routing model.
 * Walking, cycling and transit need "multimodal_routing" in the scenario; without it every mode gets a road route, as
 * does a number that is no mode. A trip by transit or shared bicycle is all on foot where that is better; one that
 * drives to transit has no route where driving all the way is better. A road route prices distance by the scenario's
 * fuel cost, so it may differ from that of `compute_location_route`.
 * `link_times` are the times spent on each link, a wait for a vehicle included: they add up to the whole trip.
 * Without a route `cost` is -1 and there are no links.
 * An unknown location throws std::runtime_error, which only a C++ host can catch. */
QUENDAR_API void compute_multimodal_route(int origin_location, int destination_location, int departure, int mode,
                                          bool return_link_times, float* cost, uint32_t* link_count, uint32_t* links,
                                          float* link_times);

#ifdef __cplusplus
}
#endif
