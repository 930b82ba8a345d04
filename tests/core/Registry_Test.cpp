/*
 * Checks the table of component types that the model registers: their ids, their managers and
 * their printed names. It needs no world, since it reads only what registration has left in the
 * global tables. Code that stores or compares ids relies on this order, so a type added in between
 * shifts the numbers expected here.
 */
#include <gmock/gmock.h>

#include <string>

#include "core/Component_Managers.h"
#include "core/Model.h"

namespace {

using namespace velmora;

// Ends the name of a type whose last two arguments are the defaults. Nested types need it once per
// level, so the graph pool below takes it three times.
const std::string defaults = ", velmora::TypeList<velmora::NULLTYPE, velmora::NULLTYPE>, void>";

TEST(Registry, HoldsTheModelsTypesWithoutGaps) {
  EXPECT_EQ(component_id_of<Routed_Trip>, 0u);
  EXPECT_EQ(component_id_of<Routing_Request>, 10u);
  EXPECT_EQ(component_id_of<Movement_Plan>, 21u);
  EXPECT_EQ(component_id_of<QUELTA_Charge_Vehicle_Activity_Plan>, 80u);

  int of_kind[4] = {};
  // The kind serves as an index into four counters; 44 + 37 accounts for all 81 ids.
  for (int id = 0; id <= 80; ++id) ++of_kind[__all_components->at(id)->Component_Manager_Type()];
  EXPECT_THAT(of_kind, testing::ElementsAre(44, 0, 37, 0));
  EXPECT_EQ(execution_manager<Link>(), __all_components->at(17));
  EXPECT_EQ(execution_manager<Link>()->component_id(), 17u);
  EXPECT_EQ(execution_manager<Movement_Plan>(), nullptr);
}

TEST(Registry, NamesTypesWithAllTheirArguments) {
  EXPECT_EQ(__component_names->at(17),
            "Link_Components::Implementations::Link_Implementation<MasterType_IntegratedModel" + defaults);
  EXPECT_EQ(
      __component_names->at(39),
      "Network_Skimming_Components::Implementations::Transit_LOS_Value_Implementation<velmora::NULLTYPE" + defaults);
  EXPECT_EQ(__component_names->at(67),
            "velmora::Graph_Pool_Implementation<MasterType_IntegratedModel, "
            "velmora::Graph_Implementation<MasterType_IntegratedModel, "
            "velmora::A_Star_Edge_Implementation<MasterType_IntegratedModel" +
                defaults + defaults + defaults);
  // The short name leaves out the default arguments and abbreviates the master type.
  EXPECT_EQ(execution_manager<Person_Mover>()->short_name(),
            "Person_Components::Implementations::Person_Mover_Implementation<MT_IntegratedModel>");
}

}  // namespace
