#pragma once

#include "library/foundation/ColorArgb.h"

namespace game {

/// The colours that the interface shares. One that a single drawing uses stands beside that drawing.
namespace Palette {

using vorel::ColorArgb;

// Texts
constexpr ColorArgb Ink(30, 30, 30);  // also the outline of white text
constexpr ColorArgb White(255, 255, 255);
constexpr ColorArgb Black(0, 0, 0);
constexpr ColorArgb Quiet(96, 96, 96);
constexpr ColorArgb Disabled(128, 128, 128);
constexpr ColorArgb Faint(154, 154, 154);
constexpr ColorArgb Red(255, 15, 15);     // faults and losses
constexpr ColorArgb Blue(51, 133, 255);   // labels and gains
constexpr ColorArgb Yellow(255, 255, 0);  // increases
constexpr ColorArgb Brown(84, 40, 18);    // tags
constexpr ColorArgb MessageInk(40, 40, 40);
constexpr ColorArgb ButtonInk(50, 50, 50);
constexpr ColorArgb ButtonOutline(215, 215, 215);
constexpr ColorArgb Highlight(241, 255, 119);  // behind the chosen text

// Scroll bars
constexpr ColorArgb ScrollRim(225, 225, 225);
constexpr ColorArgb ScrollThumbRim(0, 159, 33);
constexpr ColorArgb ScrollThumb(0, 235, 48);

// For `DrawLayeredFrame`: from the outside in
inline constexpr ColorArgb MessageBody[] = {{197, 205, 219}, {245, 251, 247}};
inline constexpr ColorArgb ListRow[] = {{193, 193, 193}, White};
inline constexpr ColorArgb LockedRow[] = {{164, 164, 164}, {210, 215, 217}};
inline constexpr ColorArgb GoodsBox[] = {{130, 190, 185}, {195, 247, 243}};
inline constexpr ColorArgb Notice[] = {{130, 154, 255}, White, {48, 97, 199}};
inline constexpr ColorArgb Footer[] = {{63, 106, 125}, White, {112, 151, 163}};

}  // namespace Palette

}  // namespace game
