/*
 * Fills and lends the option objects that widgets attach to their touch regions. All objects come
 * from one shared pool: each `Get...` method takes one through `Get` and sets its fields, and the
 * setters return the same object so that calls can be chained. `Reclaim` passes on to the pool
 * that a new round begins.
 */
#include "library/device/pointer/LayoutOptionPool.h"

#include <utility>

#include "library/storage/records/RefPool.h"

namespace vorel {
namespace {

// Built at the first call, so it is ready even for code that runs during static initialisation.
RefPool<LayoutOptions>& Pool() {
    static RefPool<LayoutOptions> pool;
    return pool;
}

}  // namespace

// Replaces all flags. Like the other setters it needs an object that a `Ref` already owns: on a
// plain local one `shared_from_this` throws.
Ref<LayoutOptions> LayoutOptions::SetFlags(int32_t newFlags) {
    flags = newFlags;
    return shared_from_this();
}
// Keeps the bits that are set already: adding 1 and then 4 leaves 5.
Ref<LayoutOptions> LayoutOptions::AddFlags(int32_t bits) {
    exclusionMask |= bits;
    return shared_from_this();
}
Ref<LayoutOptions> LayoutOptions::SetMask(int32_t newMask) {
    mask = newMask;
    return shared_from_this();
}
Ref<LayoutOptions> LayoutOptions::SetObject(std::span<const int32_t> numbers) {
    object.assign(numbers.begin(), numbers.end());
    return shared_from_this();
}
Ref<LayoutOptions> LayoutOptions::SetPadding(int32_t left, int32_t right, int32_t top, int32_t bottom) {
    margins = {left, right, top, bottom};
    return shared_from_this();
}
Ref<LayoutOptions> LayoutOptions::SetExtraValue(int32_t newValue) {
    // One element of this value, not a value at index 1: 7 makes the list {7} and drops what was
    // there.
    extra.assign(1, newValue);
    return shared_from_this();
}
Ref<LayoutOptions> LayoutOptions::SetExtraArray(std::span<const int32_t> values) {
    extra.assign(values.begin(), values.end());
    return shared_from_this();
}
Ref<LayoutOptions> LayoutOptions::SetSingleValue(int32_t newValue) {
    value.assign(1, newValue);
    return shared_from_this();
}
Ref<LayoutOptions> LayoutOptions::SetValueArray(std::span<const int32_t> values) {
    value.assign(values.begin(), values.end());
    return shared_from_this();
}
Ref<LayoutOptions> LayoutOptions::SetCallback(std::function<void(const InputEvent&)> newCallback) {
    callback = std::move(newCallback);
    return shared_from_this();
}

// Leaves flags, masks, steps, `extra` and `value` alone; `Reset` clears those too. Emptying the
// callback also frees whatever it captured.
void LayoutOptions::ClearArrays() {
    grid.clear();
    object.clear();
    margins.reset();
    minX = maxX = minY = maxY = std::nullopt;
    callback = nullptr;
}

void LayoutOptions::Reset() {
    ClearArrays();
    flags = mask = exclusionMask = 0;
    stepX = stepY = 0;
    extra.clear();
    value.clear();
}

// The assignment copies the lists and the callback, so later changes to one object don't show in
// the other. The hidden link of `enable_shared_from_this` isn't assigned, so the copy's setters
// return the copy.
Ref<LayoutOptions> LayoutOptions::Copy() const {
    const Ref<LayoutOptions> copy = LayoutOptionPool::Get();
    *copy = *this;
    return copy;
}

Ref<LayoutOptions> LayoutOptionPool::Get() {
    return Pool().Take();
}
Ref<LayoutOptions> LayoutOptionPool::GetOfKind(int32_t flags) {
    return Get()->SetFlags(flags);
}
Ref<LayoutOptions> LayoutOptionPool::GetForObject(std::initializer_list<int32_t> object) {
    // The span only borrows the list's numbers, which live until the caller's expression ends;
    // `SetObject` has copied them by then.
    return GetForObject(std::span(object.begin(), object.size()));
}
Ref<LayoutOptions> LayoutOptionPool::GetForObject(std::span<const int32_t> object) {
    return Get()->SetObject(object);
}
Ref<LayoutOptions> LayoutOptionPool::GetWithObjectAndKind(std::span<const int32_t> object, int32_t flags) {
    return GetForObject(object)->SetFlags(flags);
}

Ref<LayoutOptions> LayoutOptionPool::GetWithPair(float stepX, float stepY, int32_t flags) {
    const Ref<LayoutOptions> options = GetOfKind(flags);
    options->stepX = stepX;
    options->stepY = stepY;
    return options;
}

Ref<LayoutOptions> LayoutOptionPool::GetWithGrid(int32_t x, int32_t y, int32_t width, int32_t height,
                                                 int32_t columns, int32_t rows, int32_t flags) {
    const Ref<LayoutOptions> options = GetOfKind(flags);
    options->grid = {x, y, width, height, columns, rows};
    return options;
}

void LayoutOptionPool::Reclaim() {
    Pool().Reclaim();
}

}  // namespace vorel
