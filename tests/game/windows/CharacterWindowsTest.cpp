#include "game/context/progress/Crew.h"
#include "game/windows/characters/CharacterListWindow.h"
#include "game/windows/characters/CrewWindow.h"
#include "tests/game/windows/PeopleWindows.h"

namespace game {
namespace {

class CharacterWindows : public PeopleWindows {
protected:
    CharacterDefinition& GetMember(int slot) const {
        return context.tables.characters[crew.GetSlotRowEntry(slot)];
    }

    Crew& crew = context.crew;
};

TEST_F(CharacterWindows, AVacancyIsFilledByOneWhoIsNotInTheCrew) {
    const Crew::Members before = crew.GetMembers();
    game.Open(vorel::MakeRef<CrewWindow>());

    Tap({SDLK_LEFT, SDLK_UP, SDLK_RETURN});
    ASSERT_TRUE(game.Shows(WindowKind::CharacterList));
    Tap({SDLK_RETURN});
    const int chosen = crew.GetSlotRowEntry(5);
    EXPECT_EQ(std::ranges::count(before, chosen), 0) << "the list begins with one who can be chosen";

    game.Click(game.PlaceOfCommand(CommandLabel::Remove));
    EXPECT_EQ(crew.GetMembers(), before);
}

TEST_F(CharacterWindows, TheRecommendedCrewIsPaidForOnce) {
    const int goodwill = wallet.GetGoodwill();
    game.Open(vorel::MakeRef<CrewWindow>());

    Tap({SDLK_x});
    game.Frame(30);
    Tap({SDLK_x});

    EXPECT_TRUE(crew.CrewEquals(crew.PickSlotCandidates()));
    EXPECT_EQ(wallet.GetGoodwill(), goodwill - 5);
}

TEST_F(CharacterWindows, AShortRecommendationLeavesNobodyInTheCrewTwice) {
    const int only = crew.GetSlotRowEntry(0);
    for (CharacterDefinition& character : context.tables.characters)
        if (character.id != only) character.state = CharacterState::Unknown;
    crew.ClearSlot(0);
    crew.SetSlot(only, 4);
    game.Open(vorel::MakeRef<CrewWindow>());

    Tap({SDLK_x});
    game.Frame(30);

    EXPECT_EQ(std::ranges::count(crew.GetMembers(), only), 1);
    EXPECT_EQ(crew.GetSlotRowEntry(0), only);
}

TEST_F(CharacterWindows, ClickingACardAtItsGateOffersToOpenIt) {
    CharacterDefinition& member = GetMember(1);
    RaiseToLevelGate(member);
    const int goodwillLeft = wallet.GetGoodwill() - CharacterDefinition::LevelGatePrice(member.level);
    game.Open(vorel::MakeRef<CrewWindow>());

    Click(RegionType::GridCell, RegionGroup::Cursor | 1);
    ASSERT_TRUE(game.Shows(WindowKind::Message));
    Tap({SDLK_LEFT, SDLK_RETURN});
    ConfirmUntil(WindowKind::Crew);

    EXPECT_FALSE(member.IsLevelGateClosed());
    EXPECT_EQ(wallet.GetGoodwill(), goodwillLeft);
}

TEST_F(CharacterWindows, AllGatesOpenThatTheGoodwillPaysFor) {
    RaiseToLevelGate(GetMember(0));
    RaiseToLevelGate(GetMember(1));
    GetMember(0).level = 50;
    const int goodwillLeft = wallet.GetGoodwill() - CharacterDefinition::LevelGatePrice(GetMember(1).level);
    game.Open(CreateCharacterList(CharacterListMode::Browse));

    Tap({SDLK_x, SDLK_LEFT, SDLK_RETURN});
    ConfirmUntil(WindowKind::CharacterList);

    EXPECT_TRUE(GetMember(0).IsLevelGateClosed());
    EXPECT_FALSE(GetMember(1).IsLevelGateClosed());
    EXPECT_EQ(wallet.GetGoodwill(), goodwillLeft);
}

}  // namespace
}  // namespace game
