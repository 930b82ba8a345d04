// Checks on the demand database that a run has written.
#pragma once

#include <span>
#include <string>

#include "io/Database.h"

namespace city {

// Something that must not be, and a query for the rows in which it is.
struct Fault {
  const char* what;
  const char* sql;
};

// A line for each of the faults that is found, with its first rows.
std::string faults_found(const velmora::io::Database& demand, std::span<const Fault> faults);

// Empty if every trip of a person leads to an activity, which has ended when the next one starts; if it starts where
// and after the one before ended, and has its car to itself; and if all who boarded a transit vehicle got off.
std::string faults_in_person_books(const velmora::io::Database& demand);

}  // namespace city
