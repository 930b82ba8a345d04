#pragma once

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {
namespace freight {

// An establishment of a firm.
#pragma db object no_id table("Establishment")
struct Establishment_DB {
#pragma db null
  int establishment{};
  int firm{};
  int naics{};
  int county{};
  int location = -1;
  int employees{};
  int medium_duty_trucks{};
  int heavy_duty_trucks{};
  double production{};
  double consumption{};
};

// A firm.
#pragma db object no_id table("Firm")
struct Firm_DB {
#pragma db null
  int firm{};
  int naics{};
  int total_establishments{};
  int total_employees{};
  double dc_total_area{};
  double revenue{};
};

// The flow of a commodity from a supplier to a receiver.
#pragma db object no_id table("Trade_Flow")
struct Trade_Flow_DB {
#pragma db null
  int trade_pair{};
  int supplier{};
  int receiver{};
  int commodity{};
  double annual_demand{};
  int trade_type{};
  int external_zone{};
};

// A shipment of a trade pair.
#pragma db object no_id table("Shipment")
struct Shipment_DB {
#pragma db null
  int shipment = -1;
  int trade_pair = -1;
  int mode = -1;
  double total_cost{};
  double shipment_size{};
  double order_interval{};
  bool use_distribution{};
  bool is_in_simulation_day{};
  bool is_sampled{};
};

// A leg of a shipment.
#pragma db object no_id
struct Shipment_Legs {
  int carrier = -1;
  int carrier_location = -1;
  int shipment = -1;
  int leg = -1;
  int truckload{};
  int leg_type = -1;
  int origin_location = -1;
  int destination_location = -1;
  double truckload_size{};
};

// A leg of a delivery tour.
#pragma db object no_id
struct Delivery {
  int tour{};
  int leg{};
  int origin_location{};
  int destination_location{};
  double volume{};
  bool is_e_commerce{};
  bool pickup_trip{};
  int off_hour_delivery = -1;
};

// Pairs a leg of a shipment with a leg of a tour.
#pragma db object no_id
struct Shipment_Delivery {
  int shipment = -1;
  int shipment_leg = -1;
  int tour = -1;
  int tour_leg = -1;
};

// A port's share in a leg of a shipment.
#pragma db object no_id
struct Port_Share {
  int port = -1;
  int shipment = -1;
  int leg = -1;
  double weight{};
  int mode = -1;
};

}  // namespace freight
}  // namespace io
}  // namespace velmora
