#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>

#include "core/engine/Object_Block.h"

namespace velmora {

// A block that runs its due objects in the order of their slots. It keeps the revisions together, eight to a cache
// line, and the earliest of each line apart: a step reads only the lines in which something is due.
class Execution_Block final : public Object_Block {
 public:
  static const std::uint32_t _data_offset;

  Execution_Block(Scheduled_Component_Manager_Base& manager, const Block_Layout& layout);

  void Step(Revision now) override;
  void prefetch() const override;

 private:
  friend class Object_Block;

  static constexpr std::uint32_t per_line = __cache_line_size / sizeof(Revision);
  struct alignas(__cache_line_size) Line {
    std::array<Revision, per_line> revisions;
  };
  struct Earliest {
    Revision revision = __revision_omega;
    std::uint32_t slot = 0;
  };

  Revision get(std::uint32_t slot) const override;
  void set(std::uint32_t slot, Revision revision) override;
  std::uint32_t next_due(Revision now, std::uint32_t& cursor) const;
  Revision end_step();
  std::uint32_t line_count() const { return (capacity() + per_line - 1) / per_line; }

  const std::unique_ptr<Earliest[]> earliest_in_line_;
  const std::unique_ptr<Line[]> lines_;
  std::atomic<std::uint32_t> likely_next_slot_ = 0;  // the earliest at the end of the last step
};

}  // namespace velmora
