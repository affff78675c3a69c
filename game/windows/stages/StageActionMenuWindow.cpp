#include "game/windows/stages/StageActionMenuWindow.h"

#include <utility>

#include "game/context/GameContext.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/dialogs/RenameDialogs.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/messages/PaymentWindow.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text StartOverQuestion = u"Start {0} over? The station that you have built there will be lost.";
constexpr Text StockNote =
    u"Of each facility, only one will be left to build. That holds for your other towns, too.";
constexpr int32_t FreeRestart = -1;

constexpr int CardSize = 80;

struct ActionCard {
    Text caption;
    int32_t host;
};
constexpr EnumArray<StageAction, ActionCard, 6> Cards = {
    {u"New game", PanelImage::Driver},
    {u"Continue", PanelImage::Driver},
    {u"Start over", PanelImage::Engineer},
    {u"Start over", PanelImage::Engineer},
    {u"Rename", PanelImage::Porter},
    {u"Move to", PanelImage::Driver},
};

}  // namespace

std::vector<StageAction> ListStageActions(const GameContext& context, int stage, SaveFirst saveFirst) {
    using enum StageAction;
    if (!context.stages.IsStageRecordUsed(stage))
        return {saveFirst == SaveFirst::Yes ? MoveHere : NewGame, Rename};
    const bool isFree = context.tables.stages[stage].restartPrice == FreeRestart;
    return {isFree ? StartOver : StartOverForTokens, Continue, Rename};
}

StageActionMenuWindow::StageActionMenuWindow(int stage, std::vector<StageAction> actions, SaveFirst saveFirst)
    : GameWindow(WindowKind::StageActionMenu),
      stage(stage),
      actions(std::move(actions)),
      saveFirst(saveFirst) {}

void StageActionMenuWindow::StartKind() {
    if (CountActions() > 2) cursor = 1;
}

void StageActionMenuWindow::UpdateKind() {
    if (const auto answer = TakeAnswer()) {
        if (answer->Is(Request::StartOver, YesButton)) return Enter(Saves::Start::Afresh);
        if (answer->Is(Request::StartOverForTokens, YesButton)) return PayToStartOver();
    }
    ChooseButton(CountActions());
    if (ConfirmPressed()) return Act(actions.at(cursor));
    CloseOnBack();
}

void StageActionMenuWindow::Act(StageAction action) {
    switch (action) {
        case StageAction::NewGame:
        case StageAction::MoveHere:
            return Enter(Saves::Start::Afresh);
        case StageAction::Continue:
            return Enter(Saves::Start::WhereLeft);
        case StageAction::StartOver:
            return AskToStartOver(Request::StartOver);
        case StageAction::StartOverForTokens:
            return AskToStartOver(Request::StartOverForTokens);
        case StageAction::Rename:
            return OpenStageRenameDialog(context, stage);
    }
}

void StageActionMenuWindow::AskToStartOver(Request request) {
    const Text question = FormatLocalized(StartOverQuestion, context.stages.GetStageRecordName(stage));
    Ask(CreateSimpleMessageWindow(question + u"<br>" + Localize(StockNote), YesNoLabels, NoButton), request);
}

void StageActionMenuWindow::PayToStartOver() {
    OpenPaymentWindow(
        context.tables.stages[stage].restartPrice, Currency::Tokens, [self = WeakSelf(this)](bool) {
            if (const auto window = self.lock()) window->ResetSlotAndRestart();
        });
}

/// Should it be impossible to save that it was paid for, the station is still there, and so are the tokens.
void StageActionMenuWindow::ResetSlotAndRestart() {
    context.stages.GetStageRecord(stage)[StageInt::SaveDate] = StageSummary::NeverSaved;
    context.saves.StoreProfile();
    Enter(Saves::Start::WhereLeft);
}

void StageActionMenuWindow::Enter(Saves::Start start) {
    CloseWindow();
    manager.PostOpen(CreateStageTransition(stage, saveFirst, start));  // the choice stays until it is hidden
}

// Drawing

void StageActionMenuWindow::DrawKind(Graphics2D& g) {
    const int step = CountActions() < 3 ? 94 : CardSize;
    PlaceRegionAtBottom(g, {step * (CountActions() - 1) + CardSize, CardSize});
    for (int index = 0; index < CountActions(); ++index) DrawCard(g, index, step * index);
    const bool beginsAnew =
        actions.front() == StageAction::NewGame || actions.front() == StageAction::MoveHere;
    if (beginsAnew && context.profile.HasPlay()) DrawStockNote(g);
}

void StageActionMenuWindow::DrawStockNote(Graphics2D& g) const {
    const IntRect box = {-26, CardSize + 1, 226, 34};  // beneath two cards, over what is said of the town
    DrawLayeredFrame(g, box, {Palette::White, Palette::Parchment});
    const vorel::DrawingGuard font = g.PushFontSize(10);
    DrawTextInBoxColoured(g, StockNote, Inset(box, 3), vorel::Anchor::Center, Palette::Ink, 3);
}

Text StageActionMenuWindow::GetSecondLine(StageAction action) const {
    if (action == StageAction::StartOverForTokens) return context.stages.FormatStageNumber(stage);
    const bool namesStation = action == StageAction::Rename || action == StageAction::MoveHere;
    return namesStation ? context.stages.GetStageRecordName(stage) : nullptr;
}

void StageActionMenuWindow::DrawCard(Graphics2D& g, int index, int x) const {
    const IntRect box = {x, 0, CardSize, CardSize};
    const ActionCard& card = Cards[actions[index]];
    const Text secondLine = GetSecondLine(actions[index]);
    const bool isChosen = index == cursor;

    DrawPanelPicture(g, x, 0, PanelPicture::ActionCard);
    DrawImageTile(g, x + 40, 76, PanelPicture::StandLeft, isChosen ? frameCount : 0, card.host);
    DrawTextOutlined(g,
                     card.caption,
                     x + 40,
                     secondLine.IsNull() ? 22 : 14,
                     vorel::Anchor::HCenter,
                     Palette::White,
                     {124, 116, 65});
    if (!secondLine.IsNull()) {
        const vorel::DrawingGuard font = g.PushFontSize(10);
        DrawTextInBoxColoured(g, secondLine, {x + 4, 28, 72, 14}, vorel::Anchor::Center, Palette::Ink);
    }

    if (isChosen)
        DrawInterfacePicture(g, x + 40, 9 + Bob(frameCount), InterfacePicture::PointerDown);
    else
        FillRectAlpha(g, Palette::Black, Inset(box, 1), 72);
    Touch::Choice(index).AddTo(g, box);
}

vorel::Ref<StageActionMenuWindow> CreateStageActionMenu(int stage, std::vector<StageAction> actions,
                                                        SaveFirst saveFirst) {
    return std::make_shared<StageActionMenuWindow>(stage, std::move(actions), saveFirst);
}

}  // namespace game
