#include "game/windows/characters/LevelUpOffer.h"

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/ids/TemplateId.h"
#include "game/screens/GameScreenManager.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/messages/PaymentWindow.h"
#include "game/windows/messages/TemplateWindow.h"

namespace game {

using vorel::Text;

namespace {

constexpr Text LevelUpOfferTitle = u"Level limit";
constexpr Text OneQuestion = u"Let {0} rise on?<br>Level limit: {1} > {2}<br>Price: <i=goodwill> {3}";
constexpr Text AllQuestion = u"Raise the limits you can afford?<br>People: {0}<br>Price: <i=goodwill> {1}";

enum class Announced { No, Yes };

int GetGatePrice(const CharacterDefinition* character) {
    return CharacterDefinition::LevelGatePrice(character->level);
}

void AnnounceOpenGate() {
    GameScreenManager::GetInstance().OpenWindowOnTop(CreateFromMessageTemplate(TemplateId::LevelGateOpened));
}

void AskForGatePrice(CharacterDefinition& character, Announced announced) {
    OpenPaymentWindow(GetGatePrice(&character), Currency::Goodwill, [&character, announced](bool) {
        character.OpenLevelGate();
        if (announced == Announced::Yes) AnnounceOpenGate();
    });
}

}  // namespace

vorel::Ref<GameWindow> CreateLevelUpQuestion(const CharacterDefinition& character) {
    const Text arguments = character.name + u"\t" + FormatNumber(character.level) + u"\t" +
                           FormatNumber(character.NextGateLevel()) + u"\t" +
                           FormatGrouped(GetGatePrice(&character));
    return CreateSimpleMessageWindow(
        FormatLocalized(OneQuestion, arguments), YesNoLabels, NoButton, LevelUpOfferTitle);
}

vorel::Ref<GameWindow> CreateLevelUpAllQuestion(std::span<CharacterDefinition* const> characters) {
    const Text arguments =
        FormatNumber(std::ssize(characters)) + u"\t" + FormatGrouped(Sum(characters, GetGatePrice));
    return CreateSimpleMessageWindow(
        FormatLocalized(AllQuestion, arguments), YesNoLabels, NoButton, LevelUpOfferTitle);
}

bool AcceptsLevelUp(const Answer& answer) {
    return answer.Is(Request::LevelUp, YesButton);
}

void OfferLevelUp(CharacterDefinition& character) {
    AskForGatePrice(character, Announced::Yes);
}

void OpenChosenLevelGates(std::span<CharacterDefinition* const> characters) {
    for (CharacterDefinition* character : characters) AskForGatePrice(*character, Announced::No);
    AnnounceOpenGate();
}

}  // namespace game
