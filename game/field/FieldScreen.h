#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "game/screens/ScreenBase.h"
#include "library/foundation/values/Ref.h"

namespace game {

class Agent;
class Barriers;
class Camera;
class Editor;
class FramePacer;
class GameWindow;
class GridMap;
class IconDrawHelper;
class MapCell;
class MapPainter;
class MapPanels;
class MapPointer;
class MonthReport;
class PlayMenuWindow;
class SelectionPanel;
class SidePanel;
class Sky;
struct Steering;

/// The items of `RegionGroup::HudButton`.
namespace HudButton {
enum : int32_t { PauseMission, OtherStations, FloorButtonSize, FindGuest, HideTrains };
}

/// The play screen: it lets the station run, shows it, and hands the player's input to its members. A new one
/// is made for every game.
class FieldScreen : public ScreenBase {
    struct Members;  // the objects themselves, in FieldScreen.cpp
    const std::unique_ptr<Members> members;

public:
    FieldScreen();
    ~FieldScreen() override;

    /// Takes the camera to the passenger, and follows from then on.
    void FocusOnAgent(const vorel::Ref<Agent>& agent);
    /// What stands still on the map has changed.
    void InvalidateMapCache();
    /// Blurs the map behind a window.
    void SetCameraEffect(bool on);
    /// The map stands still beneath a window unless this is on.
    void SetDrawsWhileCovered(bool on);
    void ReleaseMapLayer();
    /// The town's card lies over it for `CardFrames`, and fades while it can already be played.
    void FadeFromCard();
    static constexpr int CardFrames = 10;

    /// Opens it at the start of the next frame.
    void QueueWindow(const vorel::Ref<GameWindow>& window) { queuedWindows.push_back(window); }
    /// Opens what the station has to tell, as soon as the player has let go of the map and of what is being
    /// built. No time passes in the station till then.
    void TellNews(const vorel::Ref<GameWindow>& window);
    /// Opens them at once.
    void OpenNews();
    bool HasNews() const { return !news.empty(); }
    const std::vector<vorel::Ref<GameWindow>>& GetNews() const { return news; }
    enum class Asked { Yes, No };
    /// Ends the edit mode; from placing, back to the list of what can be built.
    void GoBack(Asked asked = Asked::Yes);
    void SkipFrames(int count) { skipFrames = count; }

    /// No window covers it, and the station runs.
    bool IsPlaying() const;
    /// False before it is started, and once the context has turned to another game.
    bool HasStation() const;
    int32_t GetFrameCounter() const { return frameCounter; }
    /// Where in its frame it is, for the report of an error.
    vorel::Text DescribeState() const;

    bool HandleWidgetEvent(const vorel::InputEvent& event) override;
    int32_t GetSettingById(int32_t id) override;
    void SetSettingById(int32_t id, int32_t value) override;
    bool IsZoomable() const override { return true; }
    /// Left to the library, the key would end the program without saving.
    bool OnBackKey() override;

    Camera& camera;
    Editor& editor;
    MapPointer& pointer;
    MapPainter& painter;
    Sky& sky;
    Barriers& barriers;
    FramePacer& pacer;
    SelectionPanel& selection;
    MonthReport& monthReport;
    SidePanel& sidePanel;
    MapPanels& mapPanels;
    IconDrawHelper& icons;

    bool showsCellInfo = false;  // for developers: what was pressed last

private:
    enum class Activity { Idle, Stepping, Drawing };

    // FieldScreen.cpp
    bool Start() override;
    void Draw(vorel::Graphics2D& g) override;
    bool Release() override;
    void DrawDragArea(vorel::Graphics2D& g) const;
    void DrawFadingCard(vorel::Graphics2D& g) const;

    // FieldFrame.cpp. True, unless told otherwise: the player's input has ended the frame or the step.
    bool Update() override;
    void UpdateFrame();
    bool HandleButtons();
    bool HasHandsFull() const;
    void OpenQueuedWindows();
    bool OpenDebugMenu();
    void PlaySeasonMusic();
    bool HandleCommands();
    bool HandleShortcut();
    int CountSteps();
    void Scroll();
    Steering ReadSteering() const;
    bool Step();
    bool StepFocus();
    void UpdateSky();
    bool Tick();
    bool ConfirmAt(MapCell* cell);
    void ConfirmPanelAtCursor();
    bool ActOnSelection(const MapCell* cell, bool confirmed);
    void Hover(MapCell* cell);

    // FieldEvents.cpp. They answer as `HandleWidgetEvent` does.
    bool OnChoiceEvent(const vorel::InputEvent& event);
    bool OnButtonEvent(const vorel::InputEvent& event);
    void OnHudButton(int32_t button);
    void QueueLineChoice(int32_t platformLabel);
    void FindGuest();
    void OpenPlayMenu(std::optional<int> tab = {});

    vorel::Weak<GridMap> station;
    vorel::Ref<PlayMenuWindow> playMenu;  // remembers its tab and its cursor
    std::vector<vorel::Ref<GameWindow>> queuedWindows, news;
    std::optional<int32_t> shortcut;  // of `RegionGroup::Shortcut`: pressed, and not yet acted on
    int32_t frameCounter = 0;
    int skipFrames = 0;
    int cardEnd = 0;  // the first frame without it
    Activity activity = Activity::Idle;
};

}  // namespace game
