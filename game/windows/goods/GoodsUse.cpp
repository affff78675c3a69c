#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/goods/GoodsDeeds.h"
#include "game/data/ids/TemplateId.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/screens/GameScreenManager.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/characters/CharacterListWindow.h"
#include "game/windows/goods/GoodsListWindow.h"
#include "game/windows/goods/QuantityWindow.h"
#include "game/windows/messages/FadeNoticeWindow.h"
#include "game/windows/messages/TemplateWindow.h"
#include "game/windows/station/FloorListWindow.h"

namespace game {

using vorel::Text;

namespace {

constexpr Text RestockedTitle = u"Restocked";
constexpr Text FloorRestocked = u"{0}: every facility has fresh stock.";
constexpr Text AllRestocked = u"Every facility in the station has fresh stock.";
constexpr Text LevelReached = u"{0} is now level {1}.";
constexpr Text MeterFilled = u"{0} x{1} used.<br>The rush meter rises.";

/// What the player is told when goods wait for their facility.
struct Aim {
    Text prompt;
    std::optional<int> lesson;
};

Aim GetAim(GoodsUse use) {
    switch (use) {
        case GoodsUse::Banner:
            return {u"Choose a facility to decorate.", ScriptId::AimBanner};
        case GoodsUse::EndlessStock:
            return {u"Choose a facility to keep stocked.", ScriptId::AimEndlessStock};
        case GoodsUse::AppealBoost:
            return {u"Choose a facility to smarten up.", ScriptId::AimAppealBoost};
        default:
            return {u"Choose a facility to level up.", std::nullopt};
    }
}

}  // namespace

void GoodsListWindow::UseChosen() {
    GoodsDefinition& goods = GetChosen();
    if (!AreUsable(goods)) return;
    if (const std::optional<int> refusal = FindUseRefusal(context, goods)) {
        context.scripts.RunEventScript(*refusal);
        return;
    }

    switch (goods.use) {
        case GoodsUse::RestockFloor:
            return OpenChildKept(CreateFloorList(FloorListMode::Pick));
        case GoodsUse::RestockAll:
            return Restock(std::nullopt);
        case GoodsUse::Banner:
        case GoodsUse::EndlessStock:
        case GoodsUse::AppealBoost:
        case GoodsUse::RaiseObjectLevel:
            return AimAtFacility();
        case GoodsUse::RaisePassengerLevel:
            return OpenChildKept(CreateCharacterList(CharacterListMode::PickForLevelUp));
        default:
            if (goods.GetCount() == 1 || !goods.HasFlag(GoodsFlag::AsksQuantity)) return UseSome(1);
            return OpenChildKept(CreateGoodsUseWindow(goods));
    }
}

void GoodsListWindow::TakeChoiceOfChild() {
    if (pendingChild && pendingChild->GetResultCode() == Cancelled) pendingChild = nullptr;

    if (const auto floors = TakeChild<FloorListWindow>();
        floors && floors->GetResultCode() == FloorListWindow::Picked)
        Restock(floors->GetChosenFloor());
    if (const auto people = TakeChild<CharacterListWindow>()) LevelUp(people->GetResultCode());
    if (const auto quantity = TakeChild<GoodsUseWindow>()) UseSome(quantity->GetResultCode());
}

void GoodsListWindow::Restock(std::optional<int> floor) {
    RestockWithGoods(context, GetChosen(), floor);
    const Text body = floor ? FormatLocalized(FloorRestocked, FloorCaption(*floor)) : AllRestocked;
    OpenChild(CreateTemplateWindowFrom({TemplateLayout::Cheer, RestockedTitle, body}));
}

void GoodsListWindow::AimAtFacility() {
    const Aim aim = GetAim(GetChosen().use);
    manager.GetFieldScreen().editor.BeginItemUse(GetChosen());
    context.messages.PushMessage({.text = aim.prompt, .held = true});
    manager.CloseAllWindows();
    if (aim.lesson) context.scripts.RunEventScript(*aim.lesson);
}

void GoodsListWindow::LevelUp(int passenger) {
    CharacterDefinition& character = context.tables.characters[passenger];
    // Opened first, so that it is seen before the level's gift
    OpenChild(CreateTextNotice(
        FormatLocalized(LevelReached, character.name + u"\t" + FormatNumber(character.level + 1))));
    LevelUpWithGoods(context, GetChosen(), character);
}

void GoodsListWindow::UseSome(int count) {
    if (GetChosen().use == GoodsUse::FillMeter) return FillMeter(count);
    Open(count);
}

void GoodsListWindow::FillMeter(int count) {
    const int used = FillMeterWithGoods(context, GetChosen(), count);
    OpenChild(CreateTextNotice(FormatLocalized(MeterFilled, GetChosen().name + u"\t" + FormatNumber(used))));
}

void GoodsListWindow::Open(int count) {
    GoodsDefinition& goods = GetChosen();
    const std::vector<Reward> rewards = OpenGoods(context, goods, count);
    if (rewards.empty()) return;

    OpenChild(CreateFromMessageTemplate(
        TemplateId::GoodsOpened, goods.name, {ToIndex(rewards.front().type), goods.id}));
    for (const Reward& reward : rewards) OpenChild(CreateRewardNotice(reward, {.followsReveal = true}));
}

}  // namespace game
