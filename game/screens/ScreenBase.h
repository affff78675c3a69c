#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <utility>

#include "game/screens/views/CommandLabel.h"
#include "game/screens/views/RegionType.h"
#include "library/device/screens/LibraryScreen.h"
#include "library/device/screens/WidgetValueTarget.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class DeviceCanvas;
struct InputEvent;
}  // namespace vorel

namespace game {

class GameContext;
class GameScreenManager;
class GameWindow;
class MainView;

enum class ScreenId : int32_t {
    Boot = 0,
    Title = 1,
    Field = 2,
    SaveTransfer = 3,
    Window = 4,  // every `GameWindow`
    DebugMenu = 10,
    Wait = 11,

    Hub = 901,
    Busy = 902,
    ServerNotice = 903,
    StationExchange = 904,
    ServerSync = 905,
    Language = 908,
    BackgroundJob = 909,
    TextEntry = 910,
    CodeTransfer = 915,
};

/// How `ScreenBase::DrawPanel` makes an area touchable.
struct PanelStyle {
    RegionType::Id type = RegionType::Cover;  // or `Button`, `Choice`, `ListRow`, `Panel`
    int32_t value = 0;
    bool isPlain = false;  // without its glow or its frame
};

enum class InnerArea { Flat, Sunk };

/// A box with a title, in the middle of the base size.
struct CaptionBox {
    struct Margins {
        int32_t sides = 0, top = 0, bottom = 0;
    };

    vorel::IntPair size;
    vorel::Text title;
    Margins margins = {};  // around the inner area
    InnerArea innerArea = InnerArea::Flat;
    int32_t page = 0, pageCount = 0;  // shown behind the title, from two pages on
};

/// Where a caption box has come to lie.
struct CaptionLayout {
    /// All four edges belong to it.
    struct Area {
        int32_t left, top, right, bottom;

        int32_t GetWidth() const { return right - left + 1; }
        int32_t GetHeight() const { return bottom - top + 1; }
    };
    Area body;  // beneath the title
    Area inner;
};

/// What all screens and windows of the game share: their services, an answer for whoever opened them, and the
/// player's settings as values for widgets. Always held by a `vorel::Ref`.
class ScreenBase : public vorel::LibraryScreen, public vorel::WidgetValueTarget {
public:
    static constexpr int32_t Cancelled = -1;  // the result code until there is another
    using CloseCallback = std::function<void(int32_t resultCode)>;

    bool IsTopScreen() const;
    int32_t GetResultCode() const { return resultCode; }

    /// Gets what the pointer does while this screen is on top. False: the main view does no more with it.
    virtual bool HandleWidgetEvent(const vorel::InputEvent& /*event*/) { return true; }
    /// The value of a `RegionGroup` or a `Setting`; the id's lower half doesn't count.
    virtual int32_t GetSettingById(int32_t id);
    virtual void SetSettingById(int32_t id, int32_t value);

    using LibraryScreen::SetCommandLabels;
    /// From `Start` on.
    void SetCommandLabels(CommandLabel left, CommandLabel right, std::optional<CommandLabel> third = {},
                          std::optional<CommandLabel> fourth = {});

    // Children open directly above this screen, which takes no step until they have closed

    /// The callback is stored: it must name this screen weakly (`WeakSelf`).
    void OpenChildWithCallback(const vorel::Ref<ScreenBase>& child, CloseCallback callback);
    /// Keeps it for `TakeChild`.
    void OpenChildKept(const vorel::Ref<ScreenBase>& child);
    void OpenMessageWindow(const vorel::Text& text);
    /// A kept question. "|" separates the labels of its buttons.
    vorel::Ref<GameWindow> OpenMessageWindowKept(const vorel::Text& text, const vorel::Text& labels,
                                                 int32_t cursor = 0);

    /// Hands the result code to the opener's callback, once, and leaves the stack at its next change.
    void CloseChildWindow();

    CaptionLayout DrawCaptionBox(vorel::Graphics2D& g, const CaptionBox& box);

    // Nothing asks for these now

    void CloseWithResult(int32_t result);
    /// Makes the area a widget; returns it.
    vorel::IntRect DrawPanel(vorel::Graphics2D& g, const vorel::IntRect& area, const PanelStyle& style) const;

protected:
    explicit ScreenBase(ScreenId id);

    // An override calls the base first. False: not yet, ask again.
    virtual bool Start();  // each time that it is opened
    virtual bool Update();
    virtual void Draw(vorel::Graphics2D& g);
    virtual bool Release() { return true; }  // it has closed

    /// With its sound.
    bool BackPressed() const;

    /// The kept child, once, if it is of this class; by now it has closed.
    template <typename Child = ScreenBase>
    vorel::Ref<Child> TakeChild() {
        vorel::Ref<Child> child = std::dynamic_pointer_cast<Child>(pendingChild);
        if (child) pendingChild = nullptr;
        return child;
    }
    /// For callbacks that are stored: `[self = WeakSelf(this)] { if (const auto window = self.lock()) ... }`
    template <typename Screen>
    static vorel::Weak<Screen> WeakSelf(Screen* screen) {
        return std::static_pointer_cast<Screen>(screen->shared_from_this());
    }

    /// For `OnBackKey`, which is asked where no command means Back: there the only way out is on, by Confirm.
    bool ConfirmOnBackKey();

    GameContext& context;
    vorel::DeviceCanvas& device;
    GameScreenManager& manager;
    MainView& mainView;

    // These three begin anew after the greatest number
    int32_t updateCount = 0, drawCount = 0;
    int32_t topDrawCount = 0;  // caption boxes drawn while on top

    vorel::Ref<ScreenBase> pendingChild;
    int32_t resultCode = Cancelled;
    CloseCallback onClose;

    bool panelsOff = false;              // no panel of the type `Cover` is drawn
    vorel::Weak<ScreenBase> panelOwner;  // nor while that screen has them off

private:
    bool OnEnter() final { return Start(); }
    bool OnStep() final { return Update(); }
    void OnDraw(vorel::Graphics2D& g) final { Draw(g); }
    bool OnLeave() final { return Release(); }
    int32_t GetWidgetValue(int32_t group) final { return GetSettingById(group); }
    void SetWidgetValue(int32_t group, int32_t index) final { SetSettingById(group, index); }

    bool ArePanelsOff() const;
};

/// One more, and 0 again in place of the greatest number: for counters that run for ever.
constexpr int32_t NextCount(int32_t count) {
    return (count + 1) % INT32_MAX;
}

}  // namespace game
