#include "game/windows/stages/StageSelectWindow.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/Achievement.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/Pose.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/map/GridMap.h"
#include "game/screens/dialogs/RenameDialogs.h"
#include "game/screens/views/MainView.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/stages/StageActionMenuWindow.h"
#include "game/windows/stages/StageRank.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/services/notices/AchievementManager.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::ColorArgb;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text Title = u"Choose a station";
constexpr Text NameLabel = u"Name", PointsLabel = u"Points", SpeakerLabel = u"Overheard:";
constexpr Text ChooseLabel = u"Choose";
constexpr Text PrizeText = u"First prize: {0}";
constexpr Text StayQuestion = u"You are at {0} now. Stay for another year?";

constexpr int VisibleCards = 3;
constexpr int AchievementFrame = 5;  // it has slid in
constexpr int StationsForAchievement = 8;
constexpr int NeverPlayed = -1;

constexpr ColorArgb BlueBox[] = {Palette::Mist, Palette::Bottle};

bool ShowsAllComments() {
    return vorel::GameConfig::DevelopmentMode && vorel::GameConfig::NumbersBesideLabels;
}

}  // namespace

StageSelectWindow::StageSelectWindow(SaveFirst saveFirst)
    : GameWindow(WindowKind::StageSelect), saveFirst(saveFirst), speech(std::make_unique<vorel::TextBox>()) {}

StageSelectWindow::~StageSelectWindow() = default;

void StageSelectWindow::StartKind() {
    if (saveFirst == SaveFirst::No) SetCommandLabels(CommandLabel::None, CommandLabel::Back);  // to the title
    pageCount = context.tables.stages.GetSize();
    for (const StageDefinition& stage : context.tables.stages) {
        UpdatePoints(stage);
        comments.push_back(PickComment(stage));
    }

    speech->SetBoxSize(IsBaseLanguage() ? 220 : 214, 29);
    speech->SetFontSize(10);
    speech->SetRevealSpeed(IsBaseLanguage() ? 1000 : 1500);
    speech->anchor = Anchor::Center;
    speech->color = Palette::Ink;
    speech->lineSpacing = 3;
    BeginAtRunningStation();
}

/// To go on there takes only Confirm, and the next town stands beside it.
void StageSelectWindow::BeginAtRunningStation() {
    if (context.FindFirstMap()) cursor = context.stages.GetCurrentStageId();
    pageIndex = cursor;
    firstVisible = std::clamp(cursor - 1, 0, pageCount - VisibleCards);
    ShowComment(comments.at(cursor));
}

bool StageSelectWindow::IsRunning(int stage) const {
    const auto& map = context.FindFirstMap();
    return map && map->GetStageDefinition().id == stage;
}

void StageSelectWindow::UpdatePoints(const StageDefinition& stage) const {
    int32_t& points = context.stages.GetStageRecord(stage.id)[StageInt::Points];
    if (points == 0)
        points = stage.startPoints;
    else if (IsRunning(stage.id))
        points = context.game[GameInt::Points];
}

const StageCommentDefinition* StageSelectWindow::PickComment(const StageDefinition& stage) const {
    const StageRecords& stages = context.stages;
    const int year = stages.IsStageRecordUsed(stage.id) ? stages.GetStageRecord(stage.id)[StageInt::Year] + 1
                                                        : NeverPlayed;
    return PickRandomOrNull(context.random, SelectThresholdEntries(context, stage.comments, year));
}

void StageSelectWindow::ShowComment(const StageCommentDefinition* comment) {
    shownComment = comment;
    speech->SetText(comment ? comment->commentText : Text(u""));
}

void StageSelectWindow::UpdateKind() {
    if (const auto answer = TakeAnswer(); answer && answer->button == YesButton) return CloseWindow();
    TickPicture(InterfacePicture::NewMark);
    speech->UpdateReveal();
    if (frameCount == AchievementFrame) ReportAchievements();
    MoveCursor();
    if (ShowsAllComments()) LeafThroughComments();

    if (ConfirmPressed()) return Choose(cursor);
    if (PrimaryPressed()) return OpenStageRenameDialog(context, cursor);
    CloseOnBack();
}

void StageSelectWindow::ReportAchievements() const {
    if (HasComeFirst(context)) vorel::AchievementManager::SetAchievement(Achievement::FirstPlace);
    if (context.stages.CountUsedStages() >= StationsForAchievement)
        vorel::AchievementManager::SetAchievement(Achievement::AllStations);
}

void StageSelectWindow::MoveCursor() {
    CycleSideways(cursor, pageCount);
    if (pageIndex == cursor) return;  // the pointer may have moved it too
    pageIndex = cursor;
    firstVisible = std::clamp(firstVisible, cursor - (VisibleCards - 1), cursor);
    ShowComment(comments.at(cursor));
}

void StageSelectWindow::Choose(int stage) {
    if (!context.tables.stages[stage].IsUnlocked()) {
        context.scripts.RunEventScript(ScriptId::StageLocked);
    } else if (IsRunning(stage)) {
        const Text question = FormatLocalized(StayQuestion, context.stages.GetStageRecordName(stage));
        Ask(CreateSimpleMessageWindow(question, YesNoLabels));
    } else {
        OpenChild(CreateStageActionMenu(stage, ListStageActions(context, stage, saveFirst), saveFirst));
    }
}

/// After a year's end: whoever wants to go back wants to stay.
bool StageSelectWindow::OnBackKey() {
    BeginAtRunningStation();
    return GameWindow::OnBackKey();
}

void StageSelectWindow::LeafThroughComments() {
    const int step = Pressed(ButtonKey::Fourth) ? 1 : Pressed(ButtonKey::Third) ? -1 : 0;
    const int count = context.tables.comments.GetSize();
    if (step == 0 || count == 0) return;
    commentNumber = (commentNumber + step + count) % count;
    ShowComment(&context.tables.comments[commentNumber]);
}

// Drawing

void StageSelectWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, WithPageNumber(Title));
    DrawNames(g);
    DrawHeader(g, ChooseLabel, 71, 214, ButtonWidth, Touch::Key(vorel::VirtualKey::Confirm));

    const DrawingGuard font = g.PushFontSize(10);
    DrawPosters(g);
    DrawComment(g);
    if (ShowsAllComments()) DrawCommentNumber(g);
    DrawPrize(g);
}

void StageSelectWindow::DrawNames(Graphics2D& g) const {
    DrawLayeredFrame(g, {5, 28, 226, 48}, BlueBox);
    DrawLayeredFrame(g, {8, 31, 220, 20}, {Palette::Bottle, Palette::Mist});
    DrawTextColoured(g, NameLabel, 14, 35, Anchor::LeftTop, Palette::Quiet);
    DrawTextInBoxColoured(
        g, context.stages.GetStageRecordName(cursor), {56, 32, 124, 18}, Anchor::Center, Palette::Ink);
    DrawInterfacePicture(g, 182, 33, InterfacePicture::RenameButton);
    Touch::Key(ButtonKey::Primary, 10).AddTo(g, {182, 33, 28, 16});
    DrawPadPrompt(g, 210, 33, PadButton::X);

    const int32_t points = context.stages.GetStageRecord(cursor)[StageInt::Points];
    DrawTextInBoxColoured(
        g, context.tables.stages[cursor].name, {14, 54, 100, 18}, Anchor::VCenter, Palette::White);
    g.DrawString(Localize(PointsLabel) + u" " + FormatGrouped(points), 208, 57, Anchor::Right);
    const DrawingGuard clip = ClipTo(g, {212, 53, 14, 22});
    DrawImageTile(g, 218, 80, PanelPicture::StandLeft, frameCount, PanelImage::Narrator);
}

void StageSelectWindow::DrawPosters(Graphics2D& g) const {
    FillVerticalGradient(g, {2, 79, 232, 56}, {{117, 162, 185}, {80, 149, 185}, 3});
    FillRectColor(g, {2, 135, 232, 3}, {45, 169, 106});
    FillRectColor(g, {2, 138, 232, 24}, {129, 90, 38});
    for (const int y : {78, 162}) FillRectColor(g, {2, y, 232, 1}, {57, 108, 135});

    for (int card = 0; card < VisibleCards && firstVisible + card < pageCount; ++card)
        DrawStageCard(g, 27 + 61 * card, 78, firstVisible + card);
    DrawPageArrows(g,
                   {.y = 121, .spacing = 200, .touched = PageArrows::Touched::AtTheEdges, .edgeHeight = 86});
}

void StageSelectWindow::DrawStageCard(Graphics2D& g, int x, int y, int stage) const {
    const IntRect card = {x, y, 60, 85};
    const auto drawMark = [&](int32_t mark, int markY, int32_t anchor) {
        DrawPackEntryAnchored(g, x + 30, markY, Sheet::Interface, mark, anchor);
    };
    if (const StageDefinition& definition = context.tables.stages[stage]; definition.IsUnlocked()) {
        DrawSpriteParts(g, GetPack(Sheet::Panels), x, y, PanelPicture::StageCard, definition.picture, 0);
        if (IsRunning(stage)) drawMark(InterfacePicture::CurrentMark, y + 20, Anchor::HCenter);
        if (context.stages.IsStageRecordUsed(stage))
            DrawTextOutlined(g, DescribeRank(context, stage), x + 30, y + 73, Anchor::HCenter);
        else
            drawMark(InterfacePicture::NewMark, y + 72, Anchor::HCenter);
    } else {
        DrawLayeredFrame(g, Inset(card, 2), {Palette::Taupe, Palette::Sand, Palette::Parchment});
        drawMark(InterfacePicture::Lock, y + 42, Anchor::Center);
    }
    if (stage == cursor) {
        DrawPulsingFrame(g, Inset(card, 2), frameCount);
        DrawInterfacePicture(g, x + 30, y + 6 + Bob(frameCount), InterfacePicture::PointerDown);
    }
    MainView::DrawWidget(g, RegionType::HeldChoice, card, RegionGroup::Cursor | stage);
}

void StageSelectWindow::DrawComment(Graphics2D& g) const {
    DrawLayeredFrame(g, {5, 165, 226, 48}, BlueBox);
    DrawFrame(g, {8, 164, 220, 34}, {186});
    speech->Draw(g, IsBaseLanguage() ? 8 : 11, 166);
    if (!shownComment) return;

    DrawCompositeSprite(g, 217, 223, Pose::Stand + FacingLeft, frameCount, shownComment->speakerImage);
    const Text speaker = Localize(SpeakerLabel) + u" " + Localize(shownComment->speakerName);
    DrawTextColoured(g, speaker, 118, 200, Anchor::HCenter, Palette::White);
}

void StageSelectWindow::DrawCommentNumber(Graphics2D& g) const {
    const int bob = Bob(frameCount);
    MainView::DrawWidget(g, RegionType::Arrow, {10 - bob, 222, 12, 12}, KeyWidgetValue(ButtonKey::Third));
    MainView::DrawWidget(g, RegionType::Arrow, {225 + bob, 222, 12, 12}, KeyWidgetValue(ButtonKey::Fourth));
    const Text number = FormatNumber(commentNumber) + u"/" + FormatNumber(context.tables.comments.GetSize());
    DrawTextColoured(g, number, 25, 221, Anchor::LeftTop, Palette::Ink);
}

void StageSelectWindow::DrawPrize(Graphics2D& g) const {
    const int carType = context.tables.stages[cursor].prizeCarType;
    DrawLayeredFrame(g, {1, 241, 234, 21}, Palette::Footer);
    const Text prize = FormatLocalized(PrizeText, context.tables.cars[carType].name);
    DrawTextInBoxColoured(g, prize, {44, 242, 188, 19}, Anchor::Center, Palette::White);
    DrawCarTypeIcon(g, 2, 237, carType);
}

vorel::Ref<StageSelectWindow> CreateStageSelect(SaveFirst saveFirst) {
    return std::make_shared<StageSelectWindow>(saveFirst);
}

}  // namespace game
