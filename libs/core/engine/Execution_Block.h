#pragma once

#include <array>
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

 private:
  friend class Object_Block;

  static constexpr std::uint32_t per_line = __cache_line_size / sizeof(Revision);
  struct alignas(__cache_line_size) Line {
    std::array<Revision, per_line> revisions;
  };

  Revision get(std::uint32_t slot) const override;
  void set(std::uint32_t slot, Revision revision) override;
  std::uint32_t next_due(Revision now, std::uint32_t& cursor) const;
  Revision earliest() const;
  std::uint32_t line_count() const { return (capacity() + per_line - 1) / per_line; }

  const std::unique_ptr<Revision[]> earliest_in_line_;
  const std::unique_ptr<Line[]> lines_;
};

}  // namespace velmora
