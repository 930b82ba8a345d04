#pragma once

#include <string>

#include "io/Database.h"

// The named settings in a database's "About_Model" table. Without that table these throw the mapper's error.
// The `_tx` forms run a transaction of their own, the others need the caller's.
namespace velmora::io {

// The value of the setting. An absent one is stored with `default_value`, which is returned; a file that can't be
// written gives a warning and the default, any other failure to store it is fatal.
std::string read_about_model(const Database& database, const std::string& name, const std::string& default_value);
std::string read_about_model_tx(const Database& database, const std::string& name, const std::string& default_value);

// Adds the setting or replaces its value.
void write_about_model(const Database& database, const std::string& name, const std::string& value);
void write_about_model_tx(const Database& database, const std::string& name, const std::string& value);

}  // namespace velmora::io
