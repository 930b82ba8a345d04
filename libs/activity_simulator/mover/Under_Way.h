#pragma once

#include <cstddef>
#include <vector>

#include "core/Model.h"

namespace velmora {

// While it lasts, its person is among those whom the end of a run has to look after. For any thread.
class Under_Way {
 public:
  explicit Under_Way(Person& person);
  Under_Way(const Under_Way&) = delete;
  ~Under_Way();

  // In the order of their ids.
  static std::vector<Person*> everybody();

 private:
  struct Roll;
  static std::vector<Roll>& rolls();
  static Roll& roll_of(const Person& person);

  Person& person_;
  std::size_t position_;  // on its roll
};

}  // namespace velmora
