#pragma once

#include <string_view>
#include <vector>

#include "engine/files/Files.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/storage/files/ResourcePack.h"
#include "tests/TemporaryFolder.h"
#include "tools/Converters.h"

/// The file that the content builder makes of a description. Its pictures 0 and 1 are `sheet`, 64 x 32, and
/// `wheel`, 20 x 20.
inline vorel::Bytes BuildAnimation(std::string_view description) {
    const auto toBytes = [](std::string_view text) { return std::vector<uint8_t>(text.begin(), text.end()); };
    const TemporaryFolder pack;
    engine::Files::Write(pack / "images.txt", toBytes("sheet.png,64x32\npictures/wheel.png,20x20\n"));
    PackWriter writer;
    ConvertAnimation({pack / "test.animation", "test.animation", toBytes(description)}, writer);
    return vorel::ResourcePack::OpenFromBytes(writer.ToBytes()).ReadBytes(u"test.animation");
}

inline vorel::Ref<vorel::KeyframeSpriteAnimation> MakeAnimation(std::string_view description) {
    return vorel::KeyframeSpriteAnimation::CreateFromBytes(BuildAnimation(description));
}
