/*
 * Hands out one shared entry for all paints that agree in picture, tint, blending and the two
 * flags. Entries hold their picture weakly, so the cache never keeps a texture or target alive.
 * Get resets an entry's idle count and Tick raises it, which decides when an unused entry is
 * dropped.
 */
#include "library/graphics/MaterialCache.h"

#include <functional>

#include "library/foundation/GameConfig.h"

namespace vorel {

static constexpr int32_t MaxIdleSteps = 50;

// A weak pointer that never had a picture looks as expired as one whose picture has gone.
// hasPicture tells them apart, so a paint without a picture never counts as released.
MaterialEntry::MaterialEntry(const engine::Paint& paint)
    : texture(paint.texture),
      target(paint.target),
      tint(paint.tint),
      blend(paint.blend),
      isGrey(paint.isGrey),
      fadesOut(paint.fadesOut),
      hasPicture(paint.texture || paint.target) {}

void MaterialEntry::KeepPicture() const {
    if (const auto held = texture.lock()) held->lastUse = GameConfig::FrameCounter;
}

engine::Paint MaterialEntry::GetPaint() const {
    return {.texture = texture.lock(),
            .target = target.lock(),
            .tint = tint,
            .blend = blend,
            .isGrey = isGrey,
            .fadesOut = fadesOut};
}

size_t MaterialCache::KeyHash::operator()(const Key& key) const {
    const auto& [red, green, blue, alpha] = key.tint;
    const size_t rest = size_t(key.fadesOut) << 34 | size_t(key.isGrey) << 33 | size_t(key.blend) << 32 |
                        size_t(red) << 24 | green << 16 | blue << 8 | alpha;
    return std::hash<const void*>()(key.picture) ^ rest * 0x9E3779B97F4A7C15u;
}

const Ref<MaterialEntry>& MaterialCache::Get(const engine::Paint& paint) {
    const void* picture = paint.texture ? static_cast<const void*>(paint.texture.get()) : paint.target.get();
    Ref<MaterialEntry>& entry = entries[{picture, paint.tint, paint.blend, paint.isGrey, paint.fadesOut}];
    // A new picture can lie where one that has gone lay before
    if (!entry || entry->IsReleased()) entry = MakeRef<MaterialEntry>(paint);
    entry->idleSteps = 0;
    return entry;
}

void MaterialCache::Tick() {
    std::erase_if(entries, [](const auto& item) {
        // An entry outlives 50 ticks after its last Get and goes at the 51st; one that lost its
        // picture goes at once.
        return item.second->IsReleased() || ++item.second->idleSteps > MaxIdleSteps;
    });
}

}  // namespace vorel
