#pragma once

#include <cstdint>

namespace vorel {

// The numbers that the lists in `content/packs/common` give. `content/README.md` tells what each shows.

/// For `AnchoredImageDrawing::GetPattern`.
namespace CommonPattern {
enum : int32_t {
    Language = 0,
    Ring = 1,
    Wheel = 2,
    Balloon = 3,
    Arrows = 4,
    Account = 5,
    SignedIn = 6,
    SignedOut = 7,
    CheckBox = 8,
    Skin = 9,
    PadNotice = 10,
    Transfer = 11,
    TransferSigns = 12,
    Keys = 13,
    Cutout = 14,
    LinkButton = 15,
    LabelledButton = 16,
    Hub = 17,
    Train = 18,
    ScrollBar = 19,
    Signs = 20,
    News = 21,
    Backdrop = 22,
    Settings = 23,
    Logo = 24,
    Help = 25,
    Link = 26,
    Pad = 27,
};
}  // namespace CommonPattern

/// The images that are also drawn by themselves.
namespace CommonImage {
enum : int32_t { Languages = 16, Touch = 25 };
}  // namespace CommonImage

}  // namespace vorel
