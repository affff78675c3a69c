/*
 * Loads the input as an image pack and draws once for each animation in it, with a new frame begun
 * before each drawing. The pack is made anew for every input, while the renderer and the graphics
 * on top of it are kept between runs.
 */
#include <cstddef>
#include <cstdint>

#include "engine/drawing/RecordingRenderer.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/TextureAtlas.h"

using namespace vorel;

/// Whatever was loaded can be drawn.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    TextureAtlas::Instance().enabled = false;
    static engine::RecordingRenderer renderer;
    static Graphics2D g(renderer);
    const Ref<ImagePack> pack = ImagePack::Create();
    try {
        pack->LoadFromResourcePack(Bytes::Of({data, size}));
        for (size_t i = 0; i < pack->GetAnimations().size(); ++i) {
            renderer.BeginFrame({1280, 720});
            pack->DrawAnimationAtTimeAnchored(g, 0, 0, static_cast<int32_t>(i), 1, Anchor::Center);
        }
    } catch (const Error&) {
    }
    // Outside the try, so that a pack whose loading or drawing threw is disposed of as well.
    pack->Dispose();
    return 0;
}
