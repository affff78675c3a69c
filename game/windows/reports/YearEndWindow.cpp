#include "game/windows/reports/YearEndWindow.h"

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/packs/Sounds.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Crew.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/Achievement.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/Pose.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/TemplateScene.h"
#include "game/windows/reports/Theatre.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/services/notices/AchievementManager.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text YearEndTitle = u"Year {0} in review";
constexpr Text IncomeLabel = u"Income", WagesLabel = u"Wages", YearEndBalanceLabel = u"Profit";
constexpr Text PassengersLabel = u"Passengers", PointsLabel = u"Points earned";
constexpr Text SatisfactionLabel = u"Satisfaction", WealthLabel = u"Passengers' wealth";
constexpr Text ScoreLabel = u"Score of the year";
constexpr Text Outlook = u"Now, how do we rank?";

constexpr int RowCount = 9, PeoplePercent = 125;
constexpr Column Rows = {10, 42, 16};

/// A figure of the year, and what it adds to the score.
struct SheetRow {
    int line;
    Text label;
    int32_t figure;
    std::optional<int32_t> score = {};
};

void DrawRow(Graphics2D& g, const SheetRow& row) {
    const int y = Rows.GetY(row.line);
    DrawTextColoured(g,
                     FormatGrouped(row.figure),
                     172,
                     y + 2,
                     Anchor::Right,
                     row.figure < 0 ? Palette::Red : Palette::Ink);
    if (row.score) {
        DrawLayeredFrame(g, {176, y + 1, 57, 15}, {Palette::Bottle});
        g.SetColor(Palette::BrassLight);
        g.DrawStringInBox(FormatGrouped(*row.score), 178, y + 2, 52, Anchor::Right);
    }
    const DrawingGuard font = g.PushFontSize(10);
    DrawTextColoured(g, row.label, Rows.x, y + 4, Anchor::LeftTop, Palette::Blue);
}

void DrawTotal(Graphics2D& g, int32_t total) {
    DrawLayeredFrame(g, {6, 204, 228, 34}, {Palette::BrassShade, Palette::BrassLight});
    DrawTextColoured(g, ScoreLabel, 12, 221, Anchor::VCenter, Palette::Ink);
    const DrawingGuard font = g.PushFontSize(18);
    DrawTextOutlined(g, FormatGrouped(total), 229, 221, Anchor::Right | Anchor::VCenter);
}

}  // namespace

void YearEndWindow::StartKind() {
    scenes = LoadScenePack();
    score = context.stages.ScoreYear(figures);
    context.sounds.PlayExclusiveSound(Sound::YearEnd);
    if (context.stages.CountUsedStages() >= context.tables.stages.GetSize())
        vorel::AchievementManager::SetAchievement(Achievement::AllStations);
}

void YearEndWindow::UpdateKind() {
    if (!ConfirmPressed()) return;
    context.presenter.ShowRanking(context.stages.GetCurrentStageRank());
    CloseWindow();
}

void YearEndWindow::DrawKind(Graphics2D& g) {
    DrawTheatre(g, *scenes);
    DrawReportTitle(g, FormatLocalizedNumber(YearEndTitle, context.calendar.GetYearIndex()));
    DrawRegulars(g);
    DrawSheet(g);

    const int y = GetViewSize().y - 39;
    DrawTitledFrame(g, Outlook, Palette::Ink, {9, y, 200, 25}, {188});
    DrawImageTile(g, 222, y + 36, PanelPicture::StandLeft, frameCount, PanelImage::Narrator, PeoplePercent);
    ConfirmByAnyTap();
}

/// They made the year, and cheer on both sides of the sheet, if there is room.
void YearEndWindow::DrawRegulars(Graphics2D& g) const {
    constexpr int LeastRoom = 90;
    if (g.GetOriginX() < LeastRoom) return;
    const Crew::Members& members = context.crew.GetMembers();
    for (int i = 0; i < Crew::SlotCount; ++i) {
        if (members[i] == Crew::Nobody) continue;
        const bool isLeft = i % 2 == 0;
        const int distance = 18 + 27 * (i / 2), y = GetViewSize().y - 10 - 9 * (i / 2 % 2);
        DrawCompositeSpriteOf(g,
                              isLeft ? -distance : ReportWidth + distance,
                              y,
                              Pose::Cheer + (isLeft ? FacingRight : FacingLeft),
                              frameCount + 7 * i,
                              context.tables.characters[members[i]],
                              PeoplePercent);
    }
}

void YearEndWindow::DrawSheet(Graphics2D& g) const {
    DrawLayeredFrame(g, {4, 40, 232, 200}, {Palette::Ink, Palette::Paper});
    DrawRules(g, RowCount, {5, Rows.GetY(1), Rows.step}, 230, Palette::Parchment);
    const SheetRow rows[] = {
        {0, IncomeLabel, figures.income},
        {1, WagesLabel, figures.spending},
        {2, YearEndBalanceLabel, figures.balance, score.balance},
        {4, PassengersLabel, figures.passengers, score.passengers},
        {5, PointsLabel, figures.points, score.points},
        {7, SatisfactionLabel, figures.satisfaction, score.satisfaction},
        {8, WealthLabel, figures.wealth, score.wealth},
    };
    for (const SheetRow& row : rows) DrawRow(g, row);
    DrawTotal(g, score.Total());
}

vorel::Ref<YearEndWindow> CreateYearEndWindow(const YearFigures& figures) {
    return vorel::MakeRef<YearEndWindow>(figures);
}

}  // namespace game
