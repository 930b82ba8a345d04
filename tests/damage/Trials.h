// The two uses of the model in the working directory. Each may be made once in a process.
#pragma once

// They serve as exit codes, so none is 0 or 1, which a sanitizer or the C library may give too.
enum Outcome { went_well = 40, refused, refused_without_reason };

// Loads it, and asks for routes by every mode. Throws if an answer makes no sense.
Outcome ask_for_routes();

// Runs the first minutes of its day as the example host does, and prints the summary.
Outcome run_some_minutes();
