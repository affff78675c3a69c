/*
 * Finds or makes shared entries for drawing states, so that primitives drawn alike can refer to
 * the same object. A paint becomes a key of addresses and plain values; shaders first go through a
 * list of materials, because only the same material object gives the same key. Entries hold their
 * picture weakly but their material firmly. Lookups set an entry's idle count back to zero, while
 * Tick raises it and drops what has waited too long.
 */
#include "library/graphics/drawing/MaterialCache.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "library/foundation/program/GameConfig.h"
#include "library/graphics/images/ImageTexture.h"

namespace vorel {
namespace {

constexpr int32_t MaxIdleSteps = 50;

engine::Paint PaintOf(const Ref<ImageTexture>& image) {
    if (!image || !image->PrepareForDraw()) return {};
    return {.texture = image->GetTexture(), .target = image->GetTarget(), .source = image->GetArea()};
}

// Numbers and matrices pass unchanged. For a colour or an image the overloads below match as well,
// and C++ prefers them to a template.
template <typename T>
T ToEngineValue(const T& value) {
    return value;
}
engine::Material::Vector ToEngineValue(const FloatColor& color) {
    return {color.r, color.g, color.b, color.a};
}
engine::Material::Picture ToEngineValue(const Ref<ImageTexture>& image) {
    const engine::Paint paint = PaintOf(image);
    if (!paint.texture && !paint.target) return {};
    return {paint.texture, paint.target, paint.source};
}

}  // namespace

// `hasPicture` is remembered because an expired weak reference looks like one that was never set;
// without it, entries without a picture would count as released.
MaterialEntry::MaterialEntry(const engine::Paint& paint, const ImageTexture* image, int32_t drawTag)
    : imageName(image ? image->GetPixelHolder().GetName() : nullptr),
      drawTag(drawTag),
      texture(paint.texture),
      target(paint.target),
      material(paint.material),
      tint(paint.tint),
      blend(paint.blend),
      isGrey(paint.isGrey),
      fadesOut(paint.fadesOut),
      hasPicture(paint.texture || paint.target) {}

void MaterialEntry::Keep() {
    idleSteps = 0;
    if (const auto held = texture.lock()) held->lastUse = GameConfig::FrameCounter;
}

engine::Paint MaterialEntry::GetPaint() const {
    return {.texture = texture.lock(),
            .target = target.lock(),
            .tint = tint,
            .blend = blend,
            .isGrey = isGrey,
            .fadesOut = fadesOut,
            .material = material};
}

void MaterialEntry::ApplyTo(engine::Paint& paint) const {
    paint.material = material;
    paint.tint = tint;
    paint.blend = blend;
    // A paint that is grey already stays grey, even if this entry isn't.
    paint.isGrey |= isGrey;
}

Text MaterialEntry::GetName() const {
    std::string name = material ? material->name : hasPicture ? "picture" : "plain";
    if (tint.alpha > 0) name += " tinted";
    if (isGrey) name += " grey";
    if (fadesOut) name += " turned";
    if (blend == engine::Blend::Subtract) name += " subtracted";
    return Text::FromUtf8(name);
}

MaterialCache& MaterialCache::GetInstance() {
    static MaterialCache cache;
    return cache;
}

size_t MaterialCache::KeyHash::operator()(const Key& key) const {
    const auto& [red, green, blue, alpha] = key.tint;
    // Packs flags, blending and tint side by side: blue 1 and alpha 2 alone give 1 << 8 | 2 = 258.
    // Red is widened first, as 255 << 24 doesn't fit in an int.
    const size_t rest = size_t(key.fadesOut) << 34 | size_t(key.isGrey) << 33 | size_t(key.blend) << 32 |
                        size_t(red) << 24 | green << 16 | blue << 8 | alpha;
    const std::hash<const void*> hash;
    return (hash(key.picture) + hash(key.material) + size_t(key.drawTag)) ^ rest * 0x9E3779B97F4A7C15u;
}

// The returned reference survives later insertions, but not the erasing of its entry by `Tick` or
// `Clear`; whoever needs it longer must copy the Ref.
const Ref<MaterialEntry>& MaterialCache::GetForDrawState(const engine::Paint& paint,
                                                         const ImageTexture* image, int32_t drawTag) {
    const void* picture = paint.texture ? static_cast<const void*>(paint.texture.get()) : paint.target.get();
    Ref<MaterialEntry>& entry = entries[{
        picture, paint.material.get(), drawTag, paint.tint, paint.blend, paint.isGrey, paint.fadesOut}];
    // A new picture can lie where one that has gone lay before
    if (!entry || entry->IsReleased()) entry = MakeRef<MaterialEntry>(paint, image, drawTag);
    entry->idleSteps = 0;
    return entry;
}

Ref<MaterialEntry> MaterialCache::GetForShader(const Shader& shader, const Ref<ImageTexture>& image,
                                               const std::vector<MaterialProperty>& properties) {
    std::vector<engine::Material::Property> values;
    for (const MaterialProperty& property : properties)
        std::visit(
            [&](const auto& value) {
                values.push_back({property.name, ToEngineValue(value)});
            },
            property.value);
    const auto made = std::make_shared<const engine::Material>(shader, std::move(values));
    // Compares contents, not addresses. The address goes into the key, so keeping two equal
    // materials would split one state into two entries.
    const auto known = std::ranges::find_if(materials, [&](const auto& other) { return *other == *made; });

    engine::Paint paint = PaintOf(image);
    paint.material = known != materials.end() ? *known : materials.emplace_back(made);
    return GetForDrawState(paint, image.get());
}

Ref<MaterialEntry> MaterialCache::GetForImage(const MaterialEntry& model, const Ref<ImageTexture>& image) {
    engine::Paint paint = PaintOf(image);
    model.ApplyTo(paint);
    return GetForDrawState(paint, image.get(), model.drawTag);
}

void MaterialCache::Tick() {
    // Entries go first because they hold materials: below, a count of 1 means that only the list
    // is left. An entry whose count was just set to 0 outlives 50 steps and goes at the 51st.
    std::erase_if(entries, [](const auto& item) {
        return item.second->IsReleased() || ++item.second->idleSteps > MaxIdleSteps;
    });
    std::erase_if(materials, [](const auto& material) { return material.use_count() == 1; });
}

void MaterialCache::Clear() {
    entries.clear();
    materials.clear();
}

}  // namespace vorel
