#pragma once

#include <vector>

#include "core/Model.h"

namespace Person_Components::Implementations {

// While it lasts, its person is among those whom the end of a run has to look after. For any thread.
class Under_Way {
 public:
  explicit Under_Way(Person& person);
  Under_Way(const Under_Way&) = delete;
  ~Under_Way();

  // In the order of their ids.
  static std::vector<Person*> everybody();

 private:
  Person& person_;
};

}  // namespace Person_Components::Implementations
