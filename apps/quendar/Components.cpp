// Registers every component type while the library is loaded. The order gives the ids, which diagnostics show and
// event callbacks are keyed by: a new type goes to the end.

#include "core/Component_Managers.h"
#include "core/Model.h"

namespace {

// Chooses the manager that a type is registered with. An alias template only gives another name:
// `Execution<Link>` is the very type `velmora::Execution_Component_Manager<Link>`, so the short
// form in the list changes nothing about what is registered. Routed_Trip shows what goes under it:
// it derives from `velmora::Component<Routed_Trip, velmora::Execution_Object>` and is listed here
// as `Execution<Routed_Trip>`.
template <class T>
using Execution = velmora::Execution_Component_Manager<T>;
// The counterpart for types that are listed as data. Both wrappers share one numbering, because
// the list is a single sequence: `Data<Operation>` is 2, directly after `Execution<Network>` at 1,
// and neither kind has a count of its own. Moving a type from one alias to the other therefore
// keeps its id and the ids of the types after it, but gives it another manager.
template <class T>
using Data = velmora::Data_Component_Manager<T>;

// The call runs because it initialises a constant at namespace scope; nothing reads the value,
// hence `maybe_unused`. C++ leaves the order of such initialisers open between source files, so a
// static in another file cannot count on the ids being there yet. The numbers on the right are
// plain comments that the compiler does not check. They run from 0 to 81: a type put in after
// ALNS, which is 16, would take 17 and push Link to 18 and Traffic_District to 82, while one added
// at the end gets 82 and moves nothing.
[[maybe_unused]] const bool registered = velmora::Register_Components<  //
    Execution<Routed_Trip>,                                             // 0
    Execution<Network>,                                                 // 1
    Data<Operation>,                                                    // 2
    Data<Network_Event_Manager>,                                        // 3
    Execution<Simple_TMC>,                                              // 4
    Execution<Demand>,                                                  // 5
    Execution<Network_Skimmer>,                                         // 6
    Execution<QUELTA_Activity_Plan>,                                    // 7
    Execution<QUELTA_Routine_Activity_Plan>,                            // 8
    Execution<QUELTA_At_Home_Activity_Plan>,                            // 9
    Execution<Routing_Request>,                                         // 10
    Execution<Person>,                                                  // 11
    Execution<Person_Mover>,                                            // 12
    Execution<TNC_Strategy_Worker>,                                     // 13
    Execution<Skim_Table_Updater>,                                      // 14
    Execution<Truck_Tour_Generation>,                                   // 15
    Execution<ALNS>,                                                    // 16
    Execution<Link>,                                                    // 17
    Execution<Intersection>,                                            // 18
    Execution<Ramp_Metering>,                                           // 19
    Data<Control_Plan>,                                                 // 20
    Data<Movement_Plan>,                                                // 21
    Execution<Network_DB_Reader>,                                       // 22
    Execution<Intersection_Control>,                                    // 23
    Data<Approach>,                                                     // 24
    Data<Phase>,                                                        // 25
    Data<Phase_Movement>,                                               // 26
    Execution<Weather_Network_Event>,                                   // 27
    Execution<Accident_Network_Event>,                                  // 28
    Execution<Congestion_Network_Event>,                                // 29
    Execution<Lane_Closure_Network_Event>,                              // 30
    Data<Variable_Speed_Sign>,                                          // 31
    Data<Variable_Word_Sign>,                                           // 32
    Data<Highway_Advisory_Radio>,                                       // 33
    Data<Routable_Network>,                                             // 34
    Data<Analyze_Link_Group>,                                           // 35
    Execution<Base_Network_Event>,                                      // 36
    Data<Skim_Table>,                                                   // 37
    Data<LOS_Value>,                                                    // 38
    Data<Transit_LOS_Value>,                                            // 39
    Data<Multimodal_Trajectory_Unit>,                                   // 40
    Data<Trajectory_Unit>,                                              // 41
    Data<Transit_Agency>,                                               // 42
    Data<Transit_Zone>,                                                 // 43
    Data<Transit_Route>,                                                // 44
    Data<Transit_Fare>,                                                 // 45
    Data<Transit_Fare_Rule>,                                            // 46
    Execution<Micromobility_Agency>,                                    // 47
    Data<Transit_Pattern>,                                              // 48
    Execution<Transit_Vehicle_Trip>,                                    // 49
    Execution<Transit_Vehicle_Trip_Event>,                              // 50
    Data<Electricity_Grid_Transmission>,                                // 51
    Data<Electricity_Provider>,                                         // 52
    Data<Turn_Movement>,                                                // 53
    Data<Outbound_Inbound_Movements>,                                   // 54
    Data<Inbound_Outbound_Movements>,                                   // 55
    Execution<Zone>,                                                    // 56
    Data<Activity_Location>,                                            // 57
    Execution<Road_Side_Unit>,                                          // 58
    Execution<Parking>,                                                 // 59
    Execution<EV_Charging_Station>,                                     // 60
    Execution<Driving_Tree_Truncated>,                                  // 61
    Execution<Dijkstra_for_Unparking>,                                  // 62
    Execution<Dijkstra_for_Walk_to_Transit>,                            // 63
    Execution<Dijkstra_for_Walking_Truncated>,                          // 64
    Execution<Dijkstra_for_Driving>,                                    // 65
    Execution<Dijkstra_for_Heuristics>,                                 // 66
    Data<Graph_Pool>,                                                   // 67
    Data<Transit_Fleet>,                                                // 68
    Data<Micromobility_Fleet>,                                          // 69
    Execution<Skim_Routing>,                                            // 70
    Execution<Multimodal_Skim_Routing>,                                 // 71
    Data<Transit_Fleet_Vehicle_Chooser>,                                // 72
    Execution<TNC_Vehicle>,                                             // 73
    Data<TNC_Request>,                                                  // 74
    Data<QUELTA_Destination_Choice_Option>,                             // 75
    Data<Parking_Choice_Option>,                                        // 76
    Data<EV_Charging_Record>,                                           // 77
    Execution<Basic_Activity_Plan>,                                     // 78
    Execution<Freight_Vehicle>,                                         // 79
    Execution<QUELTA_Charge_Vehicle_Activity_Plan>,                     // 80
    Execution<Traffic_District>                                         // 81
    >();

}  // namespace
