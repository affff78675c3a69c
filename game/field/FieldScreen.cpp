#include "game/field/FieldScreen.h"

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/Records.h"
#include "game/context/values/Formatting.h"
#include "game/data/messages/MessageQueue.h"
#include "game/field/Camera.h"
#include "game/field/FramePacer.h"
#include "game/field/MapPointer.h"
#include "game/field/editing/Editor.h"
#include "game/field/hud/Hud.h"
#include "game/field/hud/IconDrawHelper.h"
#include "game/field/hud/MapPanels.h"
#include "game/field/hud/MonthReport.h"
#include "game/field/hud/SelectionPanel.h"
#include "game/field/hud/SidePanel.h"
#include "game/field/painting/Barriers.h"
#include "game/field/painting/MapPainter.h"
#include "game/field/painting/Sky.h"
#include "game/field/painting/StationPictures.h"
#include "game/map/GridMap.h"
#include "game/map/cells/ShownFloors.h"
#include "game/screens/GameApp.h"
#include "game/screens/views/MainView.h"
#include "game/screens/views/Setting.h"
#include "game/windows/stages/TownCard.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

struct FieldScreen::Members {
    Members(FieldScreen& field, GameContext& context, vorel::DeviceCanvas& device, const MainView& view)
        : camera(context, view),
          editor(field, context, device),
          pointer(field, context, device),
          painter(field, context, view),
          selection(field, context, device),
          monthReport(field, context, device),
          sidePanel(field, context),
          mapPanels(field, context),
          icons(camera),
          pictures(context) {}

    Camera camera;
    Editor editor;
    MapPointer pointer;
    MapPainter painter;
    Sky sky;
    Barriers barriers;
    FramePacer pacer;
    SelectionPanel selection;
    MonthReport monthReport;
    SidePanel sidePanel;
    MapPanels mapPanels;
    IconDrawHelper icons;
    StationPictures pictures;
};

FieldScreen::FieldScreen()
    : ScreenBase(ScreenId::Field),
      members(std::make_unique<Members>(*this, context, device, mainView)),
      camera(members->camera),
      editor(members->editor),
      pointer(members->pointer),
      painter(members->painter),
      sky(members->sky),
      barriers(members->barriers),
      pacer(members->pacer),
      selection(members->selection),
      monthReport(members->monthReport),
      sidePanel(members->sidePanel),
      mapPanels(members->mapPanels),
      icons(members->icons) {}

FieldScreen::~FieldScreen() = default;

bool FieldScreen::Start() {
    ScreenBase::Start();
    station = context.FindFirstMap();
    context.shownFloors.Reset();
    context.shownFloors.ShowFloor(context.FirstMap().GroundFloorIndex());
    context.calendar.StartPlayPeriod();
    context.messages.ReleaseHeld();  // what was being chosen when the station was left no longer is
    SetSettingById(Setting::Lighting, GetSettingById(Setting::Lighting));
    vorel::Display::SetCapCanvasWidth(false);

    camera.Reset();
    editor.SetEditMode(EditMode::Play);
    pointer.Reset();
    pacer.Reset();
    UpdateSky();
    painter.CreateMapLayer();
    members->pictures.LoadForFirstFrame();

    playMenu = nullptr;
    queuedWindows.clear();
    shortcut.reset();
    return true;
}

bool FieldScreen::Release() {
    ReleaseMapLayer();
    selection.ClearSelection();
    monthReport.Close();
    news.clear();
    return ScreenBase::Release();
}

void FieldScreen::Draw(vorel::Graphics2D& g) {
    ScreenBase::Draw(g);
    if (!HasStation()) return;

    activity = Activity::Drawing;
    members->pictures.LookAhead();
    DrawDragArea(g);
    camera.SetZoom(camera.GetZoom());  // its limits go by the size of the view
    GameApp::ApplyBaseLayoutSize();
    DrawHud(g, *this);
    painter.RegisterWidgets(g);
    icons.RegisterWidgets(g);
    g.SetOrigin(0, 0);
    DrawFadingCard(g);
    activity = Activity::Idle;
}

void FieldScreen::FadeFromCard() {
    cardEnd = vorel::GameConfig::FrameCounter + 1 + CardFrames;
}

/// Once it is held it lies above all else and reaches beyond the view, so that a drag goes on anywhere.
void FieldScreen::DrawDragArea(vorel::Graphics2D& g) const {
    constexpr int Reach = 1000;
    const bool isHeld = mainView.WasRegionHit(RegionType::DragArea);
    const int margin = isHeld ? Reach : 0;
    const int32_t flags = isHeld ? int32_t{vorel::LayoutOptions::Topmost} | RegionOption::Unclipped : 0;
    const vorel::IntPair size = camera.GetViewSize();
    MainView::DrawWidget(g,
                         RegionType::DragArea,
                         {-margin, -margin, size.x + 2 * margin, size.y + 2 * margin},
                         0,
                         vorel::LayoutOptionPool::GetWithPair(1, 1, flags));
}

void FieldScreen::DrawFadingCard(vorel::Graphics2D& g) const {
    const int framesLeft = cardEnd - vorel::GameConfig::FrameCounter;
    if (framesLeft <= 0) return;
    const vorel::FitScaleGuard fit(mainView, g);
    const vorel::DrawingGuard origin = g.PushOrigin(0, 0);
    const int alpha = vorel::IntCurveMath::EaseValue(0, 255, CardFrames, framesLeft, 0);
    DrawTownCard(g, context.FirstMap().GetStageDefinition(), alpha);
}

void FieldScreen::FocusOnAgent(const vorel::Ref<Agent>& agent) {
    editor.SetEditMode(EditMode::Focus);
    camera.BeginFocus(agent);
}

void FieldScreen::InvalidateMapCache() {
    painter.InvalidateMapCache();
}

void FieldScreen::SetCameraEffect(bool on) {
    // Turned off, it only stops growing: the picture that it has left stands until the map moves again
    if (on) painter.Blur();
}

void FieldScreen::SetDrawsWhileCovered(bool on) {
    painter.SetDrawsWhileCovered(on);
}

void FieldScreen::ReleaseMapLayer() {
    painter.ReleaseMapLayer();
}

bool FieldScreen::IsPlaying() const {
    return editor.GetMode() == EditMode::Play && IsTopScreen();
}

bool FieldScreen::HasStation() const {
    const vorel::Ref<GridMap> map = station.lock();
    return map && map == context.FindFirstMap();
}

vorel::Text FieldScreen::DescribeState() const {
    static const vorel::Text Activities[] = {u"between frames", u"stepping", u"drawing"};
    return u"play screen in mode " + FormatNumber(static_cast<int>(editor.GetMode())) + u", " +
           Activities[static_cast<int>(activity)];
}

}  // namespace game
