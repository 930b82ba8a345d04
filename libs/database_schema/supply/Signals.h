#pragma once

#include <memory>
#include <string>
#include <vector>

#include <odb/nullable.hxx>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

// The timing and phasing plans, by their numbers within the signal, that are in force during a period.
#pragma db value
struct signal_time {
  double start{};
  double end{};
  int timing{};
  int phasing{};
};

// One phase of a timing plan.
#pragma db value
struct timing_phase {
  int phase{};
  int barrier{};
  int ring{};
  int position{};
  int minimum{};
  int maximum{};
  int extend{};
  int yellow{};
  int red{};
};

// One movement that a phase serves, and how it is protected.
#pragma db value
struct phase_movement {
  std::string movement{};
  int link{};
  int dir{};
  int to_link{};
  std::string protect{};
};

// A traffic signal with its periods of the day.
#pragma db object
struct Signal {
  std::vector<signal_time> nested_records{};
#pragma db id
  int signal{};
  int group{};
  int times{};
  int nodes{};  // the one node that the signal controls
  std::string type{};
  int offset{};
#pragma db index member(signal)
};

// A timing plan of a signal.
#pragma db object
struct Timing {
  std::vector<timing_phase> nested_records{};
#pragma db id auto
  unsigned long timing_id{};
  std::shared_ptr<Signal> signal{};
  int timing{};  // number of the plan within its signal
  int type{};
  int cycle{};
  int offset{};
  int phases{};
};

// One phase of a phasing plan of a signal.
#pragma db object
struct Phasing {
  std::vector<phase_movement> nested_records{};
#pragma db id auto
  unsigned long phasing_id{};
  std::shared_ptr<Signal> signal{};
  int phasing{};  // number of the plan within its signal
  int phase{};
  int movements{};
};

// Loading one of the records above costs a query for its elements and more for its signal. The rows below give the
// same data in one pass a table.

// `Signal` without its elements.
#pragma db view object(Signal)
struct Signal_Row {
  int signal{};
  int group{};
  int times{};
  int nodes{};
  std::string type{};
  int offset{};
};

// An element of `Signal::nested_records`, with the key of its owner and its place there.
#pragma db view table("Signal_nested_records")
struct Signal_Element_Row {
#pragma db column("Signal_nested_records.object_id")
  int object_id{};
#pragma db column("Signal_nested_records.index")
  long long index{};
#pragma db column("Signal_nested_records.value_")
  signal_time value{};
};

// `Timing` without its elements, and with the key of its signal.
#pragma db view object(Timing)
struct Timing_Row {
  unsigned long timing_id{};
  odb::nullable<int> signal{};
  int timing{};
  int type{};
  int cycle{};
  int offset{};
  int phases{};
};

// An element of `Timing::nested_records`, with the key of its owner and its place there.
#pragma db view table("Timing_nested_records")
struct Timing_Element_Row {
#pragma db column("Timing_nested_records.object_id")
  unsigned long object_id{};
#pragma db column("Timing_nested_records.index")
  long long index{};
#pragma db column("Timing_nested_records.value_")
  timing_phase value{};
};

// `Phasing` without its elements, and with the key of its signal.
#pragma db view object(Phasing)
struct Phasing_Row {
  unsigned long phasing_id{};
  odb::nullable<int> signal{};
  int phasing{};
  int phase{};
  int movements{};
};

// An element of `Phasing::nested_records`, with the key of its owner and its place there.
#pragma db view table("Phasing_nested_records")
struct Phasing_Element_Row {
#pragma db column("Phasing_nested_records.object_id")
  unsigned long object_id{};
#pragma db column("Phasing_nested_records.index")
  long long index{};
#pragma db column("Phasing_nested_records.value_")
  phase_movement value{};
};

}  // namespace io
}  // namespace velmora
