#pragma once

#include <cstdint>

#include "library/foundation/maths/Rect.h"
#include "library/foundation/values/ColorArgb.h"

namespace vorel {

/// The number of a track of an animation. A type of its own, so that no call takes a time for a track.
struct AnimationTrack {
    static const AnimationTrack All;

    constexpr explicit AnimationTrack(int32_t index) : index(index) {}
    constexpr AnimationTrack operator+(int32_t count) const { return AnimationTrack(index + count); }

    friend constexpr bool operator==(AnimationTrack, AnimationTrack) = default;

    int32_t index;
};

inline constexpr AnimationTrack AnimationTrack::All{-1};

/// Around the origin: `x` turns left into right, `y` top into bottom.
struct Mirroring {
    IntRect Apply(const IntRect& box) const;

    bool x = false, y = false;
};

/// What a track of an animation shows at one time.
struct AnimationPart {
    /// What isn't a picture. All other kinds below 0 are points that the game looks up; they are never drawn.
    enum : int32_t {
        Nothing = -1,
        Box = -2,    // filled
        Frame = -3,  // the outline of a box
        Line = -4,   // from the position by the size
        Edge = -8,   // one or two lines from the position, by the source's corner and by the size
        Depth = -9,  // begins a new depth group
    };

    /// Whether it takes up room on the screen.
    bool IsVisible() const { return kind >= 0 || kind == Box || kind == Frame || kind == Line; }
    bool IsPoint() const { return !IsVisible() && kind != Nothing && kind != Edge && kind != Depth; }
    IntRect GetBox() const { return {x, y, width, height}; }
    IntRect GetSource() const { return {sourceX, sourceY, width, height}; }
    ColorArgb GetOpaqueColor() const { return ColorArgb(color.R(), color.G(), color.B()); }
    AnimationPart Mirrored(Mirroring mirroring) const;

    int32_t time = 0;
    int32_t kind = 0;                  // from 0 on the number of a picture
    int32_t sourceX = 0, sourceY = 0;  // the corner of the picture's piece
    int32_t width = 0, height = 0;
    int32_t x = 0, y = 0;  // from the animation's origin
    bool flipX = false, flipY = false;
    int32_t blend = 0;              // 0: opaque; 1: translucent; 2: adds light; 3: takes it away
    ColorArgb color = ColorArgb();  // of shapes; the opacity counts only when they or pictures are blended
};

}  // namespace vorel
