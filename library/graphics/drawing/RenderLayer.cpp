/*
 * Keeps each layer's picture in an off-screen target and brings it up to date once a frame. What
 * the callbacks draw is recorded in two contexts, one for the main content and one for the
 * sub-layers, and `Present` sends the batches of both to the target together. `RenderAll` takes
 * the listed layers by order: size first, then sub-layers, then content. A running `Pass`
 * redirects the renderer, and holds back resizing, nested rendering and the end of the layer.
 * Unlisted temporary layers use the same path to repaint an existing image.
 */
#include "library/graphics/drawing/RenderLayer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <exception>
#include <string>
#include <tuple>
#include <utility>

#include "engine/program/Application.h"
#include "engine/program/Log.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/ProfileSampler.h"

namespace vorel {
namespace {

// Bounds for the sides of a target, in pixels. The renderer's own limit applies too if it is
// lower.
constexpr int32_t SmallestSide = 32, LargestSide = 8192;
constexpr int32_t BlurredFrames = 3;  // until a picture that doesn't change is soft enough

// Null without an application. A layer made then never gets an image, since `EnsureTarget`
// refuses.
engine::Renderer* FindRenderer() {
    engine::Application* application = engine::Application::Get();
    return application ? &application->GetWindow().GetRenderer() : nullptr;
}

// Scaling comes first, so the offset isn't scaled: with factor 2 and x = 10, a point at 5 lands on
// 20.
Matrix3x3 MakeTransform(float x, float y, float scaleX, float scaleY) {
    return Matrix3x3::ScalingAbout(scaleX, scaleY) * Matrix3x3::Translation(x, y);
}

}  // namespace

/// The layer's image is the target as long as it lives. A layer that is released meanwhile lasts until then.
class RenderLayer::Pass {
public:
    // Needs a layer that has a renderer and an image, and that is held by a `Ref`. The previous
    // target is remembered, so passes can nest, also those of different layers.
    explicit Pass(RenderLayer& drawn)
        : layer(drawn.shared_from_this()), outerTarget(layer->renderer->GetTarget()) {
        layer->renderer->SetTarget(layer->image->GetTarget());
        ++layer->ownPasses;
        ++runningPasses;
    }
    ~Pass() {
        --runningPasses;
        layer->renderer->SetTarget(outerTarget);
        // `Release` in the middle of a callback only sets the flag; the outermost pass then frees
        // the content. With sub-layers drawn inside `Render` the count goes 2, 1, 0, and only the
        // last step frees.
        if (--layer->ownPasses == 0 && layer->released) layer->FreeContent();
    }
    Pass(const Pass&) = delete;
    Pass& operator=(const Pass&) = delete;

private:
    // Must stay declared before `outerTarget`, whose initializer reads it.
    const Ref<RenderLayer> layer;
    const std::shared_ptr<engine::Target> outerTarget;
};

RenderLayer::RenderLayer(Private, engine::Renderer* renderer, int32_t order, int32_t scale)
    : renderer(renderer), order(order), requestedScale(std::max(scale, 1)) {
    blur.iterations = 1;
    blur.spread = 1;
}

// Defined here because deleting the contexts takes the complete `Graphics2D`, which the header
// only declares.
RenderLayer::~RenderLayer() = default;

Ref<RenderLayer> RenderLayer::Create(LayerDrawCallback draw, LayerSubLayerCallback drawSubLayers,
                                     LayerSizeCallback getSize, int32_t order, int32_t scale) {
    return MainThreadInvoker::RunWithResult([&] {
        const auto layer = MakeRef<RenderLayer>(Private(), FindRenderer(), order, scale);
        layer->drawContent = std::move(draw);
        layer->drawSubLayers = std::move(drawSubLayers);
        layer->getSize = std::move(getSize);
        // The size callback must be set by now. With a window, the layer then has its image before
        // the caller gets it.
        layer->UpdateSize();
        // Finds the first living layer of a higher order, so equal orders keep the order of
        // creation: a new 0 among 0, 0, 5 goes third. The list holds weak references and keeps no
        // layer alive.
        const auto place = std::find_if(layers.begin(), layers.end(), [&](const Weak<RenderLayer>& other) {
            const Ref<RenderLayer> existing = other.lock();
            return existing && existing->order > order;
        });
        layers.insert(place, layer);
        return layer;
    });
}

Ref<RenderLayer> RenderLayer::CreateTemporary(ImageTexture& painted) {
    painted.PrepareForDraw();  // before that its size may not be known
    const LayerSize size = {painted.GetDisplayWidth(), painted.GetDisplayHeight(), painted.GetOptions()};
    if (size.width <= 0 || size.height <= 0 || !DeviceCanvas::GetInstance()) return nullptr;
    const auto layer = MakeRef<RenderLayer>(Private(), FindRenderer(), 0, 1);
    // A new layer has no image that could fit already, so false can only mean that none could be
    // made.
    return layer->EnsureTarget(size) ? layer : nullptr;
}

void RenderLayer::RenderInto(ImageTexture& painted) {
    if (!Render() || painted.IsDisposed()) return;
    // Only the part that the image covers is read back, since the target may be larger: 20 x 10
    // units at scale 2 need 40 x 20 pixels, but the target has 40 x 32.
    const engine::Size pixels = {painted.GetDisplayWidth() * scale, painted.GetDisplayHeight() * scale};
    const auto texture = std::make_shared<engine::Texture>(pixels, options.filter);
    renderer->ReadPixels(image->GetTarget(), {0, 0, pixels.width, pixels.height}, texture->Pixels());
    texture->MarkChanged();
    painted.ReplacePixels(texture);
}

void RenderLayer::PostImageTask(const LayerDrawCallback& draw, const Ref<ImageTexture>& image) {
    // The layer lives only for this call. Without a size callback, its texts are painted into the
    // pixels instead of riding on the image.
    MainThreadInvoker::Run([&] {
        const Ref<RenderLayer> layer = CreateTemporary(*image);
        if (!layer) return;
        layer->drawContent = draw;
        layer->RenderInto(*image);
    });
}

Ref<Graphics2D> RenderLayer::CreateGraphics(const Ref<ImageTexture>& image) {
    const Ref<RenderLayer> layer = CreateTemporary(*image);
    if (!layer) return nullptr;
    // The context of the sub-layers is the one that keeps what is drawn until the layer is rendered
    layer->RebuildSubLayers([&](Graphics2D& g, RenderLayer&) { g.DrawImage(image, 0, 0); });
    // Runs as the deleter, when the last reference to the context goes. It holds the layer, which
    // owns the context, and the image's present texture, which the recorded batches still draw
    // from.
    const auto finish = [layer, image, keptUntilThen = image->GetTexture()](Graphics2D*) {
        // An exception that left a deleter would end the program, so errors are logged here.
        try {
            layer->RebuildSubLayers(nullptr);
            layer->RenderInto(*image);
        } catch (const std::exception& error) {
            DebugLog::Log(u"an image could not be painted: " + Text::FromUtf8(error.what()), *layer);
        }
    };
    return {layer->subLayerGraphics.get(), finish};
}

void RenderLayer::RenderAll() {
    // Tidied before the loop, not in it. A layer released during the loop stays listed until the
    // next frame, but has no image and so isn't drawn.
    std::erase_if(layers, [](const Weak<RenderLayer>& listed) {
        const Ref<RenderLayer> layer = listed.lock();
        return !layer || layer->released;
    });
    for (size_t i = 0; i < layers.size(); ++i) {  // callbacks can add layers
        const Ref<RenderLayer> layer = layers[i].lock();
        if (!layer) continue;
        try {
            layer->UpdateSize();
            layer->Render();
            layer->hasFailed = false;
        } catch (const std::exception& error) {
            if (std::exchange(layer->hasFailed, true)) continue;
            engine::Log(std::string("a layer could not be drawn: ") + error.what());
            // Has to be called inside the handler, where `current_exception` still yields this
            // error.
            if (onError) onError(std::current_exception());
        }
    }
}

void RenderLayer::ReleaseAll() {
    MainThreadInvoker::Run([] {
        // The list is emptied first, because ending a layer destroys callbacks, whose owners may
        // change the list. Going backwards ends layers of higher order before the lower ones they
        // may show.
        const std::vector<Weak<RenderLayer>> ending = std::exchange(layers, {});
        for (auto layer = ending.rbegin(); layer != ending.rend(); ++layer)
            if (const Ref<RenderLayer> living = layer->lock()) living->Release();
    });
}

void RenderLayer::Release() {
    MainThreadInvoker::Run([this] {
        released = true;
        if (ownPasses == 0) FreeContent();
    });
}

void RenderLayer::FreeContent() {
    if (image) image->Dispose();
    image = nullptr;
    mainGraphics = nullptr;
    subLayerGraphics = nullptr;
    blur = {};
    // What the callbacks hold may be the last to hold this layer
    const auto ended = std::tuple(std::exchange(drawContent, nullptr),
                                  std::exchange(drawSubLayers, nullptr),
                                  std::exchange(getSize, nullptr));
}

// Size

int32_t RenderLayer::GetWindowScale() {
    // The 0.01 keeps a tiny excess from costing a whole step: a quotient of 2.005 still gives 2,
    // while 1.5 gives 2 as well.
    return std::max(TruncateToInt(std::ceil(Display::GetLayoutScale() / 100 - 0.01f)), 1);
}

int32_t RenderLayer::ChooseScale(int32_t width, int32_t height, int32_t wantedScale, int32_t largestSide) {
    // At least 1, against a division by zero. With 3000 units and 8192 pixels allowed, the
    // division gives 2, so a wanted 4 becomes 2. Above 8192 units it gives 0, which is raised to
    // 1.
    const int32_t longest = std::max({width, height, 1});
    return std::clamp(largestSide / longest, 1, std::max(wantedScale, 1));
}

int32_t RenderLayer::GetTargetWidth() const {
    if (!image) throw NullError("a layer without an image has no width");
    return image->GetWidth();
}

int32_t RenderLayer::GetTargetHeight() const {
    if (!image) throw NullError("a layer without an image has no height");
    return image->GetHeight();
}

void RenderLayer::UpdateSize() {
    if (renderer && !released && getSize) EnsureTarget(getSize());
}

bool RenderLayer::EnsureTarget(const LayerSize& size, bool force) {
    if (!MainThreadInvoker::IsMainThread())
        return MainThreadInvoker::RunWithResult([&] { return EnsureTarget(size, force); });
    // During a pass the present image is the target being drawn to, so it can't be exchanged.
    if (!renderer || released || ownPasses > 0) return false;

    const int32_t wantedScale = std::max(requestedScale, GetWindowScale());
    const int32_t largestSide = std::min(renderer->GetLargestSide(), LargestSide);
    const int32_t oldScale =
        std::exchange(scale, ChooseScale(size.width, size.height, wantedScale, largestSide));
    // The flag is shared by all layers and tested last, so one warning is logged in a run, and
    // only in development.
    if (scale != wantedScale && GameConfig::DevelopmentMode && !std::exchange(sizeWarningLogged, true))
        DebugLog::Log(Text::FromUtf8("a layer is too large for " + std::to_string(wantedScale) +
                                     " pixels a unit, and gets " + std::to_string(scale)),
                      *this);

    const engine::Size pixels = {std::clamp(size.width * scale, SmallestSide, largestSide),
                                 std::clamp(size.height * scale, SmallestSide, largestSide)};
    // Equal pixels aren't enough: 10 units fill the minimum of 32 pixels at scale 1 and at scale
    // 2, but the image's size in units differs.
    const bool fits = HasTarget() && scale == oldScale && image->GetTarget()->GetSize() == pixels &&
                      options.format == size.options.format && options.filter == size.options.filter;
    if (fits && !force) return false;

    const auto target = renderer->CreateTarget(pixels, size.options.filter);
    if (image) image->Dispose();
    image = ImageTexture::FromTarget(target);
    image->SetName(u"layer");
    // Taken from the pixels, not from the wanted size, so that a unit keeps its scale: 5 units at
    // scale 3 would be 15 pixels, become 32, and are shown as 10 units.
    image->SetDisplaySize(pixels.width / scale, pixels.height / scale);
    options = size.options;
    // A new opaque picture starts out black, even if `Clear` had asked for another colour.
    if (options.format == ImageFormat::Opaque) background = ColorArgb(0, 0, 0);
    mainGraphics = std::make_unique<Graphics2D>(*renderer, *this);
    // This context outlives a change of image, but its content is marked invalid and is drawn anew
    // for the new scale.
    if (!subLayerGraphics) subLayerGraphics = std::make_unique<Graphics2D>(*renderer, *this);
    subLayersValid = false;
    dirty = true;
    return true;
}

// Drawing

/// What rides on the layer's image makes room for that of a new picture, and comes back if there is none.
class RenderLayer::RiderKeeper {
public:
    // If the image carried A and B, they move to the old lists and the callback starts with empty
    // ones. After a new picture they are dropped at the next call; otherwise, also after an
    // exception, the second swap brings them back.
    explicit RiderKeeper(RenderLayer& layer) : layer(layer) {
        layer.oldLabels.clear();
        layer.oldNodes.clear();
        layer.oldRegions.clear();
        Swap();
    }
    ~RiderKeeper() {
        if (!hasNewPicture) Swap();
    }
    RiderKeeper(const RiderKeeper&) = delete;
    RiderKeeper& operator=(const RiderKeeper&) = delete;

    bool hasNewPicture = false;

private:
    void Swap() {
        layer.image->queuedLabels.swap(layer.oldLabels);
        layer.image->queuedNodes.swap(layer.oldNodes);
        layer.image->touchRegions.swap(layer.oldRegions);
    }

    RenderLayer& layer;
};

void RenderLayer::Clear(ColorArgb color) {
    MainThreadInvoker::Run([&] {
        background = color;
        dirty = true;
    });
}

// Fills at most once for each `Clear`. The colour waits until a picture is really presented; with
// none pending, new content goes over what the target holds.
void RenderLayer::DrawBackground() {
    if (background) renderer->Clear(ToEngineColour(*background));
    background.reset();
}

void RenderLayer::FlushNow() {
    if (!HasTarget()) return;
    const Pass pass(*this);
    MeshBatch& batch = mainGraphics->GetCurrentMeshBatch();
    // Has to come before the batch. It also uses up the colour, so the later `Present` doesn't
    // paint over what is flushed here.
    DrawBackground();
    batch.Build();
    batch.Draw(*renderer, ToPixels(mainPlacement.matrix));
    batch.Reset();
}

void RenderLayer::RenderNow() {
    MainThreadInvoker::Run([this] { Render(); });
}

bool RenderLayer::Render() {
    DeviceCanvas* const device = DeviceCanvas::GetInstance();
    // A callback that asks for its own layer to be rendered ends here, so there is no recursion.
    if (!HasTarget() || !device || ownPasses > 0) return false;

    const ProfileGuard sample(u"render layer");
    const Pass pass(*this);
    // Comes before the content because it may set `dirty`. The content callback can ask for that,
    // and must answer true for changed sub-layers to be shown.
    UpdateSubLayers();

    // Declared after the pass and so destroyed before it: the swap back needs the image, which the
    // end of the pass may free.
    RiderKeeper riders(*this);
    bool drew = true;
    if (drawContent) {
        const DeviceDrawing drawing = device->BeginDraw(*mainGraphics);
        drawing->SetZoom(static_cast<float>(scale * 100));
        // Blurred with the rest, or painted once and for all, they belong to the picture
        drawing->textCarrier = blurOn || !getSize ? nullptr : image.get();
        drew = drawContent(*drawing, *this);
    }
    if (drew) Present();
    // Set only after `Present`, so an error there brings the old riders back too. It also leaves
    // `dirty` set for the next attempt.
    riders.hasNewPicture = drew;
    dirty = false;

    // The blur works in place and adds up: a new picture is blurred at count 0, then again at 1
    // and 2 while nothing changes, and left alone from 3 on.
    unchangedFrames = drew ? 0 : std::min(unchangedFrames + 1, BlurredFrames);
    if (blurOn && unchangedFrames < BlurredFrames)
        blur.ProcessImage(*renderer, image->GetTarget(), image->GetTarget());
    return drew;
}

void RenderLayer::Present() {
    DrawBackground();

    placedBatches.clear();
    const auto add = [&](const std::unique_ptr<MeshBatch>& batch, const Placement& placement) {
        // Bare pointers into the two contexts, good only for the call below; the vector is kept
        // just for its memory.
        placedBatches.push_back(
            {batch.get(), ToPixels(placement.matrix), placement.depth, DebugLog::IsRecordingDraws()});
    };
    for (const auto& batch : mainGraphics->GetMeshBatches()) add(batch, mainPlacement);
    size_t slot = 0;
    for (const auto& batch : subLayerGraphics->GetMeshBatches()) {
        // A slot is the index of its batch. With two placements and three batches, the third is
        // placed like the usual one.
        add(batch, slot < subLayerPlacements.size() ? subLayerPlacements[slot] : usualPlacement);
        ++slot;
    }
    MeshBatch::DrawTogether(*renderer, placedBatches);

    // What rides on the image is placed in units, not pixels, so the matrix is used without
    // `ToPixels`.
    const auto move = [&](auto& text) {
        const FloatVector2 place = mainPlacement.matrix.TransformPoint(text.x, text.y);
        text.x = place.x;
        text.y = place.y;
    };
    std::ranges::for_each(image->queuedLabels, move);
    std::ranges::for_each(image->queuedNodes, move);
}

// Sub-layers

void RenderLayer::UpdateSubLayers() {
    const auto any = [](const Graphics2D& g, bool (MeshBatch::*test)() const) {
        return std::ranges::any_of(g.GetMeshBatches(), [&](const auto& batch) { return ((*batch).*test)(); });
    };
    for (const auto* g : {mainGraphics.get(), subLayerGraphics.get()})
        for (const auto& batch : g->GetMeshBatches()) batch->KeepPictures();
    if (any(*mainGraphics, &MeshBatch::HasStaleEntries)) dirty = true;
    if (any(*subLayerGraphics, &MeshBatch::HasStaleEntries)) subLayersValid = false;
    // Redrawing asks the callback for everything. If the slots are valid and only lack what was
    // removed, bringing them up to date without the callback is enough.
    if (!subLayersValid)
        RedrawSubLayers();
    else if (any(*subLayerGraphics, &MeshBatch::HasRemovals))
        RebuildSubLayers(nullptr);
}

template <typename Begin, typename Draw>
void RenderLayer::DrawSubLayers(Begin begin, int32_t slot, const Draw& draw) {
    DeviceCanvas* const device = DeviceCanvas::GetInstance();
    if (!HasTarget() || !device) return;

    const Pass pass(*this);
    // An exception leaves this false, so the next frame draws all sub-layers again. Success
    // restores the former state: drawing one slot doesn't make the others valid.
    const bool wereValid = std::exchange(subLayersValid, false);  // in case of an error
    {
        // The block ends the drawing before the flags are settled.
        const DeviceDrawing drawing = (device->*begin)(*subLayerGraphics, slot);
        drawing->SetZoom(static_cast<float>(scale * 100));
        draw(*drawing);
    }
    subLayersValid = wereValid;
    dirty = true;
}

void RenderLayer::RedrawSubLayers() {
    // Without a callback the slots keep what they hold. `CreateGraphics` relies on this: its layer
    // is still marked invalid when it is rendered.
    if (drawSubLayers)
        DrawSubLayers(&DeviceCanvas::BeginDraw, -1, [this](Graphics2D& g) { drawSubLayers(g, *this); });
    subLayersValid = true;
    dirty = true;
}

void RenderLayer::DrawSlot(int32_t slot, const LayerSlotCallback& draw) {
    DrawSubLayers(&DeviceCanvas::BeginDraw, slot, [&](Graphics2D& g) { draw(g, *this, slot); });
}

void RenderLayer::RebuildSubLayers(const LayerSubLayerCallback& draw) {
    DrawSubLayers(&DeviceCanvas::BeginViewDraw, -1, [&](Graphics2D& g) {
        if (draw) draw(g, *this);
    });
}

// Placement

Matrix3x3 RenderLayer::ToPixels(const Matrix3x3& matrix) const {
    // Only the offset is multiplied, 10 units at scale 2 becoming 20 pixels. The content itself
    // was already recorded at that zoom and would otherwise be enlarged twice.
    std::array<float, 9> values = matrix.GetValues();
    values[6] *= static_cast<float>(scale);
    values[7] *= static_cast<float>(scale);
    return Matrix3x3(values);
}

RenderLayer::Placement& RenderLayer::GetSubLayerPlacement(int32_t slot) {
    if (slot < 0) throw IndexError("a layer has no slot " + std::to_string(slot));
    const auto index = static_cast<size_t>(slot);
    // Slots skipped on the way get the usual placement. Growing may move the vector, so the
    // returned reference is for immediate use only.
    if (index >= subLayerPlacements.size()) subLayerPlacements.resize(index + 1, usualPlacement);
    return subLayerPlacements[index];
}

void RenderLayer::SetLayerTransform(float x, float y, float z, float scaleX, float scaleY) {
    // Only stored, as in the setters below; the next `Present` applies it. The depth loses its
    // fraction: 2.9 becomes 2.
    mainPlacement = {MakeTransform(x, y, scaleX, scaleY), TruncateToInt(z)};
}

void RenderLayer::SetSubLayerTransform(int32_t slot, int32_t x, int32_t y, int32_t z, float scaleX,
                                       float scaleY) {
    GetSubLayerPlacement(slot) = {MakeTransform(static_cast<float>(x), static_cast<float>(y), scaleX, scaleY),
                                  z};
}

void RenderLayer::SetSubLayerMatrix(int32_t slot, const Matrix3x3& matrix) {
    // Leaves the depth at 0, whatever was set before.
    GetSubLayerPlacement(slot) = {matrix};
}

void RenderLayer::SetAllSubLayerTransforms(float x, float y, float z, float scaleX, float scaleY) {
    // Covers slots that are added later, while the fill overrides those placed one by one.
    usualPlacement = {MakeTransform(x, y, scaleX, scaleY), TruncateToInt(z)};
    std::ranges::fill(subLayerPlacements, usualPlacement);
}

void RenderLayer::SetAllSubLayerMatrices(const Matrix3x3& matrix) {
    usualPlacement = {matrix};
    std::ranges::fill(subLayerPlacements, usualPlacement);
}

// Blur

void RenderLayer::SetBlur(bool on) {
    // Setting the same value every frame must not restart the count of unchanged frames.
    if (on == blurOn) return;
    blurOn = on;
    unchangedFrames = 0;
    dirty = true;
    // Texts on the image would stay sharp above the blur; the next picture has them painted in.
    if (on && image) image->ClearRiders();
}

}  // namespace vorel
