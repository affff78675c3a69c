#include <gtest/gtest.h>

#include "game/context/accounts/Wallet.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/messages/RewardLists.h"
#include "tests/game/data/BareRules.h"
#include "tests/game/data/SaveAndLoad.h"

namespace game {
namespace {

using Lines = WindowLog::Lines;

struct NoticesTest : testing::Test, BareRules {
    enum { Gift, FloorOffer };

    NoticesTest() {
        Fill(tables.characters, 9);
        Fill(tables.projects, 2);
        Fill(tables.notices, 2)[FloorOffer].action = NoticeAction::OfferFloor;
    }

    void Step(int steps) {
        for (; steps > 0; --steps) messages.Update();
    }

    MessageQueue& messages = context.messages;
    RewardLists& rewards = context.rewards;
};

TEST_F(NoticesTest, AMessageShowsLineAfterLineAndThenJoinsTheList) {
    messages.PushMessage({.type = MessageType::Notice,
                          .value = 3,
                          .text = u"a\nb",
                          .notice = Gift,
                          .project = 1,
                          .extraText = u"x"});
    Step(81);
    SaveAndLoad(messages);
    EXPECT_EQ(messages.GetEntries()[0].GetCurrentLine(), u"a");
    Step(1);
    EXPECT_EQ(messages.GetEntries()[0].GetCurrentLine(), u"b");
    Step(2 * 74 + 6 - 82);
    EXPECT_EQ(rewards.Count(), 0);

    Step(1);
    EXPECT_EQ(messages.GetCount(), 0);
    ASSERT_EQ(rewards.Count(), 1);
    EXPECT_EQ(rewards.GetEntry(0)->characterIndex, 3);
    EXPECT_EQ(rewards.GetEntry(0)->GetProjectDefinition(context), &tables.projects[1]);
    EXPECT_EQ(rewards.GetEntry(0)->text, u"x");
}

TEST_F(NoticesTest, ALetterWaitsInTheListWhenItCantBeAnnounced) {
    for (int i = 0; i < MessageQueue::Capacity; ++i)
        ASSERT_TRUE(
            messages.PushMessage({.text = vorel::Text(std::u16string(1, static_cast<char16_t>(u'a' + i)))}));
    EXPECT_FALSE(messages.PushMessage({.type = MessageType::Notice, .text = u"a gift", .notice = Gift}));
    EXPECT_EQ(messages.GetCount(), MessageQueue::Capacity);
    ASSERT_EQ(rewards.Count(), 1);
    EXPECT_EQ(rewards.GetEntry(0)->rewardIndex, Gift);
}

TEST_F(NoticesTest, AHeldMessageStaysAndIsNotRepeated) {
    EXPECT_TRUE(messages.PushMessage({.text = u"passing"}));
    EXPECT_TRUE(messages.PushMessage({.text = u"held", .held = true}));
    Step(20);
    EXPECT_EQ(messages.GetEntries()[1].GetStackOffset(), 54);
    Step(500);
    EXPECT_FALSE(messages.PushMessage({.text = u"held"}));
    ASSERT_EQ(messages.GetCount(), 1);
    EXPECT_EQ(messages.GetEntries()[0].GetStackOffset(), 27);
    messages.ReleaseHeld();
    EXPECT_EQ(messages.GetCount(), 0);
}

TEST_F(NoticesTest, NewsWaitsUntilThereIsRoomButAnAnswerDoesNot) {
    for (const vorel::Text& news : {vorel::Text(u"a"), vorel::Text(u"b"), vorel::Text(u"c")})
        messages.PushMessage({.type = MessageType::Remark, .value = 1, .text = news});
    messages.PushMessage({.text = u"answer"});
    const auto listShown = [&] {
        vorel::Text shown;
        for (const MessageEntry& entry : messages.GetEntries())
            if (entry.IsShown()) shown += entry.GetCurrentLine() + u" ";
        return shown;
    };
    Step(20);
    EXPECT_EQ(listShown(), u"a b answer ");
    EXPECT_EQ(messages.GetEntries().back().GetStackOffset(), 3 * 27);
    Step(70);
    EXPECT_EQ(listShown(), u"c ");
    Step(80);
    EXPECT_EQ(messages.GetCount(), 0);
}

TEST_F(NoticesTest, NewsCanBeReadAgainBelowWhatWaitsForThePlayer) {
    Fill(tables.notices, NoticeId::News + 1);
    rewards.CreateEntry(Gift, 1, -1, nullptr);
    messages.TellInPassing(3, u"first\nsecond");
    Step(20);
    SaveAndLoad(messages);
    Step(2 * 74 + 6);
    ASSERT_EQ(rewards.Count(), 2);
    EXPECT_EQ(rewards.GetEntry(1)->text, u"first<br><br>second");
    EXPECT_EQ(rewards.GetEntry(1)->characterIndex, 3);
    EXPECT_EQ(rewards.CountUnseen(), 1);

    for (int i = 0; i < 20; ++i) rewards.CreateEntry(NoticeId::News, 5, -1, u"later");
    EXPECT_EQ(rewards.GetEntry(0)->rewardIndex, Gift);
    EXPECT_EQ(rewards.Count(), 6) << "old news goes";
    EXPECT_FALSE(Contains(Map(rewards.GetEntries(), &RewardEntry::characterIndex), 3));
}

TEST_F(NoticesTest, NumbersGoOnAfterLoading) {
    MessageQueue earlier(context);
    earlier.PushMessage({.text = u"first"});
    vorel::ByteArrayOutputStream output;
    earlier.Write(output);
    vorel::ByteArrayInputStream input(output.ToByteArray());
    messages.Read(input);

    messages.PushMessage({.text = u"second"});
    EXPECT_NE(messages.GetEntries()[0].GetSequence(), messages.GetEntries()[1].GetSequence());
}

TEST_F(NoticesTest, TheListHasOffersThenTheNewestAlsoAfterLoading) {
    const struct {
        int notice, year, month;
    } entries[] = {
        {Gift, 1, 3}, {FloorOffer, 0, 0}, {Gift, 1, 5}, {Gift, 0, 11}, {Gift, 1, 5}, {FloorOffer, 0, 0}};
    int character = 0;
    for (const auto& entry : entries) {
        context.profile[ProfileInt::Year] = entry.year;
        context.game[GameInt::Month] = entry.month;
        rewards.CreateEntry(entry.notice, character++, -1, nullptr);
    }
    const std::vector<int32_t> expected{5, 1, 4, 2, 0, 3};
    EXPECT_EQ(Map(rewards.GetEntries(), &RewardEntry::characterIndex), expected);

    SaveAndLoad(rewards, &RewardLists::WriteGameEntries, &RewardLists::ReadGameEntries);
    EXPECT_EQ(Map(rewards.GetEntries(), &RewardEntry::characterIndex), expected);
}

TEST_F(NoticesTest, AGiftIsGivenOnceButItsLetterShownAgain) {
    tables.notices[Gift].rewardCommands = {{Command::ShowLetter, {4}}, {Command::GiveGoodwill, {30}}};
    rewards.CreateEntry(Gift, 0, -1, nullptr);
    for (const Letters letters : {Letters::Skip, Letters::Show, Letters::Skip})
        rewards.Grant(rewards.GetEntry(0), letters);
    EXPECT_EQ(windows.Take(), (Lines{"reward 2 -1 30", "letter 4"}));

    GrantReward(context, {RewardType::Goodwill, -1, 30});
    EXPECT_EQ(context.wallet.GetGoodwill(), 30);
    EXPECT_EQ(context.wallet.GetTokens(), 0);
}

}  // namespace
}  // namespace game
