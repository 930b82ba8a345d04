#pragma once

#include "core/Model.h"
#include "routing/road/Historical_Times.h"
#include "routing/road/Road_Graph.h"
#include "routing/road/Road_Rules.h"
#include "routing/road/Travel_Time_Blend.h"

namespace velmora {

// The roads with current costs of their own, and with what an earlier run saw at their turns.
class Time_Dependent_Graph {
 public:
  // Starts from the costs of `roads`, and reads the history that the scenario names.
  Time_Dependent_Graph(const Road_Graph& roads, const Network& network, const Scenario& scenario);

  Road_Graph& current() { return current_; }
  const H5_Data_Array& _turn_moe_data() const { return history_; }
  const Blend_Parameters& blend_parameters(const Routable_Agent& agent) const {
    return agent.connected ? connected_blend_ : blend_;
  }

  // For each turn, the most seconds by which it and its link were ever faster than the link is now.
  By_Turn<float> savings() const;

  // The steps of a trip that is planned now and departs at the whole second at or before `departure`, at 0 at the
  // earliest. `parameters` has to outlive them.
  Time_Dependent_Steps steps(const Blend_Parameters& parameters, float agent_gap, float departure) const;

 private:
  Road_Graph current_;
  H5_Data_Array history_;
  Blend_Parameters blend_;
  Blend_Parameters connected_blend_;
};

}  // namespace velmora
