#include "game/windows/reports/UnlockNoticeWindow.h"

#include "game/context/GameContext.h"
#include "game/drawing/Shapes.h"
#include "game/map/storage/StageLoading.h"
#include "game/screens/views/MotionOverlayPool.h"
#include "game/windows/WindowDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

using vorel::Text;

namespace {

constexpr Text Growing = u"The town is growing!";
constexpr Text AtWork = u"The builders are at work.";
constexpr Text PleaseWait = u"One moment, please.";

constexpr int ShownUpdates = 10;

}  // namespace

void UnlockNoticeWindow::StartKind() {
    MotionOverlayPool::GetInstance().Clear();  // they name cells, which are about to move
}

void UnlockNoticeWindow::UpdateKind() {
    if (frameCount <= ShownUpdates) return;
    if (GetKind() == WindowKind::StageGrowth)
        LoadNextStagePart(context.FirstMap());
    else
        RefreshAfterStagePart(context.FirstMap());
    CloseWindow();
}

void UnlockNoticeWindow::DrawKind(vorel::Graphics2D& g) {
    FillView(g, Palette::Black, 128);
    DrawWorksScene(g, Growing, AtWork);
    const vorel::DrawingGuard font = g.PushFontSize(10);
    DrawTextOutlined(g, PleaseWait, 90, 120, vorel::Anchor::HCenter);
}

}  // namespace game
