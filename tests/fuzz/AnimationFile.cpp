#include <cstddef>
#include <cstdint>

#include "library/foundation/values/Error.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

using namespace vorel;

/// Every frame of an animation that loads can be sampled and cut into depth groups, also mirrored.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        const auto animation = KeyframeSpriteAnimation::CreateFromBytes(Bytes::Of({data, size}));
        do {
            const int32_t time = animation->GetCurrentTime();
            animation->IsBlankAt(time);
            animation->GetFrameBoundsPreferExplicit(KeyframeSpriteAnimation::MakeTime(time, true));
            animation->GetDepthGroups(time, 2);
        } while (!animation->Tick());
    } catch (const Error&) {
    }
    return 0;
}
