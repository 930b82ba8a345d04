#pragma once

// Included by every header of records. The mapper reads those headers as C++14, so they hold plain structs only.
//
// An `object` is a table. A `view`, named `..._Row`, is another way to read one: without the records that it refers
// to, or without the columns that nobody needs.

#include <string>

// The defaults serve other tools that write to our files; our own inserts name every column.
#pragma db value(int) default(0)
#pragma db value(float) default(0)
#pragma db value(double) default(0)
#pragma db value(std::string) default("")
