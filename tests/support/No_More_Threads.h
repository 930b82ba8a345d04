#pragma once

#include <pthread.h>

#include <cstddef>

namespace support {

// While it lives, no thread can be started: each would get a stack larger than the address space.
class No_More_Threads {
 public:
  No_More_Threads() {
    pthread_getattr_default_np(&before_);
    pthread_attr_t endless;
    pthread_getattr_default_np(&endless);
    pthread_attr_setstacksize(&endless, std::size_t{1} << 47);
    pthread_setattr_default_np(&endless);
    pthread_attr_destroy(&endless);
  }
  No_More_Threads(const No_More_Threads&) = delete;
  No_More_Threads& operator=(const No_More_Threads&) = delete;
  ~No_More_Threads() {
    pthread_setattr_default_np(&before_);
    pthread_attr_destroy(&before_);
  }

 private:
  pthread_attr_t before_;
};

}  // namespace support
