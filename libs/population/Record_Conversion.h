// What the rows of a household mean to the model. A value that can't be used is fatal, with table, column and id.
#pragma once

#include "activity_simulator/persons/Activity_Generator.h"
#include "activity_simulator/persons/Household.h"
#include "activity_simulator/persons/Person_Properties.h"
#include "population/Household_Records.h"
#include "population/Vehicle_Types.h"

namespace Household_Components::Implementations {

Activity_Location& home_of(const velmora::io::Household& row);
Household_Static_Properties properties_of(const Household_Records& records);

Person_Components::Implementations::Person_Static_Properties static_properties_of(const velmora::io::Person& row);
Person_Components::Implementations::QUELTA_Person_Properties_Implementation properties_of(
    const velmora::io::Person& row);
Person_Components::Implementations::Intended_Activity intention_of(const velmora::io::Planned_Activity& row,
                                                                   const velmora::io::Person& person);

const Vehicle_Components::Types::Vehicle_Types::Type& type_of(const velmora::io::Vehicle& row,
                                                              const Vehicle_Components::Types::Vehicle_Types& types);

}  // namespace Household_Components::Implementations
