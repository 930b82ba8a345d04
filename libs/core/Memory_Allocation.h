// Memory accounting of component objects. The hooks are the places where a build that measures would fill the tables;
// here they are empty, so that they cost nothing.
#pragma once

namespace velmora {

inline void IncrementMemory(unsigned /*type_id*/, unsigned /*bytes*/) {}
inline void DecrementMemory(unsigned /*type_id*/, unsigned /*bytes*/) {}
inline void IncrementBlock(unsigned /*type_id*/, unsigned /*iteration*/, unsigned /*blk_size*/, unsigned /*num_cells*/,
                           unsigned /*cell_size*/) {}

}  // namespace velmora
