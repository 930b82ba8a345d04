// Every component by name, without a definition, so that it costs nothing to include. A component is written as the
// full specialisation of its template: an ordinary class with an ordinary source file.
#pragma once

// Gives the model's types their short names and its single objects one place to be found, by
// declarations alone. This struct is declared first because the macro's aliases pass it as a
// template argument; its body follows at the end, once the types its pointers name are declared.
// An alias is enough for pointers and references, but using members or the size of a component
// takes its definition. Start-up fills the static pointers, and the accessor functions dereference
// them without a check, so a call before that is undefined behaviour.
struct MasterType_IntegratedModel;

namespace velmora {
// An empty tag. It fills both places of `Standalone`, and it stands in for the model type in
// `Transit_LOS_Value`.
struct NULLTYPE {};
// Carries types only as template arguments and has no members, so naming a list costs nothing at
// run time.
template <class Head, class Tail>
struct TypeList {};
using Standalone = TypeList<NULLTYPE, NULLTYPE>;
}  // namespace velmora

// Declares the template `Name` in `Space`, and `Alias` as the name by which the code knows it. All other code of
// this project lives in the namespace `velmora`, whose names components use as they are.
#define QUENDAR_COMPONENT(Alias, Space, Name)                                          \
  namespace Space {                                                                    \
  using namespace velmora;                                                             \
  template <class MasterType, class Types = velmora::Standalone, class Derived = void> \
  class Name;                                                                          \
  }                                                                                    \
  using Alias = Space::Name<MasterType_IntegratedModel>

// clang-format off
QUENDAR_COMPONENT(Scenario, Scenario_Components::Implementations, Scenario_Implementation);
// With its defaults filled in, this alias means
// `Routed_Trip_Implementation<MasterType_IntegratedModel, TypeList<NULLTYPE, NULLTYPE>, void>`. A
// specialisation that gives other arguments is a different type, and the alias would stay
// incomplete.
QUENDAR_COMPONENT(Routed_Trip, Quendar_Components::Implementations, Routed_Trip_Implementation);
// The alias lands in the global namespace. Component code sees the names of `velmora` as if they
// were global too, so a different type called `Network` in `velmora` would make the plain name
// ambiguous there. The same holds for the other aliases.
QUENDAR_COMPONENT(Network, Network_Components::Implementations, Integrated_Network_Implementation);
QUENDAR_COMPONENT(Network_DB_Reader, Network_Components::Implementations, Network_DB_Reader_Implementation);
QUENDAR_COMPONENT(Operation, Operation_Components::Implementations, Operation_Implementation);
QUENDAR_COMPONENT(Network_Event_Manager, Network_Event_Components::Implementations, Network_Event_Manager_Implementation);
// Alias and template share one name here. Inside `Network_Event_Components::Implementations` the
// plain name finds the template, which hides the alias; code there writes
// `::Weather_Network_Event` to get the component. Outside that namespace the plain name is the
// alias. The four event lines that follow behave alike.
QUENDAR_COMPONENT(Weather_Network_Event, Network_Event_Components::Implementations, Weather_Network_Event);
QUENDAR_COMPONENT(Accident_Network_Event, Network_Event_Components::Implementations, Accident_Network_Event);
QUENDAR_COMPONENT(Congestion_Network_Event, Network_Event_Components::Implementations, Congestion_Network_Event);
QUENDAR_COMPONENT(Lane_Closure_Network_Event, Network_Event_Components::Implementations, Lane_Closure_Network_Event);
QUENDAR_COMPONENT(Base_Network_Event, Network_Event_Components::Implementations, Base_Network_Event);
// The template has the same name as the alias, so within its own namespace the component is
// `::Simple_TMC`.
QUENDAR_COMPONENT(Simple_TMC, Traffic_Management_Center_Components::Implementations, Simple_TMC);
QUENDAR_COMPONENT(Demand, Demand_Components::Implementations, Demand_Implementation);
// Alias and template differ by more than the suffix: a search for the definition has to look for
// `Basic_Network_Skimming_Implementation`.
QUENDAR_COMPONENT(Network_Skimmer, Network_Skimming_Components::Implementations, Basic_Network_Skimming_Implementation);
QUENDAR_COMPONENT(Skim_Table_Updater, Network_Skimming_Components::Implementations, Skim_Table_Updater_Implementation);
QUENDAR_COMPONENT(Skim_Table, Network_Skimming_Components::Implementations, Skim_Table_Implementation);
// Takes the model type as its argument, like its neighbours, whereas `Transit_LOS_Value` further
// down takes `NULLTYPE`. The two come from different templates, so neither alias can replace the
// other.
QUENDAR_COMPONENT(LOS_Value, Network_Skimming_Components::Implementations, LOS_Value_Implementation);
QUENDAR_COMPONENT(QUELTA_Activity_Plan, Activity_Components::Implementations, QUELTA_Activity_Plan_Implementation);
QUENDAR_COMPONENT(QUELTA_Routine_Activity_Plan, Activity_Components::Implementations, QUELTA_Routine_Activity_Plan_Implementation);
QUENDAR_COMPONENT(QUELTA_At_Home_Activity_Plan, Activity_Components::Implementations, QUELTA_At_Home_Activity_Plan_Implementation);
// Not the same as `Activity_Plan`, which is a plain class declared below and no specialisation of
// a template.
QUENDAR_COMPONENT(Basic_Activity_Plan, Activity_Components::Implementations, Basic_Activity_Plan_Implementation);
QUENDAR_COMPONENT(QUELTA_Charge_Vehicle_Activity_Plan, Activity_Components::Implementations, QUELTA_Charge_Vehicle_Activity_Plan_Implementation);
// The template is called `Routing_Implementation`, without the "Request" of the alias, so compiler
// messages show that name.
QUENDAR_COMPONENT(Routing_Request, Routing_Components::Implementations, Routing_Implementation);
QUENDAR_COMPONENT(Routable_Network, Routing_Components::Implementations, Routable_Network_Implementation);
QUENDAR_COMPONENT(Driving_Tree_Truncated, Routing_Components::Implementations, Driving_Tree_Truncated_Implementation);
QUENDAR_COMPONENT(Dijkstra_for_Unparking, Routing_Components::Implementations, Dijkstra_for_Unparking_Implementation);
QUENDAR_COMPONENT(Dijkstra_for_Walk_to_Transit, Routing_Components::Implementations, Dijkstra_for_Walk_to_Transit_Implementation);
QUENDAR_COMPONENT(Dijkstra_for_Walking_Truncated, Routing_Components::Implementations, Dijkstra_for_Walking_Truncated_Implementation);
QUENDAR_COMPONENT(Dijkstra_for_Driving, Routing_Components::Implementations, Dijkstra_for_Driving_Implementation);
QUENDAR_COMPONENT(Dijkstra_for_Heuristics, Routing_Components::Implementations, Dijkstra_for_Heuristics_Implementation);
QUENDAR_COMPONENT(Skim_Routing, Routing_Components::Implementations, Skim_Routing_Implementation);
QUENDAR_COMPONENT(Multimodal_Skim_Routing, Routing_Components::Implementations, Multimodal_Skim_Routing_Implementation);
QUENDAR_COMPONENT(Person, Person_Components::Implementations, Person_Implementation);
QUENDAR_COMPONENT(Person_Mover, Person_Components::Implementations, Person_Mover_Implementation);
// Another template named like its alias: in `Person_Components::Implementations` only
// `::QUELTA_Destination_Choice_Option` means the component. `Parking_Choice_Option` on the next
// line has a suffix on its template and needs no such care.
QUENDAR_COMPONENT(QUELTA_Destination_Choice_Option, Person_Components::Implementations, QUELTA_Destination_Choice_Option);
QUENDAR_COMPONENT(Parking_Choice_Option, Person_Components::Implementations, Parking_Choice_Option_Implementation);
QUENDAR_COMPONENT(TNC_Strategy_Worker, TNC_Operator_Components::Implementations, TNC_Strategy_Worker_Implementation);
QUENDAR_COMPONENT(TNC_Request, TNC_Operator_Components::Implementations, TNC_Request_Implementation);
QUENDAR_COMPONENT(Truck_Tour_Generation, Freight_Components::Implementations, Truck_Tour_Generation_Implementation);
QUENDAR_COMPONENT(ALNS, Freight_Components::Implementations, ALNS_Implementation);
QUENDAR_COMPONENT(Link, Link_Components::Implementations, Link_Implementation);
QUENDAR_COMPONENT(Intersection, Intersection_Components::Implementations, Intersection_Implementation);
// This name and the next differ only in the order of their words. They are separate types, so the
// compiler rejects a pointer to one where the other is expected.
QUENDAR_COMPONENT(Outbound_Inbound_Movements, Intersection_Components::Implementations, Outbound_Inbound_Movements_Implementation);
QUENDAR_COMPONENT(Inbound_Outbound_Movements, Intersection_Components::Implementations, Inbound_Outbound_Movements_Implementation);
// Shares the namespace of `Network`. The specialisation has to be written in
// `Network_Components::Implementations` or in a namespace that encloses it, or it doesn't compile.
QUENDAR_COMPONENT(Traffic_District, Network_Components::Implementations, Traffic_District_Implementation);
QUENDAR_COMPONENT(Ramp_Metering, Ramp_Metering_Components::Implementations, Ramp_Metering_Implementation);
QUENDAR_COMPONENT(Control_Plan, Intersection_Control_Components::Implementations, Control_Plan_Implementation);
QUENDAR_COMPONENT(Intersection_Control, Intersection_Control_Components::Implementations, Intersection_Control_Implementation);
QUENDAR_COMPONENT(Approach, Intersection_Control_Components::Implementations, Approach_Implementation);
QUENDAR_COMPONENT(Phase, Intersection_Control_Components::Implementations, Phase_Implementation);
QUENDAR_COMPONENT(Phase_Movement, Intersection_Control_Components::Implementations, Phase_Movement_Implementation);
QUENDAR_COMPONENT(Movement_Plan, Movement_Plan_Components::Implementations, Movement_Plan_Implementation);
QUENDAR_COMPONENT(Multimodal_Trajectory_Unit, Movement_Plan_Components::Implementations, Multimodal_Trajectory_Unit_Implementation);
QUENDAR_COMPONENT(Trajectory_Unit, Movement_Plan_Components::Implementations, Trajectory_Unit_Implementation);
// Both signs keep the alias as template name, so code in their namespace needs the leading `::`
// for the component. So does `Highway_Advisory_Radio` in its own.
QUENDAR_COMPONENT(Variable_Speed_Sign, Variable_Message_Sign_Components::Implementations, Variable_Speed_Sign);
QUENDAR_COMPONENT(Variable_Word_Sign, Variable_Message_Sign_Components::Implementations, Variable_Word_Sign);
QUENDAR_COMPONENT(Highway_Advisory_Radio, Advisory_Radio_Components::Implementations, Highway_Advisory_Radio);
QUENDAR_COMPONENT(Analyze_Link_Group, Analyze_Link_Group_Components::Implementations, Analyze_Link_Group_Implementation);
QUENDAR_COMPONENT(Transit_Agency, Transit_Agency_Components::Implementations, Transit_Agency_Implementation);
QUENDAR_COMPONENT(Transit_Zone, Transit_Agency_Components::Implementations, Transit_Zone_Implementation);
QUENDAR_COMPONENT(Transit_Fare, Transit_Agency_Components::Implementations, Transit_Fare_Implementation);
QUENDAR_COMPONENT(Transit_Fare_Rule, Transit_Agency_Components::Implementations, Transit_Fare_Rule_Implementation);
QUENDAR_COMPONENT(Transit_Route, Transit_Route_Components::Implementations, Transit_Route_Implementation);
QUENDAR_COMPONENT(Micromobility_Agency, Micromobility_Agency_Components::Implementations, Micromobility_Agency_Implementation);
QUENDAR_COMPONENT(Transit_Pattern, Transit_Pattern_Components::Implementations, Transit_Pattern_Implementation);
QUENDAR_COMPONENT(Transit_Vehicle_Trip, Transit_Vehicle_Trip_Components::Implementations, Transit_Vehicle_Trip_Implementation);
// Belongs to the namespace of the vehicle trips and not to `Network_Event_Components`, although
// its name ends in "Event".
QUENDAR_COMPONENT(Transit_Vehicle_Trip_Event, Transit_Vehicle_Trip_Components::Implementations, Transit_Vehicle_Trip_Event_Implementation);
QUENDAR_COMPONENT(Electricity_Grid_Transmission, Electricity_Grid_Transmission_Components::Implementations, Electricity_Grid_Transmission_Implementation);
QUENDAR_COMPONENT(Electricity_Provider, Electricity_Provider_Components::Implementations, Electricity_Provider_Implementation);
// The template lacks the "Turn" of the alias: it is `Movement_Implementation`.
QUENDAR_COMPONENT(Turn_Movement, Turn_Movement_Components::Implementations, Movement_Implementation);
QUENDAR_COMPONENT(Zone, Zone_Components::Implementations, Zone_Implementation);
QUENDAR_COMPONENT(Activity_Location, Activity_Location_Components::Implementations, Activity_Location_Implementation);
// The namespace is `Sensor_Components`, which the alias doesn't suggest; a definition under a
// namespace named after the alias would not match this declaration.
QUENDAR_COMPONENT(Road_Side_Unit, Sensor_Components::Implementations, Road_Side_Unit_Implementation);
QUENDAR_COMPONENT(Parking, Parking_Components::Implementations, Parking_Implementation);
QUENDAR_COMPONENT(EV_Charging_Station, EV_Charging_Station_Components::Implementations, EV_Charging_Station_Implementation);
QUENDAR_COMPONENT(EV_Charging_Record, EV_Charging_Station_Components::Implementations, EV_Charging_Record_Implementation);
QUENDAR_COMPONENT(Transit_Fleet, Fleet_Components::Implementations, Transit_Fleet_Implementation);
QUENDAR_COMPONENT(Micromobility_Fleet, Fleet_Components::Implementations, Micromobility_Fleet_Implementation);
QUENDAR_COMPONENT(Transit_Fleet_Vehicle_Chooser, Fleet_Components::Implementations, Transit_Fleet_Vehicle_Chooser_Implementation);
QUENDAR_COMPONENT(Vehicle, Vehicle_Components::Implementations, Vehicle_Implementation);
QUENDAR_COMPONENT(TNC_Vehicle, Vehicle_Components::Implementations, TNC_Vehicle_Implementation);
QUENDAR_COMPONENT(Freight_Vehicle, Vehicle_Components::Implementations, Freight_Vehicle_Implementation);
// clang-format on

#undef QUENDAR_COMPONENT

// The two components whose template arguments differ from the rest.
namespace Network_Skimming_Components::Implementations {
// Written by hand because the macro's alias would pass `MasterType_IntegratedModel`, while this
// one passes `NULLTYPE`. A specialisation for the model type would leave `Transit_LOS_Value`
// incomplete. The default arguments stand here and may not be repeated in a later declaration of
// the template.
template <class MasterType, class Types = velmora::Standalone, class Derived = void>
class Transit_LOS_Value_Implementation;
}
using Transit_LOS_Value =
    Network_Skimming_Components::Implementations::Transit_LOS_Value_Implementation<velmora::NULLTYPE>;

namespace velmora {
// Declared before the pool, whose default argument names it. Being in `velmora` itself, these
// templates need no using-directive.
template <class MasterType, class Types = Standalone, class Derived = void>
class A_Star_Edge_Implementation;
// `Edge` has no default, so whoever names a graph has to choose its edge type; `Types` is
// therefore the third parameter and not the second.
template <class MasterType, class Edge, class Types = Standalone, class Derived = void>
class Graph_Implementation;
// The macro can't declare this, as it knows no `Graph` parameter. With the defaults filled in,
// `Graph_Pool` has as its graph `Graph_Implementation<M, A_Star_Edge_Implementation<M>>`, where M
// is `MasterType_IntegratedModel`. Changing the default changes the type behind the alias wherever
// it is used.
template <class MasterType, class Graph = Graph_Implementation<MasterType, A_Star_Edge_Implementation<MasterType>>,
          class Types = Standalone, class Derived = void>
class Graph_Pool_Implementation;
}  // namespace velmora
using Graph_Pool = velmora::Graph_Pool_Implementation<MasterType_IntegratedModel>;

// Plain classes, of which the engine knows nothing.
namespace velmora {
namespace io {
// Has no global name, so code outside `velmora` spells out `velmora::io::Demand_Records`, as the
// pointer and the accessor below do.
class Demand_Records;
}
// The using-declarations below repeat these names in the global namespace. Component code sees
// both scopes without ambiguity, because both names mean one class; a separate global class of the
// same name would clash.
class Activity_Plan;  // what the components of all activity plans share
class Charging_Network;
class Energy_Model;
struct Ride_Hailing_Service;
class Run_Files;
class Traveller;
// Gets no using-declaration below, so code outside `velmora` that has no using-directive must
// qualify it.
struct Zone_Statistics;
}  // namespace velmora
using velmora::Activity_Plan;
using velmora::Charging_Network;
using velmora::Energy_Model;
using velmora::Ride_Hailing_Service;
using velmora::Run_Files;
using velmora::Traveller;

namespace Household_Components::Implementations {
using namespace velmora;
// No component line opens this namespace, so the using-directive is written out above. The three
// groups that follow need none, since the macro has already put one into their namespaces.
class Household_Implementation;
}  // namespace Household_Components::Implementations
namespace Person_Components::Implementations {
// These three are ordinary classes, not templates: they are defined without `template <>`, and
// their aliases take no arguments.
class General_Activity_Generator_Implementation;
struct General_Person_Planner_Implementation;
class General_Person_Scheduler_Implementation;
}  // namespace Person_Components::Implementations
namespace TNC_Operator_Components::Implementations {
// Shares its namespace with the component `TNC_Request` but is no template itself.
class TNC_Operator_Implementation;
class TNC_Operator_Chooser_Implementation;
}  // namespace TNC_Operator_Components::Implementations
namespace Vehicle_Components::Implementations {
class EV_Powertrain_Implementation;
// A plain class, unlike `Vehicle`, `TNC_Vehicle` and `Freight_Vehicle`, which are specialisations
// in the same namespace.
class Micromobility_Vehicle_Implementation;
}  // namespace Vehicle_Components::Implementations
using Household = Household_Components::Implementations::Household_Implementation;
using Activity_Generator = Person_Components::Implementations::General_Activity_Generator_Implementation;
using Person_Planner = Person_Components::Implementations::General_Person_Planner_Implementation;
using Person_Scheduler = Person_Components::Implementations::General_Person_Scheduler_Implementation;
using TNC_Operator = TNC_Operator_Components::Implementations::TNC_Operator_Implementation;
using TNC_Operator_Chooser = TNC_Operator_Components::Implementations::TNC_Operator_Chooser_Implementation;
using EV_Powertrain = Vehicle_Components::Implementations::EV_Powertrain_Implementation;
using Micromobility_Vehicle = Vehicle_Components::Implementations::Micromobility_Vehicle_Implementation;

// The composition of the model: the objects of which there is one. Start-up sets them; null before.
struct MasterType_IntegratedModel {
  // Pointer to const: nobody can change the scenario through it or through `the_scenario`, so the
  // code that fills the scenario in needs access of its own. `static inline` gives all source
  // files one shared pointer without a definition elsewhere, and its null is in place before any
  // dynamic initialiser runs.
  static inline const Scenario* scenario = nullptr;
  static inline Run_Files* run_files = nullptr;
  static inline Network* network = nullptr;
  static inline Demand* demand = nullptr;
  // Must be set along with `demand`: nothing here ties the two together, and each accessor checks
  // neither.
  static inline velmora::io::Demand_Records* demand_records = nullptr;  // those of `demand`
  // Has no accessor below, so code reads the pointer itself and can test it for null where no
  // fleets were built.
  static inline TNC_Operator_Chooser* tnc_operators = nullptr;          // set by whoever builds ride-hailing fleets
};

// How all code reaches them, once start-up has made them.
inline const Scenario& the_scenario() { return *MasterType_IntegratedModel::scenario; }
// Returns a reference to a type that may still be incomplete here, which is allowed; the caller
// needs the definition only to use its members.
inline Run_Files& the_run_files() { return *MasterType_IntegratedModel::run_files; }
inline Network& the_network() { return *MasterType_IntegratedModel::network; }
inline Demand& the_demand() { return *MasterType_IntegratedModel::demand; }
// Reads its own pointer and doesn't go through `the_demand`, so it needs no definition of
// `Demand`.
inline velmora::io::Demand_Records& the_demand_records() { return *MasterType_IntegratedModel::demand_records; }
