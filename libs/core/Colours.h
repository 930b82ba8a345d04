// Colours packed into 32 bits: red in the low byte, alpha in the high byte. For hosts that draw what happens in a run;
// nothing in this project does.
#pragma once

#include <cstdint>

namespace velmora {

inline constexpr std::uint32_t RGBA_WHITE = 0xffffffff;
inline constexpr std::uint32_t RGBA_BLACK = 0xff000000;
inline constexpr std::uint32_t RGBA_GRAY = 0xff969696;
inline constexpr std::uint32_t RGBA_RED = 0xff0000ff;
inline constexpr std::uint32_t RGBA_GREEN = 0xff00ff00;
inline constexpr std::uint32_t RGBA_YELLOW = 0xff00a5ff;
inline constexpr std::uint32_t RGBA_BLUE = 0xffff0000;
inline constexpr std::uint32_t RGBA_PINK = 0xffff00ff;
inline constexpr std::uint32_t RGBA_PURPLE = 0xffaf00af;

}  // namespace velmora
