#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "game/context/progress/Season.h"
#include "library/graphics/animation/AnimationPart.h"
#include "tools/painter/tracing/Sprite.h"

namespace painter {

using game::SeasonCount;

/// What the game finds places by: a user's, or a lane's.
constexpr int32_t MarkerPoint = -99;

/// An entry of `images.txt`.
struct Image {
    static Image Of(const Cutout& cutout);
    /// Light is soft, and gets half the pixels each way.
    static Image OfLight(const Cutout& cutout);

    const Png& In(int season) const { return seasons[size_t(season) % seasons.size()]; }
    /// The image as a cutout, whatever its pixels a unit.
    Cutout ToCutout(int season = 0) const;

    Box box;
    std::vector<Png> seasons;  // one for the whole year, or one for each
};

/// An animation with every frame spelled out, by track and time.
using Flipbook = std::vector<std::vector<vorel::AnimationPart>>;

/// A piece of an image, with its upper left corner at x and y.
vorel::AnimationPart Shown(int image, const Box& cell, int x, int y);
/// One that is never seen, at the unit nearest to a place.
vorel::AnimationPart Marker(int32_t kind, Vector seen = {});

/// All that is painted for one record.
struct Artwork {
    static Artwork FromBytes(std::span<const uint8_t> bytes);
    std::vector<uint8_t> ToBytes() const;

    std::vector<Image> images;
    Flipbook picture{};  // its parts name `images`
    Flipbook glow{};     // empty if nothing shines
};

}  // namespace painter
