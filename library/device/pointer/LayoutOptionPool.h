#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "library/foundation/values/Ref.h"

namespace vorel {

struct InputEvent;

/// How a widget is laid out and how its touch region takes the pointer. Comes from `LayoutOptionPool`; the
/// setters chain:
///
///     LayoutOptionPool::GetOfKind(LayoutOptions::PassThrough)->SetPadding(20, 20, 10, 10)
struct LayoutOptions : std::enable_shared_from_this<LayoutOptions> {
    /// Bits of `flags` that the views read; the others are the widgets' own.
    enum Flag : int32_t {
        PassThrough = 1,        // regions beneath get the pointer as well
        Beneath = 2,            // tested after plain regions
        Above = 4,              // tested before plain regions
        Topmost = 8,            // tested before all others
        OwnPressesOnly = 1024,  // no drags and releases that began on a region of another type
        Blocking = 4096         // the right mouse button works here as the left one
    };
    using Margins = std::array<int32_t, 4>;  // left, right, top, bottom

    int32_t flags = 0;
    int32_t mask = 0;           // flags that don't count
    int32_t exclusionMask = 0;  // a bit for each type of region that may not overlap this one

    float stepX = 0, stepY = 0;  // a drag counts in such steps, in units of the view; 0: not this way
    std::optional<float> minX, maxX, minY, maxY;  // where such a drag ends
    std::vector<int32_t> grid;  // x, y, width, height, columns, rows; then first and count of those in sight

    std::vector<int32_t> object;  // the widget's own numbers; a list's: all rows, rows in sight, cursor key
    std::optional<Margins> margins;
    std::vector<int32_t> extra;  // widget values that are set along with the widget's own
    std::vector<int32_t> value;  // the first is the key that the widget presses
    /// Gets all events of the region in place of the view. Captures weakly what it needs: the region can
    /// outlive the window that made it.
    std::function<void(const InputEvent&)> callback;

    bool HasFlag(int32_t flag) const { return (flags & ~mask & flag) != 0; }

    Ref<LayoutOptions> SetFlags(int32_t newFlags);
    Ref<LayoutOptions> SetObject(std::span<const int32_t> numbers);
    Ref<LayoutOptions> SetPadding(int32_t left, int32_t right, int32_t top, int32_t bottom);
    Ref<LayoutOptions> SetExtraValue(int32_t newValue);
    Ref<LayoutOptions> SetSingleValue(int32_t newValue);
    Ref<LayoutOptions> SetCallback(std::function<void(const InputEvent&)> newCallback);

    /// Drops grid, object, margins, bounds and callback.
    void ClearArrays();
    void Reset();
    Ref<LayoutOptions> Copy() const;

    // Nothing asks for these now

    Ref<LayoutOptions> AddFlags(int32_t bits);  // to the exclusion mask
    Ref<LayoutOptions> SetMask(int32_t newMask);
    Ref<LayoutOptions> SetExtraArray(std::span<const int32_t> values);
    Ref<LayoutOptions> SetValueArray(std::span<const int32_t> values);
};

/// Lends options to the widgets of each frame. They stay as they are for as long as anybody holds them.
class LayoutOptionPool {
public:
    static Ref<LayoutOptions> Get();
    static Ref<LayoutOptions> GetOfKind(int32_t flags);
    static Ref<LayoutOptions> GetForObject(std::initializer_list<int32_t> object);
    static Ref<LayoutOptions> GetForObject(std::span<const int32_t> object);
    /// For drags that count in steps.
    static Ref<LayoutOptions> GetWithPair(float stepX, float stepY, int32_t flags = 0);
    /// For drags that choose a cell.
    static Ref<LayoutOptions> GetWithGrid(int32_t x, int32_t y, int32_t width, int32_t height,
                                          int32_t columns, int32_t rows, int32_t flags = 0);

    /// Once before each draw: what nobody holds can be lent again.
    static void Reclaim();

    // Nothing asks for these now

    static Ref<LayoutOptions> GetWithObjectAndKind(std::span<const int32_t> object, int32_t flags);
};

}  // namespace vorel
