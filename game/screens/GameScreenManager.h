#pragma once

#include <cstdint>
#include <vector>

#include "library/device/screens/ScreenStack.h"
#include "library/foundation/values/Ref.h"

namespace game {

class BootScreen;
class FieldScreen;
class GameContext;
class GameWindow;
class ScreenBase;
class TitleScreen;
class WaitScreen;
enum class ScreenId : int32_t;
enum class WindowKind;

/// The game's stack of screens, and the owner of the four that it comes back to.
class GameScreenManager : public vorel::ScreenStack {
public:
    static constexpr int32_t FrameRate = 20;

    explicit GameScreenManager(GameContext& context);
    ~GameScreenManager() override;
    static GameScreenManager& GetInstance();

    // The fixed screens
    void CreateFixedScreens();  // once the views stand
    FieldScreen& GetFieldScreen() const { return *fieldScreen; }
    /// Puts a new play screen in its place, for the next game. The old one lasts while it is on the stack.
    void ResetFieldScreen();
    // Each closes all other screens
    void PushWaitScreen();
    void PushBootScreen();
    void PushTitleScreen();
    void PushFieldScreen();

    // What is on top
    bool IsCurrentScreen(const vorel::LibraryScreen& screen) const { return GetTop().get() == &screen; }
    bool IsCurrentScreenId(ScreenId id) const;
    bool IsCurrentWindowOfKind(WindowKind kind) const;
    vorel::Ref<ScreenBase> GetTopScreen() const;  // null: none, or one of the library's
    vorel::Ref<GameWindow> GetTopWindow() const;  // null: the top screen is no window

    // Windows
    /// Directly above the screen that is running, so of several in one step the first is seen first.
    void OpenWindowOnTop(const vorel::Ref<vorel::LibraryScreen>& screen);
    std::vector<vorel::Ref<GameWindow>> GetWindows() const;  // from the bottom
    int32_t CountOpenWindows() const;
    vorel::Ref<GameWindow> FindWindowOfKind(WindowKind kind) const;  // the lowest; null: none
    // These two remove the lowest such window at once, without its callback
    void CloseWindowOfKind(WindowKind kind) { CloseWindowOfKindExcept(kind, nullptr); }
    void CloseWindowOfKindExcept(WindowKind kind, const GameWindow* kept);
    // At the next change of the stack
    void CloseAllWindows();
    void CloseTopScreens(int32_t count);
    /// As the program ends: they take back what was only tried.
    void SettleWindows();
    vorel::Text GetExitQuestion() const override;
    void RemoveScreen(const vorel::Ref<vorel::LibraryScreen>& screen);  // at once, if it agrees

    /// Keeps a closed window for the play screen, which opens it again when the player is done with the map.
    void PushPendingItem(vorel::Ref<GameWindow> window);
    vorel::Ref<GameWindow> PopPendingItem();  // null: there is none

    // Nothing asks for these now

    void DrawScreenBelow(vorel::Graphics2D& g);  // the one beneath the top

    // Of the last frame, for developers
    int64_t GetUpdateMillis() const { return updateMillis; }
    int64_t GetDrawMillis() const { return drawMillis; }

private:
    void OnPreUpdate() override;
    void OnPassEnd() override;
    void OnPaintBegin() override;
    void OnPaintEnd() override;

    GameContext& context;
    vorel::Ref<WaitScreen> waitScreen;
    vorel::Ref<BootScreen> bootScreen;
    vorel::Ref<TitleScreen> titleScreen;
    vorel::Ref<FieldScreen> fieldScreen;
    vorel::Ref<GameWindow> pendingItem;

    int32_t lastTopId = -1;
    int64_t phaseStart = 0;  // ms since 1970, of the step or the drawing
    int64_t updateMillis = 0, drawMillis = 0;
};

}  // namespace game
