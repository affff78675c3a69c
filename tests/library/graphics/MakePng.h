/*
 * Makes the bytes of a PNG filled with one colour, red by default, so that tests need no picture
 * file.
 */
#pragma once

#include "engine/pictures/ImageFile.h"
#include "library/foundation/lists/Array.h"
#include "library/foundation/values/ColorArgb.h"

/// The file of a picture in one colour.
inline vorel::Bytes MakePng(int width, int height, vorel::ColorArgb color = vorel::ColorArgb(255, 0, 0)) {
    engine::Image picture = {{width, height}, {}};
    // Each round adds one pixel as four bytes in the order R, G, B, A.
    for (int i = 0; i < width * height; ++i)
        for (const int32_t channel : {color.R(), color.G(), color.B(), color.A()})
            picture.pixels.push_back(static_cast<uint8_t>(channel));
    return vorel::Bytes::Of(engine::EncodePng(picture));
}
