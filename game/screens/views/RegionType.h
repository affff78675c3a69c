#pragma once

#include <cstdint>

namespace game {

/// The standard widgets of `MainView`, which are also the types of their touch regions. A widget "sets" its
/// value on the top screen (see `RegionGroup`); one whose value has no group presses the key of that bit.
namespace RegionType {
enum Id : int32_t {
    MenuButton = 0,     // touching moves `RegionGroup::Choice`, letting go confirms
    HoldButton = 1,     // holds its key, and flashes
    Confirm = 2,        // sets, and confirms when let go; over the whole view: a tap anywhere goes on
    Choice = 3,         // the same; with `RegionOption::SelectFirst` the first tap only selects
    WideChoice = 4,     // as `Choice`, with more room around it
    Button = 5,         // a click sets, or presses the key
    SilentHold = 6,     // holds its key without pressing it
    KeyOnPress = 7,     // presses its key as soon as it is touched
    KeyOnRelease = 8,   // or when it is let go
    MenuTab = 9,        // of the play menu, also while a `MenuRow` lies over that
    MenuRow = 10,       // as `Confirm`
    GridCell = 11,      // of a `ScrollGridMenu`; as `Choice`
    ListRow = 12,       // of a list with a `ScrollThumb`; as `Choice`
    ScrollThumb = 13,   // draws a plain scroll bar
    ScrollZone = 14,    // above and below the `ListRow`s: moves the cursor
    DoubleThumb = 15,   // draws a framed one, and moves the cursor twice as far
    ListDrag = 16,      // scrolls, and draws nothing
    FramedThumb = 17,   // draws a framed scroll bar
    Deselect = 18,      // over the whole view while something can be selected
    DragArea = 19,      // for the screen's own `HandleWidgetEvent`
    ArrowKey = 20,      // as `HoldButton`
    Slider = 21,        // draws itself; its options' grid has a column for each step
    LeftEndArrow = 22,  // these two draw themselves; as `Button`
    RightEndArrow = 23,
    HeldChoice = 24,  // sets for as long as the pointer is on it
    Arrow = 25,       // holds its key; the next two hold Left and Right after setting
    LeftArrow = 26,
    RightArrow = 27,
    Marker = 31,     // sets when touched, and leaves a marker among the overlays
    LeftPager = 32,  // these two draw themselves; touching sets, a click confirms
    RightPager = 33,
    Panel = 34,  // these three do nothing by themselves
    WidePanel = 35,
    Cover = 36,
    BoxButton = 39,      // a click presses the options' key, and its picture flies off
    InstantButton = 42,  // the same as soon as it is touched
    ScrollBar = 43,      // of a `ScrollGridMenu`
};
constexpr int32_t Count = 44;
}  // namespace RegionType

/// The upper half of a widget's value: which value of the top screen it sets to the lower half. The groups of
/// the player's settings are in `Setting`.
namespace RegionGroup {
enum : int32_t {
    PressKey = 0x10000,  // presses the key of that bit
    Cursor = 0x20000,
    Choice = 0x30000,  // the title's entry, a question's button
    FirstVisible = 0x40000,
    TabCursor = 0xC0000,  // the cursor within the chosen tab
    Page = 0xE0000,

    // Of the play screen
    FloorButton = 0x170000,
    SidePanelTab = 0x180000,
    Shortcut = 0x190000,
    AreaSide = 0x1A0000,
    ZoneLabel = 0x1B0000,
    FoundGoods = 0x1C0000,
    HudButton = 0x1E0000,  // and every other `BoxButton`
};

constexpr int32_t Of(int32_t value) {
    return value & ~0xFFFF;
}
constexpr int32_t IndexOf(int32_t value) {
    return value & 0xFFFF;
}
}  // namespace RegionGroup

/// The items of `RegionGroup::Shortcut`, after the four tabs of the menu.
namespace Shortcut {
enum : int32_t { Notices = 4, Speed = 5 };
}

/// The flags of a widget's `vorel::LayoutOptions` that the main view reads, beside the library's.
namespace RegionOption {
enum : int32_t {
    SelectFirst = 16,  // a first tap selects and shows a frame, a second one confirms
    Unclipped = 32,    // the region may reach beyond the view
    DrawOnly = 64,     // no region, no highlight
    Blink = 128,       // an orange frame
    Pulse = 256,       // an orange glow, unless it is the chosen one
    ListDrag = 512,    // its `ListRow`s reach further to the right
    Flash = 2048,      // white while the pointer is on it
};
}  // namespace RegionOption

}  // namespace game
