#pragma once

#include "Model_Folder.h"

namespace city {

// Expects of the files of a run that nobody and nothing is lost or doubled in them, from the clock time at which it
// began until that at which it ended.
void expect_balance(const Results& results, int from, int until);

}  // namespace city
