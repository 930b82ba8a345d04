// What the rows of a household mean to the model. A value that can't be used is fatal, with table, column and id.
#pragma once

#include "activity_simulator/persons/Activity_Generator.h"
#include "activity_simulator/persons/Household.h"
#include "activity_simulator/persons/Person_Properties.h"
#include "population/Household_Records.h"
#include "population/Vehicle_Types.h"

namespace velmora {

// Whether cars and members can refer to the household by its id.
void check_id(const Household_Records& records);

Activity_Location& home_of(const io::Household& row);
velmora::Household_Static_Properties properties_of(const Household_Records& records);

velmora::Person_Static_Properties static_properties_of(const io::Person& row);
Person_Components::Implementations::QUELTA_Person_Properties_Implementation properties_of(const io::Person& row);
velmora::Intended_Activity intention_of(const io::Planned_Activity& row, const io::Person& person);

const Vehicle_Types::Type& type_of(const io::Vehicle& row, const Vehicle_Types& types);

}  // namespace velmora
