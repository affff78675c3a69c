#include "game/data/messages/HintMessages.h"

#include "game/context/GameContext.h"
#include "game/context/saving/Records.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/graphics/textboxes/TextBox.h"

namespace game {

namespace {

HintDefinition* FindHint(GameContext& context, auto&& test) {
    for (HintDefinition& hint : context.tables.hints) {
        if (test(hint)) return &hint;
    }
    return nullptr;
}

}  // namespace

void HintMessages::Reset() {
    SetCurrent(nullptr);
    atLastMonthsEnd = nullptr;
}

void HintMessages::Update() {
    if (!context.game.IsRunning()) return;

    HintDefinition* due = FindHint(context, [&](const HintDefinition& hint) {
        return hint.state != HintState::Done && hint.state != HintState::SetAside &&
               context.scripts.AllConditionsHold(hint.startConditions);
    });
    if (due || (current && current->state != HintState::Pinned)) SetCurrent(due);
    CheckEnd();
    if (textBox) textBox->UpdateReveal();
}

void HintMessages::CheckEnd() {
    if (!current || !context.scripts.AllConditionsHold(current->endConditions)) return;
    current->state = HintState::Done;
    SetCurrent(nullptr);
}

void HintMessages::EndMonth(bool beginsSeason) {
    if (beginsSeason) {
        for (HintDefinition& hint : context.tables.hints)
            if (hint.state == HintState::SetAside) hint.state = HintState::Waiting;
    }
    if (current && current == atLastMonthsEnd && !current->TellsLack()) {
        current->state = HintState::SetAside;
        SetCurrent(nullptr);
    }
    atLastMonthsEnd = current;
}

void HintMessages::SetCurrent(HintDefinition* hint) {
    if (hint == current) return;
    current = hint;
    textBox.reset();
}

void HintMessages::ShowPinnedHint() {
    if (HintDefinition* pinned = FindPinnedHint()) SetCurrent(pinned);
}

HintDefinition* HintMessages::FindNextHint(const HintDefinition& other) const {
    return FindHint(context, [&](const HintDefinition& hint) {
        return hint.state != HintState::Pinned && hint.state != HintState::Done && hint.id != other.id &&
               context.scripts.AllConditionsHold(hint.startConditions);
    });
}

HintDefinition* HintMessages::FindPinnedHint() const {
    return FindHint(context, [](const HintDefinition& hint) { return hint.state == HintState::Pinned; });
}

std::optional<HintPointer> HintMessages::GetCurrentKind() const {
    return current ? std::optional(current->pointer) : std::nullopt;
}

std::optional<MenuEntry> HintMessages::GetCurrentTarget() const {
    return GetCurrentKind() == HintPointer::Menu ? std::optional(current->menuEntry) : std::nullopt;
}

vorel::TextBox& HintMessages::GetTextBox() const {
    if (textBox) return *textBox;
    textBox = std::make_shared<vorel::TextBox>();
    textBox->SetBoxSize(BoxWidth, BoxHeight);
    textBox->SetFontSize(FontSize);
    textBox->lineSpacing = 0;
    textBox->anchor = vorel::Anchor::Center;
    textBox->color = {30, 30, 30};
    if (current) textBox->SetText(current->text);
    return *textBox;
}

}  // namespace game
