#include "game/windows/reports/ProjectResultWindow.h"

#include "game/context/GameContext.h"
#include "game/context/saving/Records.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/station/StageDefinition.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/map/GridMap.h"
#include "game/windows/WindowDrawing.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text ProjectResultTitle = u"Campaign results";
constexpr Text Caption = u"The word has spread!";
constexpr Text WealthGain = u"Each passenger's wealth +{0}";
constexpr Text FigureNames[] = {u"Points", u"Reputation"};

constexpr int UnrollSteps = 40;
constexpr vorel::IntRect Paper = {4, 161, 228, 74};

}  // namespace

ProjectResultWindow::ProjectResultWindow(const CampaignGains& gains, int32_t pointsBefore)
    : GameWindow(WindowKind::ProjectResult), gains(gains), pointsBefore(pointsBefore) {}

void ProjectResultWindow::StartKind() {
    const int32_t reputation = context.game[GameInt::Reputation];
    before = {pointsBefore, reputation - gains.reputation};
    after = {context.game[GameInt::Points], reputation};
    pendingSound = Sound::Fanfare;
}

void ProjectResultWindow::UpdateKind() {
    TickPicture(InterfacePicture::NextArrow);
    for (int steps = CountHurriedSteps(); steps > 0; --steps) {
        if (unrollSteps < UnrollSteps)
            ++unrollSteps;
        else if (ConfirmPressed())
            return CloseWindow();
    }
}

void ProjectResultWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, ProjectResultTitle);
    DrawPanelPicture(g, 3, 28, PanelPicture::ResultScene);
    DrawImageTile(g, 38, 146, PanelPicture::Applaud, frameCount, PanelImage::Porter, 200);
    DrawImageTile(g, 198, 146, PanelPicture::Applaud, frameCount, PanelImage::Narrator, 200);
    DrawFramedCentredText(g, Caption, Palette::White, {37, 44, 161, 30}, Palette::Notice);

    FillRectColor(g, Paper, Palette::White);
    DrawResults(g);
    DrawGoOnArrow(g, 219, 227, unrollSteps >= UnrollSteps);
}

void ProjectResultWindow::DrawResults(Graphics2D& g) const {
    constexpr Column Rows = {9, 200, 16};
    const int height = vorel::IntCurveMath::EaseValue(0, Paper.height, UnrollSteps, unrollSteps, 0);
    const vorel::DrawingGuard clip = ClipTo(g, {Paper.x, Paper.y, Paper.width, height});

    DrawTextColoured(
        g, context.FirstMap().GetStageDefinition().name, 118, 166, Anchor::HCenter, Palette::Ink);
    DrawTextColoured(
        g, FormatLocalized(WealthGain, FormatGrouped(gains.wealth)), 118, 183, Anchor::HCenter, Palette::Ink);
    DrawTextLines(g, FigureNames, Rows, Palette::Ink, 12);
    for (int i = 0; i < std::ssize(before); ++i) {
        const int y = Rows.GetY(i);
        DrawTextColoured(g, FormatGrouped(before[i]), 140, y, Anchor::Right, Palette::Quiet);
        DrawInterfacePicture(g, 148, y, InterfacePicture::ExchangeArrow);
        DrawTextColoured(g, FormatGrouped(after[i]), 165, y, Anchor::Left, Palette::Ink);
    }
}

vorel::Ref<ProjectResultWindow> CreateProjectResult(const CampaignGains& gains, int32_t pointsBefore) {
    return vorel::MakeRef<ProjectResultWindow>(gains, pointsBefore);
}

}  // namespace game
