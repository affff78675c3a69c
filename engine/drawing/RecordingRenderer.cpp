/*
 * Records the calls of a frame in their order and draws nothing. What is recorded goes through
 * `Add`, which takes the next slot of `calls` and notes the current target in it; `count` says how
 * many slots belong to this frame. `BeginFrame` starts over but keeps the slots and their memory.
 * Of the pixels, just the colour of the last clearing is remembered, for a target or for the
 * window, and `ReadPixels` answers from that.
 */
#include "engine/drawing/RecordingRenderer.h"

#include "engine/program/Error.h"

namespace engine {

namespace {

class RecordedTarget : public Target {
public:
    explicit RecordedTarget(Size size) : size(size) {}
    Size GetSize() const override { return size; }

    const Size size;
    Colour colour;  // last cleared with
};

}  // namespace

// Lets go of the targets, textures and masks in the used slots, which would otherwise live on
// until a slot is taken again. `Add` doesn't reset `paint`, so that has to happen here as well.
void RecordingRenderer::BeginFrame(Size window) {
    for (Call& call : std::span(calls).first(count)) {
        call.target = nullptr;
        call.paint = {};
        call.label = {};
    }
    count = 0;
    statistics = {};
    windowSize = window;
    target = nullptr;
}

// The reference holds until the next `Add`, which may grow `calls` and move its slots.
RecordingRenderer::Call& RecordingRenderer::Add(Action action) {
    if (count == calls.size()) calls.emplace_back();
    Call& call = calls[count++];
    call.action = action;
    call.target = target;
    call.colour = {};
    call.vertices.clear();
    call.indices.clear();
    call.label = {};
    call.letters.clear();
    return call;
}

std::shared_ptr<Target> RecordingRenderer::CreateTarget(Size size, Filter) {
    return std::make_shared<RecordedTarget>(size);
}

void RecordingRenderer::SetTarget(const std::shared_ptr<Target>& newTarget) {
    if (newTarget == target) return;
    target = newTarget;
    Add(Action::SetTarget);
}

void RecordingRenderer::Clear(Colour colour) {
    Add(Action::Clear).colour = colour;
    (target ? static_cast<RecordedTarget&>(*target).colour : windowColour) = colour;
}

void RecordingRenderer::Draw(const Paint& paint, std::span<const Vertex> vertices,
                             std::span<const uint32_t> indices) {
    // Comes before `Add`, so that a refused call leaves nothing in the record or the counts.
    if (paint.target && paint.target == target) throw Error("A target can't be drawn into itself");
    Call& call = Add(Action::Draw);
    call.paint = paint;
    call.vertices.assign(vertices.begin(), vertices.end());
    call.indices.assign(indices.begin(), indices.end());
    ++statistics.drawCalls;
    statistics.triangles += static_cast<int>(indices.size() / 3);
}

void RecordingRenderer::DrawLabel(const Label& label) {
    Call& call = Add(Action::DrawLabel);
    call.letters.assign(label.text.begin(), label.text.end());
    call.label = label;
    // The caller's text need not outlive this call, so the view is turned to the copy in the slot.
    call.label.text = {call.letters.data(), call.letters.size()};
    ++statistics.drawCalls;
}

void RecordingRenderer::ReadPixels(const std::shared_ptr<Target>& from, const Box& area,
                                   std::span<uint8_t> pixels) {
    if (area.Width() <= 0 || area.Height() <= 0) return;
    if (pixels.size() < size_t(area.Width()) * area.Height() * 4)
        throw IndexError("There is no room for the pixels that are to be read");

    const Size size = from ? from->GetSize() : windowSize;
    const Colour colour = from ? static_cast<const RecordedTarget&>(*from).colour : windowColour;
    uint8_t* out = pixels.data();
    for (int y = area.top; y < area.bottom; ++y) {
        for (int x = area.left; x < area.right; ++x, out += 4) {
            const bool isInside = x >= 0 && y >= 0 && x < size.width && y < size.height;
            const Colour pixel = isInside ? colour : Colour();
            out[0] = pixel.red;
            out[1] = pixel.green;
            out[2] = pixel.blue;
            out[3] = pixel.alpha;
        }
    }
}

}  // namespace engine
