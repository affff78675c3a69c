#pragma once

#include "library/foundation/values/ColorArgb.h"

namespace game {

/// The colours that the interface shares: the cream, brass and bottle green of content/palette.css. One that
/// a single drawing uses stands beside that drawing.
namespace Palette {

using vorel::ColorArgb;

constexpr ColorArgb White(255, 255, 255);
constexpr ColorArgb Black(0, 0, 0);

// Grounds and their rims, each row from light to dark
constexpr ColorArgb Paper(255, 251, 238), Linen(247, 235, 207), Parchment(236, 216, 176);
constexpr ColorArgb Sand(205, 182, 140), Taupe(150, 128, 100);
constexpr ColorArgb BrassLight(255, 223, 136), Brass(244, 185, 66), BrassShade(203, 129, 40);
constexpr ColorArgb Mint(220, 234, 204), Sage(160, 208, 168), Green(63, 140, 105), Bottle(42, 96, 76);
constexpr ColorArgb Blackboard(33, 62, 52);
constexpr ColorArgb Mist(222, 235, 228), Haze(164, 203, 214), Night(51, 64, 75);

// Texts
constexpr ColorArgb Ink(51, 35, 27);  // also the outline of white text
constexpr ColorArgb Quiet(104, 84, 66);
constexpr ColorArgb Disabled(138, 122, 104);
constexpr ColorArgb Faint(168, 150, 124);
constexpr ColorArgb Red(193, 58, 41);     // faults and losses
constexpr ColorArgb Blue(38, 100, 147);   // labels and gains
constexpr ColorArgb Yellow = BrassLight;  // increases
constexpr ColorArgb MessageInk = Ink;
constexpr ColorArgb ButtonInk = Ink;
constexpr ColorArgb ButtonOutline = Linen;
constexpr ColorArgb Highlight = BrassLight;  // behind the chosen text

// Scroll bars
constexpr ColorArgb ScrollRim = Sand, ScrollTrack = Parchment;
constexpr ColorArgb ScrollThumbRim = Bottle, ScrollThumb = Green;

// For `DrawLayeredFrame`: from the outside in
inline constexpr ColorArgb MessageBody[] = {Sand, Paper};
inline constexpr ColorArgb ListRow[] = {Sand, Paper};
inline constexpr ColorArgb ChosenRow[] = {BrassShade, BrassLight};
inline constexpr ColorArgb LockedRow[] = {Sand, Parchment};
inline constexpr ColorArgb GoodsBox[] = {Sage, Mint};
inline constexpr ColorArgb Notice[] = {Ink, Brass, Bottle};
inline constexpr ColorArgb Footer[] = {Ink, Brass, Bottle};

}  // namespace Palette

}  // namespace game
