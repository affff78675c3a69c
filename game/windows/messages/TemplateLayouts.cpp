/*
 * Draws and steers the scenes that can fill a template window, and ties each layout to a factory,
 * a backdrop and a sound in one table. GetLayoutTraits hands out a row, whose factory builds the
 * scene for a given window. The scenes derive from TemplateScene and override its hooks for
 * stepping, drawing and confirming; those around the niche share ShowcaseScene, which leaves only
 * the exhibit to them. What a scene shows comes from the numbered data of the announcement, whose
 * meaning depends on the scene.
 */
#include <algorithm>
#include <vector>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/context/values/Random.h"
#include "game/data/ids/Achievement.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Mark.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/Pose.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/ids/ScenePicture.h"
#include "game/data/ids/TemplateId.h"
#include "game/data/messages/Reward.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/menus/SaveNoticeWindow.h"
#include "game/windows/messages/CelebrationScene.h"
#include "game/windows/messages/PaymentWindow.h"
#include "game/windows/messages/TemplateScene.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/services/notices/AchievementManager.h"

namespace game {

namespace {

namespace Anchor = vorel::Anchor;
namespace Host = PanelImage;
using PanelPicture::Applaud, PanelPicture::CheerLeft, PanelPicture::CheerRight, PanelPicture::StandLeft,
    PanelPicture::StandRight;
using vorel::AchievementManager;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntPair;
using vorel::Text;

// The first four arguments are the start, the end, the length and the time gone by.
constexpr auto Ease = vorel::IntCurveMath::EaseValue;
constexpr int CentreX = 115, NicheY = 9;
constexpr vorel::ColorArgb SpeechInk(44, 24, 15);

// Good and bad news

class CheerScene : public TemplateScene {
    using TemplateScene::TemplateScene;

    void DrawPicture(Graphics2D& g) const override {
        const int y = 143 + GetSway(GetFrames());
        DrawScenePicture(g, 50, y, ScenePicture::Garlands, 0);
        DrawScenePicture(g, 180, y, ScenePicture::Garlands, 1);
    }
    // Three pieces joined end to end: the offset goes from 20 to 0 by frame 15, to 5 by frame 30
    // and to -10 by frame 55. The garlands thus start at 163, pass 143 and 148, and end at 133.
    // Each piece must start at the value where the one before ends, or they would jump.
    static int GetSway(int frames) {
        if (frames < 15) return Ease(20, 0, 15, frames, 50);
        if (frames < 30) return Ease(0, 5, 15, frames - 15, 50);
        return Ease(5, -10, 25, frames - 30, 40);
    }
};

class GloomScene : public TemplateScene {
    using TemplateScene::TemplateScene;

    void DrawPicture(Graphics2D& g) const override {
        int x = 0;
        // The step is added before drawing, so the four stand at 45, 90, 135 and 180.
        for (const int32_t host : {Host::Narrator, Host::Porter, Host::Driver, Host::Engineer})
            DrawImageTile(g, x += 45, 88, PanelPicture::Downcast, 0, host);
        // Comes last, so that it darkens the hosts as well as the backdrop.
        ShadeRect(g, Picture);
    }
};

class StageScene : public TemplateScene {
    using TemplateScene::TemplateScene;

    void DrawPicture(Graphics2D& g) const override {
        // Each place is an offset from the centre, used on both sides: 23 gives 92 and 138, 46
        // gives 69 and 161.
        for (const IntPair place : {IntPair{23, 102}, IntPair{46, 107}}) {
            DrawTownsman(g, CentreX - place.x, place.y, FacingRight);
            DrawTownsman(g, CentreX + place.x, place.y, FacingLeft);
        }
        DrawScenePicture(g, 50, 130, ScenePicture::Garlands, 0);
        DrawScenePicture(g, 180, 130, ScenePicture::Garlands, 1);
        // An announcement without data names no stage, so there is no poster.
        if (!GetAnnouncement().data.empty()) DrawPoster(g, context.tables.stages[GetDatum(0)]);
    }
    void DrawTownsman(Graphics2D& g, int x, int y, int facing) const {
        DrawCharacterSprite(g, x, y, Pose::Stand + facing, GetFrames(), CharacterId::Townsman);
    }
    static void DrawPoster(Graphics2D& g, const StageDefinition& stage) {
        constexpr Text Welcome = u"Welcome to {0}";
        DrawSpriteParts(g,
                        GetPack(Sheet::Panels),
                        85,
                        12,
                        PanelPicture::StageCard,
                        PanelImage::FirstStage + stage.picture,
                        0);
        DrawInterfacePicture(g, 102, 15, InterfacePicture::NewMark);
        FrameDraw::Line(g, {85, 12}, {85, 96}, Palette::Haze);
        ShadeRect(g, {0, 103, Picture.width, 19});
        DrawTextOutlined(g, FormatLocalized(Welcome, stage.name), CentreX, 106, Anchor::HCenter);
    }
};

// Things in the niche

/// Something on show, between two who applaud it.
class ShowcaseScene : public TemplateScene {
public:
    using TemplateScene::TemplateScene;

protected:
    virtual void DrawExhibit(Graphics2D& g) const = 0;

    void DrawPicture(Graphics2D& g) const override {
        DrawScenePicture(g, CentreX, NicheY, ScenePicture::Showcase);
        // Drawn over the niche but before the hosts, who therefore stand in front of it.
        DrawExhibit(g);
        DrawHost(g, 35, 126, Applaud, Host::Porter, 200);
        DrawHost(g, 195, 126, Applaud, Host::Narrator, 200);
    }
    /// The porter speaks beside the niche, and hides nothing of what is in it.
    void DrawBalloon(Graphics2D& g, const Text& text) const {
        DrawTitledFrame(g, text, Palette::Ink, {1, 45 + Bob(GetFrames()), 74, 21}, {38, Tail::Left});
    }
    /// The second datum tells whether its type was known before.
    void DrawDeliveryBalloon(Graphics2D& g) const {
        constexpr Text New = u"Brand new!", More = u"More of it!";
        const std::vector<int32_t>& data = GetAnnouncement().data;
        // A missing second datum counts as new: {7} and {7, 0} say "Brand new!", {7, 1} says "More
        // of it!".
        DrawBalloon(g, data.size() > 1 && data[1] != 0 ? More : New);
    }
};

class PortraitScene : public ShowcaseScene {
    using ShowcaseScene::ShowcaseScene;

    void DrawExhibit(Graphics2D& g) const override {
        DrawCompositeSpriteOf(g, CentreX, 71, Pose::Walk + FacingLeft, GetFrames(), character, 200);
    }
    void OnUnrolled() override {
        // The layout alone doesn't mean that a character was met, so the achievements depend on
        // the entry of the announcement.
        if (GetAnnouncement().entry != TemplateId::CharacterMet) return;

        const int known = CountWhere(context.tables.characters, &CharacterDefinition::IsKnownPassenger);
        if (character.id == CharacterId::RarestCelebrity)
            AchievementManager::SetAchievement(Achievement::RarestCelebrity);
        // The test is "at least", so a meeting beyond the threshold sets the achievement again.
        if (known >= Achievement::ManyPassengersCount)
            AchievementManager::SetAchievement(Achievement::ManyPassengers);
    }

    // Member initializers run after the base is constructed, which GetDatum relies on. The
    // reference points into the table, so nothing is copied.
    const CharacterDefinition& character = context.tables.characters[GetDatum(0)];
};

/// Two pages. The second shows a facility, or with a second datum of 1 the first goods.
class IntroductionScene : public ShowcaseScene {
    using ShowcaseScene::ShowcaseScene;

    static constexpr int GoodsShown = 10;

    bool ShowsGoods() const { return GetDatum(1) == 1; }
    const ObjectDefinition& GetFacility() const { return context.tables.objects[ObjectId::StaffedShop]; }

    void OnConfirmed() override {
        constexpr Text GoodsOpen = u"{0} kinds of goods are yours to find.";
        constexpr Text FacilityOpen = u"{0} can now be built.";
        // The exchange returns the old value: a confirm on the first page turns to the second, and
        // the next one closes the window.
        if (!std::exchange(isOnFirstPage, false)) return window.CloseWindow();
        // The step goes back to the start along with the new body, so the second page begins
        // afresh.
        step = 0;
        body = ShowsGoods() ? FormatLocalizedNumber(GoodsOpen, GoodsShown)
                            : FormatLocalized(FacilityOpen, GetFacility().name);
    }
    void DrawPicture(Graphics2D& g) const override {
        // The goods page replaces the niche and the hosts altogether; the other pages keep them.
        if (isOnFirstPage || !ShowsGoods()) return ShowcaseScene::DrawPicture(g);
        for (int i = 0; i < GoodsShown; ++i) {
            // Two rows of five: item 7 is in column 2 of row 1, at (101, 62).
            DrawGoodsIcon(g,
                          context.tables.goods[i],
                          35 + 33 * (i % 5),
                          27 + 35 * (i / 5),
                          {.shadeWhenNone = true, .newMark = true});
        }
    }
    void DrawExhibit(Graphics2D& g) const override {
        constexpr Text Greeting = u"Good news!", Presenting = u"Here it is!";
        if (isOnFirstPage) {
            // On the first page the porter himself stands in the niche, as nothing has been
            // revealed yet.
            DrawHost(g, CentreX, 60, StandRight, Host::Porter);
            return DrawTitledFrame(
                g, Greeting, Palette::Ink, {75, 14 + Bob(GetFrames()), 82, 21}, {49, Tail::Left});
        }
        DrawObjectPicture64(g, CentreX, NicheY, GetFacility());
        DrawBalloon(g, Presenting);
    }

    // A datum 0 other than zero starts on the second page, and then the first confirm closes the
    // window.
    bool isOnFirstPage = GetDatum(0) == 0;
};

class ObjectScene : public ShowcaseScene {
    using ShowcaseScene::ShowcaseScene;

    void DrawExhibit(Graphics2D& g) const override {
        DrawObjectPicture64(g, CentreX, NicheY, object);
        DrawDeliveryBalloon(g);
    }

    const ObjectDefinition& object = context.tables.objects[GetDatum(0)];
};

class CarBackdropScene : public ShowcaseScene {
    using ShowcaseScene::ShowcaseScene;

    // Leaves the niche without an exhibit, and so looks up no car; only the balloon depends on the
    // data.
    void DrawExhibit(Graphics2D& g) const override { DrawDeliveryBalloon(g); }
};

class CarScene : public ShowcaseScene {
    using ShowcaseScene::ShowcaseScene;

    void DrawExhibit(Graphics2D& g) const override {
        DrawObjectImageTile(g, 130, 67, car, ShownCarFrame, 50);
        DrawDeliveryBalloon(g);
    }
    void OnUnrolled() override {
        // Counts the whole table each time the scene is unrolled, so the total needs no counter of
        // its own.
        if (CountWhere(context.tables.cars, &CarTypeDefinition::IsUnlocked) >= Achievement::ManyCarsCount)
            AchievementManager::SetAchievement(Achievement::ManyCars);
    }

    const CarTypeDefinition& car = context.tables.cars[GetDatum(0)];
};

class RewardScene : public ShowcaseScene {
    using ShowcaseScene::ShowcaseScene;

    void OnConfirmed() override {
        // The gift is granted here, on confirm, and not by showing the scene. It comes before the
        // save notice, which is opened while this window still exists.
        GrantReward(context, reward);
        if (GetAnnouncement().savesAfter) window.OpenChild(vorel::MakeRef<SaveNoticeWindow>());
        window.CloseWindow();
    }
    void DrawPicture(Graphics2D& g) const override {
        ShowcaseScene::DrawPicture(g);
        // Starts fully white and clears within 10 steps, which carries on from the white that
        // GoodsRevealScene ends on.
        if (GetAnnouncement().followsReveal)
            FillRectAlpha(g, Palette::White, Picture, Ease(255, 0, 10, step, -100));
    }
    void DrawExhibit(Graphics2D& g) const override { DrawRewardPicture(g, reward, CentreX, NicheY); }

    // The data follow the order of the fields of Reward, with the type first.
    const Reward reward = {static_cast<RewardType>(GetDatum(0)), GetDatum(1), GetDatum(2)};
};

/// All objects flicker through the niche, under a price.
class ObjectOfferScene : public TemplateScene {
public:
    explicit ObjectOfferScene(TemplateWindow& window) : TemplateScene(window) {
        window.SetCommandLabels(CommandLabel::None, CommandLabel::Back);
    }

private:
    static constexpr int Price = 100;

    void Update() override {
        const Table<ObjectDefinition>& objects = context.tables.objects;
        // Picks a position counted from the beginning of the table, anew in each update, which
        // makes the objects flicker. The table must not be empty.
        shown =
            &objects.begin()[context.random.RandomInt(static_cast<int32_t>(objects.end() - objects.begin()))];
        if (!ConfirmPressed()) {
            CloseOnBack();
            return;
        }
        // The payment window stores this callback, so it holds the offer weakly and does nothing
        // if the offer is gone. It runs only after payment, and either currency will do, so the
        // flag is ignored. A refusal leaves the offer open.
        OpenPaymentWindow(Price, Currency::Money, [offer = window.weak_from_this()](bool) {
            if (const auto open = offer.lock()) open->Close();
        });
    }
    void Draw(Graphics2D& g) const override {
        DrawPicture(g);
        DrawText(g);
    }
    void DrawPicture(Graphics2D& g) const override {
        constexpr Text Call = u"Roll up!";
        DrawScenePicture(g, CentreX, NicheY, ScenePicture::Showcase);
        {
            // Keeps the changing object inside the 64 by 64 opening. The braces end the clip
            // before the townsman and his balloon are drawn, which lie outside it.
            const DrawingGuard clip = ClipTo(g, {86, 12, 64, 64});
            DrawObjectImage(g, shown, 100, 60, 50);
        }
        DrawCharacterSprite(g, 199, 117, Pose::Walk + FacingLeft, GetFrames(), CharacterId::Townsman);
        DrawTitledFrame(g, Call, SpeechInk, {171, 71, 50, 20}, {20});
    }
    void DrawText(Graphics2D& g) const override {
        constexpr Text PriceLine = u"One try: {0}", Question = u"Try your luck?", Pay = u"Pay";
        {
            // The clip lets only a strip 17 high of the narrator show, as a small portrait beside
            // the price.
            const DrawingGuard face = ClipTo(g, {8, 132, 30, 17});
            DrawImageTile(g, 23, 159, StandRight, 0, Host::Narrator);
        }
        DrawTextColoured(
            g, FormatLocalized(PriceLine, FormatMoney(Price)), CentreX, 134, Anchor::HCenter, Palette::Ink);
        FillRectColor(g, {1, 151, 228, 57}, Palette::Linen);
        DrawTextColoured(g, Question, CentreX, 159, Anchor::HCenter, Palette::Ink);
        DrawHeader(g, Pay, 68, 180, ButtonWidth, Touch::Choice(0));
    }

    // Null until the first update.
    const ObjectDefinition* shown = nullptr;
};

/// In place of the text, what a type of object has gained with its level.
class ObjectLevelScene : public TemplateScene {
public:
    // The object is a member with an initializer, so it is already bound when this body reads it.
    explicit ObjectLevelScene(TemplateWindow& window) : TemplateScene(window) {
        for (const Rating rating : AllRatings) {
            // The price says something only about objects that earn money.
            if (rating == Rating::Price && object.incomeKind != IncomeKind::Money) continue;
            const int value = object.GetBaseRating(rating);
            // Compared with the level just below: a rating of 40 now and 36 before is a gain of 4.
            // Ratings that stayed equal or fell are left out.
            const int gain = value - object.GetBaseRatingAt(rating, object.level - 1);
            if (gain > 0) gains.push_back({rating, value, gain});
        }
    }

private:
    struct Gain {
        Rating rating;
        int value, amount;
    };

    void DrawPicture(Graphics2D& g) const override {
        constexpr Text Level = u"Level {0}", Praise = u"I love it!";
        DrawScenePicture(g, CentreX, NicheY, ScenePicture::Showcase);
        DrawObjectPictureWhole(g, {CentreX - 32, 24, 64, 52}, object);
        DrawPackEntryAnchored(g, CentreX, -2, Sheet::Panels, PanelPicture::LevelUpBanner, Anchor::HCenter);
        DrawFramedCentredText(g,
                              FormatLocalizedNumber(Level, object.level),
                              Palette::Ink,
                              {75, 83, 80, 20},
                              {Palette::Bottle, Palette::Sage, Palette::Sage});
        // A negative id means that nobody is linked to the level, and then the praise is left out
        // too.
        if (object.levelUseCharacter >= 0) {
            const int x = IsBaseLanguage() ? 27 : 36;
            DrawCharacterSprite(g, x, 126, Pose::Stand + FacingRight, GetFrames(), object.levelUseCharacter);
            DrawLabelText(g, Praise, 36, 100 + Bob(GetFrames()), Palette::Bottle);
        }
        DrawHost(g, 195, 126, Applaud, Host::Narrator);
    }
    void DrawText(Graphics2D& g) const override {
        constexpr Text Reached = u"{0} has reached level {1}!";
        const DrawingGuard font = g.PushFontSize(10);
        // The tab separates the two arguments: the name fills {0} and the level {1}. A tab within
        // the name would shift them.
        const Text heading = FormatLocalized(Reached, object.name + u"\t" + FormatNumber(object.level));
        DrawTextColoured(g, heading, CentreX, 140, Anchor::HCenter, Palette::Ink);
        for (int i = 0; i < std::ssize(gains); ++i)
            DrawGain(g, gains[i], 8 + 112 * (i % 2), 160 + 14 * (i / 2));
    }
    static void DrawGain(Graphics2D& g, const Gain& gain, int x, int y) {
        DrawTextColoured(g, GetRatingName(gain.rating), x, y, Anchor::LeftTop, Palette::Blue);
        // The value ends at x + 80 and the gain starts at x + 83, so both stay aligned whatever
        // their lengths.
        DrawTextColoured(g, FormatRating(gain.rating, gain.value), x + 80, y, Anchor::Right, Palette::Ink);
        DrawTextOutlined(g, u"+" + FormatGrouped(gain.amount), x + 83, y, Anchor::LeftTop, Palette::Yellow);
    }

    const ObjectDefinition& object = context.tables.objects[GetDatum(0)];
    std::vector<Gain> gains;
};

/// The goods rise, blink and burst. It fades to white, and closes by itself.
class GoodsRevealScene : public TemplateScene {
    using TemplateScene::TemplateScene;

    static constexpr int BlinkStep = 30, BurstStep = 45, LastStep = 75;

    void Step() override {
        // Input isn't read here, so the scene runs its full 75 steps.
        if (++step == LastStep) window.CloseWindow();
    }
    // Reports the full height from the start, so the paper doesn't unroll first.
    int GetUnrolledHeight() const override { return Paper.height; }
    bool TakesTaps() const override { return false; }

    void DrawPicture(Graphics2D& g) const override {
        DrawHost(g, 67, 112, StandRight, Host::Narrator);
        DrawHost(g, 85, 112, StandRight, Host::Porter);
        DrawHost(g, 144, 112, StandLeft, Host::Driver);
        DrawHost(g, 163, 112, StandLeft, Host::Engineer);

        // Rises from 63 to 39 between steps 15 and 35, so the blinking at step 30 begins during
        // the last part of the rise.
        const int y = 63 + Ease(0, -24, 20, step - 15, 100);
        if (step >= BurstStep) {
            const vorel::KeyframeSpriteAnimation& burst =
                GetPackEntry(Sheet::Interface, InterfacePicture::Unwrap);
            // Stops at the last moment of the animation instead of starting over: with a period of
            // 20, step 70 would show time 19 and not 25.
            burst.DrawAtTime(g, CentreX, y, std::min(step - BurstStep, burst.GetPeriod() - 1));
        } else if (step < BlinkStep || step % 2 == 0) {
            DrawGoodsIcon(g, goods, 101, y);
        }
        // Reaches full white at step 75, just as the window closes.
        FillRectAlpha(g, Palette::White, {0, 0, Picture.width, 131}, Ease(0, 255, 20, step - 55, 100));
    }

    // Taken from the second datum, unlike the character scenes, which use the first.
    GoodsDefinition& goods = context.tables.goods[GetDatum(1)];
};

// People

class GiftScene : public TemplateScene {
    using TemplateScene::TemplateScene;

    void DrawPicture(Graphics2D& g) const override {
        constexpr Text Words = u"For you!";
        DrawPackEntry(g, CentreX, 35, Sheet::Marks, Mark::FindBubble);
        DrawScenePicture(g, CentreX, 0, ScenePicture::Bunting);
        DrawHost(g, 45, 116, CheerRight, Host::Narrator);
        DrawHost(g, 90, 116, StandRight, Host::Driver);
        DrawCompositeSpriteOf(g, 133, 116, Pose::Stand + FacingLeft, GetFrames(), character);
        DrawTitledFrame(g, Words, SpeechInk, {77, 63, 66, 20}, {49});
    }

    const CharacterDefinition& character = context.tables.characters[GetDatum(0)];
};

class StaffPortraitScene : public TemplateScene {
    using TemplateScene::TemplateScene;

    void DrawPicture(Graphics2D& g) const override {
        constexpr Text Words = u"At your service";
        DrawScenePicture(g, CentreX, NicheY, ScenePicture::Showcase);
        DrawCompositeSpriteOf(g, CentreX, 71, Pose::Stand + FacingLeft, GetFrames(), character, 165);
        DrawTitledFrame(g, Words, Palette::Ink, {73, Bob(GetFrames()) - 1, 88, 20}, {47});
        DrawHost(g, 45, 112, CheerRight, Host::Narrator);
        DrawHost(g, 185, 112, CheerLeft, Host::Porter);
    }

    const CharacterDefinition& character = context.tables.characters[GetDatum(0)];
};

/// Somebody walks into the office and says two things. Confirm ends it at any time.
class WalkOnScene : public TemplateScene {
    using TemplateScene::TemplateScene;

    // The step at which each thing happens
    static constexpr int Arrives = 20, Greets = 30, HostsFreeze = 35, HostsMoveAgain = 40, HostsStart = 45,
                         HostsListen = 50, Tells = 60, HostsCheer = 80;

    void Step() override {
        // The step is counted before the input is read, and goes on whether or not the visitor has
        // finished speaking.
        step = NextCount(step);
        if (ConfirmPressed()) window.CloseWindow();
    }
    // Taps count from step 80, which is 20 steps after the second line appears.
    bool TakesTaps() const override { return step >= HostsCheer; }

    // The hosts wait until step 45, are startled until 50, listen until 80 and then cheer. The
    // tests run in rising order, so each needs only its upper limit.
    int32_t GetHostPose() const {
        if (step < HostsStart) return PanelPicture::Waiting;
        if (step < HostsListen) return PanelPicture::Startled;
        return step < HostsCheer ? StandRight : CheerRight;
    }
    void DrawPicture(Graphics2D& g) const override {
        constexpr Text Greeting = u"Hello!", News = u"I live here now!";
        // The hosts' animation runs up to step 34, stays at 0 from 35 to 40 and then counts up
        // again: step 50 gives 10. The maximum keeps the time from going negative during the
        // pause.
        const int time = step < HostsFreeze ? step : std::max(step - HostsMoveAgain, 0);
        DrawImageTile(g, 52, 88, GetHostPose(), time, Host::Narrator);
        DrawImageTile(g, 72, 88, GetHostPose(), time, Host::Engineer);
        DrawImageTile(g, 93, 88, GetHostPose(), time, Host::Driver);

        const int x = Ease(220, 147, Arrives, step, 80);
        // Changes from walking to standing at the very step where the movement ends, so the
        // visitor neither slides nor walks on the spot.
        const int32_t pose = step < Arrives ? Pose::Walk : Pose::Stand;
        DrawCompositeSpriteOf(g, x, 88, pose + FacingLeft, GetFrames(), character);
        // Silent until step 30; the second line replaces the first at step 60.
        if (step >= Greets)
            DrawLabelText(g, step < Tells ? Greeting : News, x, 61 + Bob(GetFrames()), Palette::Blue);
    }

    const CharacterDefinition& character = context.tables.characters[GetDatum(0)];
};

// The address of a constructor can't be taken, so this wraps each one in a function with the
// signature that the table stores.
template <typename Scene>
std::unique_ptr<TemplateScene> Create(TemplateWindow& window) {
    return std::make_unique<Scene>(window);
}

// The rows are matched to TemplateLayout by position alone. A new layout needs its row at the same
// place as its enumerator, or every layout behind it would get the wrong scene, backdrop and
// sound.
constexpr EnumArray<TemplateLayout, LayoutTraits, TemplateLayoutCount> Layouts = {
    {Create<CheerScene>, ScenePicture::Forecourt, Sound::GoodNews},
    {Create<GloomScene>, ScenePicture::Office, Sound::Setback},
    {Create<PortraitScene>, ScenePicture::Curtain, Sound::TrainArriving},
    {Create<GiftScene>, ScenePicture::Office, Sound::Bell},
    {Create<ObjectOfferScene>, ScenePicture::Curtain, Sound::Announcement},
    {Create<IntroductionScene>, ScenePicture::Curtain, Sound::Announcement},
    {CreateCelebration, ScenePicture::Curtain, Sound::Fanfare},
    {Create<ObjectLevelScene>, ScenePicture::Curtain, Sound::Build},
    {Create<StageScene>, ScenePicture::Forecourt, Sound::TrainLeaving},
    {Create<ObjectScene>, ScenePicture::Curtain, Sound::Build},
    {Create<CarScene>, ScenePicture::Curtain, Sound::TrainArriving},
    {Create<CarBackdropScene>, ScenePicture::Curtain, Sound::TrainArriving},
    {Create<RewardScene>, ScenePicture::Curtain, Sound::Coin},
    {Create<StaffPortraitScene>, ScenePicture::Curtain, Sound::Announcement},
    {Create<GoodsRevealScene>, ScenePicture::Office, Sound::Unwrap},
    {Create<WalkOnScene>, ScenePicture::Office, Sound::Bell},
};

}  // namespace

const LayoutTraits& GetLayoutTraits(TemplateLayout layout) {
    // The table is constant and lives as long as the program, so callers may keep the reference.
    // The layout must be a real one and not the count.
    return Layouts[layout];
}

}  // namespace game
