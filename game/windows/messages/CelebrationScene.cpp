/*
 * Draws a festive scene in layers: the place, a cheering crowd, a foreground, falling confetti
 * and, on top, the words. The base class fixes that order in Draw and moves the confetti in
 * Update, while the story's end overrides the place, the foreground, the words and what Confirm
 * does. There, the dialogs are first turned into a list of lines and a list of speakers. Each
 * Confirm then moves on by one line, which decides who has stepped forward and what the balloon
 * shows, until the window closes after the last.
 */
#include "game/windows/messages/CelebrationScene.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <functional>
#include <utility>
#include <vector>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/context/values/Random.h"
#include "game/data/ids/Achievement.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/ScenePicture.h"
#include "game/data/ids/TemplateId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/screens/views/MainView.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/TemplateScene.h"
#include "game/windows/reports/Theatre.h"
#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/services/notices/AchievementManager.h"
#include "library/storage/files/TextTools.h"

namespace game {

namespace {

namespace Anchor = vorel::Anchor;
using vorel::ColorArgb;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntCurveMath;
using vorel::IntPair;
using vorel::IntRect;
using vorel::Text;

// The stage in the middle of the view, from whose lower edge heights are counted
constexpr int StageWidth = 240, StageCentre = StageWidth / 2;
// Its corner places the picture, and the whole rectangle is the box in which the text is centred,
// so the two move together.
constexpr IntRect Sign = {24, 19, 194, 42};

class CelebrationScene : public TemplateScene {
public:
    // The height says how far above the lower edge the crowd stands. Confetti has no initial
    // values of its own, so every piece must be filled in here before the first Update or Draw.
    explicit CelebrationScene(TemplateWindow& window, int crowdHeight = OnTheBoards)
        : TemplateScene(window), crowdHeight(crowdHeight), crowd(ListCheering(context, 2 * CrowdOnASide)) {
        Random& random = context.random;
        for (Confetti& piece : confetti) {
            // From -10 to just under 250 units, so the pieces also cover a margin of 10 on both
            // sides of the stage.
            piece.x = random.RandomBelow(260 * One) - 10 * One;
            piece.y = random.RandomBelow(30) - 40 * One;
            // From 1 to just under 7 units, which bounds the turning in Fall and the swing in
            // DrawConfetti.
            piece.speed = random.RandomBelow(6 * One) + One;
            piece.colour = random.RandomBelow(Colours);
            piece.frame = random.RandomBelow(turnFrames);
        }
        if (GetAnnouncement().entry == TemplateId::FirstPlace)
            vorel::AchievementManager::SetAchievement(Achievement::FirstPlace);
    }

protected:
    static constexpr int OnTheBoards = 16, OnTheSquare = 56;

    /// What lies behind the crowd, in the whole view.
    virtual void DrawPlace(Graphics2D& g) const { DrawTheatre(g, GetPictures()); }
    virtual void DrawForeground(Graphics2D& /*g*/, int /*bottom*/) const {}
    virtual void DrawWords(Graphics2D& g) const {
        DrawScenePicture(g, Sign.x, Sign.y, ScenePicture::FestivalSign);
        DrawTextInBoxColoured(g, body, Sign, Anchor::Center, {117, 82, 115}, 2);
    }

private:
    static constexpr int One = 4096, Colours = 5;
    static constexpr size_t CrowdOnASide = 4;

    /// Place and speed count 4096ths of a unit.
    struct Confetti {
        float GetAngle() const { return static_cast<float>(frame * 16); }

        int x, y, speed;
        int colour, frame;
    };

    /// Who works here, then the passengers who know the station best.
    static std::vector<const CharacterDefinition*> ListCheering(GameContext& context, size_t most) {
        std::vector<const CharacterDefinition*> people;
        for (const CharacterDefinition& character : context.tables.characters)
            if (character.state == CharacterState::Working || character.IsKnownPassenger())
                people.push_back(&character);
        // Greater on the pair puts staff first and higher levels first within each group: staff of
        // level 2 come before a passenger of level 9. Being stable, the sort leaves equals in the
        // order of the table.
        std::ranges::stable_sort(people, std::greater(), [](const CharacterDefinition* person) {
            return std::pair(person->role == Role::Staff, person->level);
        });
        // The smaller of the two counts, because a plain resize to 8 would pad a short list with
        // null pointers, which DrawCrowd dereferences.
        people.resize(std::min(people.size(), most));
        return people;
    }

    void Update() override {
        const int bottom = GetViewSize().y;
        // A piece that has passed the lower edge is left where it is, and Draw skips it by the
        // same test.
        for (Confetti& piece : confetti)
            if (piece.y / One <= bottom) Fall(piece);
        if (ConfirmPressed()) OnConfirmed();
    }

    void Fall(Confetti& piece) const {
        // The squared sine lets a piece sink in beats: at 0 degrees it hangs still, at 90 it falls
        // at full speed, and it never rises.
        const float sine = vorel::DegreeMath::Sin(piece.GetAngle());
        piece.y += static_cast<int>(piece.speed * sine * sine);
        // Faster pieces also turn faster: a speed of 4 units adds 3 frames, and the slowest add 1,
        // so none stops turning and hangs for good.
        piece.frame += piece.speed / (2 * One) + 1;
        if (piece.frame >= turnFrames) piece.frame -= turnFrames - 1;
    }

    void Draw(Graphics2D& g) const override {
        // The place comes before the guard and the shift below, since StoryEndScene sets up both
        // for itself.
        DrawPlace(g);
        const vorel::UnfittedGuard wholeView(MainView::GetInstance(), g);
        const IntPair view = GetViewSize();
        // From here on, x counts from the left edge of the centred stage. In a view 320 wide the
        // shift is 40, and x from -40 to 280 is visible.
        const DrawingGuard origin = g.PushOrigin((view.x - StageWidth) / 2, 0);
        DrawCrowd(g, view.y - crowdHeight);
        DrawForeground(g, view.y);
        for (const Confetti& piece : confetti)
            if (piece.y / One <= view.y) DrawConfetti(g, piece);
        DrawWords(g);
        ConfirmByAnyTap();
    }

    // The three hosts are drawn first and the rostrum last, so that it covers their lower parts.
    void DrawCrowd(Graphics2D& g, int ground) const {
        DrawHost(g, 100, ground - 11, PanelPicture::CheerRight, PanelImage::Narrator);
        DrawHost(g, 123, ground - 11, PanelPicture::CheerRight, PanelImage::Driver);
        DrawHost(g, 146, ground - 11, PanelPicture::CheerLeft, PanelImage::Engineer);
        for (int i = 0; i < std::ssize(crowd); ++i) {
            // Even indices go to the left and odd ones to the right, from the middle outwards: the
            // first four stand at 62, 178, 45 and 195. The best of the sorted list are thus
            // nearest the rostrum. Every other place runs 10 frames ahead, so that neighbours
            // don't cheer in step.
            const int place = i / 2, time = GetFrames() + 10 * (place % 2);
            const bool isLeft = i % 2 == 0;
            DrawCompositeSpriteOf(g,
                                  isLeft ? 62 - 17 * place : 178 + 17 * place,
                                  ground,
                                  Pose::Cheer + (isLeft ? FacingRight : FacingLeft),
                                  time,
                                  *crowd[i]);
        }
        GetPictures().DrawAnimationAnchored(
            g, StageCentre, ground - 9, ScenePicture::Rostrum, Anchor::HCenter | Anchor::Bottom);
    }

    void DrawConfetti(Graphics2D& g, const Confetti& piece) const {
        const float sine = vorel::DegreeMath::Sin(piece.GetAngle());
        // The whole speed runs from 1 to 6, so the factor runs from -4 to 1: a speed of 2 swings
        // 15 units to either side, and a speed of 5 falls straight. The swing is added for drawing
        // alone and never enters piece.x.
        const float swing = (piece.speed / One - 5) * 5 * vorel::DegreeMath::Cos(piece.GetAngle());
        const int x = piece.x / One + static_cast<int>(swing);
        const int y = piece.y / One + static_cast<int>(5 * sine * sine);
        // Each colour is a track of the same animation, so Colours must not exceed the tracks that
        // the picture has.
        GetPictures().DrawAnimationTrack(
            g, x, y, ScenePicture::Confetti, piece.frame, vorel::AnimationTrack(piece.colour));
    }

    const int crowdHeight;  // of its ground, above the view's lower edge
    const int turnFrames = GetEntry(GetPictures(), ScenePicture::Confetti).GetPeriod();
    const std::vector<const CharacterDefinition*> crowd;
    std::array<Confetti, 128> confetti;
};

class StoryEndScene : public CelebrationScene {
public:
    explicit StoryEndScene(TemplateWindow& window) : CelebrationScene(window, OnTheSquare) {
        for (const int32_t dialog : GetAnnouncement().data) AddLines(context.tables.dialogs[dialog]);
    }

private:
    struct Line {
        int speaker;
        Text text;
    };
    // One entry for each character, however many lines they have. Its index sets the place on the
    // carpet.
    struct Speaker {
        const CharacterDefinition* character;
        int sinceFrame = -1;  // that in which they stepped forward
    };
    struct Stance {
        int32_t pose;
        int height;  // of the feet, from the lower edge
        int percent;
    };
    static constexpr IntRect Balloon = {14, 20, 212, 54};
    static constexpr int TailHalfWidth = 6;

    // Adds one line for each page, and the speaker only if they are new: dialogs by A, B and A
    // give two speakers, and lines with the indices 0, 1 and 0.
    void AddLines(const DialogTextTemplate& dialog) {
        const CharacterDefinition& character = context.tables.characters[dialog.speaker];
        int speaker =
            FindIndex(speakers, [&](const Speaker& other) { return other.character == &character; });
        if (speaker < 0) {
            speaker = static_cast<int>(speakers.size());
            speakers.push_back({&character});
        }
        // Split before the caption is composed, so that a "|" in text filled in later cannot begin
        // a page.
        for (const Text& page : vorel::TextTools::SplitText(Localize(dialog.text), u"|"))
            lines.push_back({speaker, ComposeMapCaption(context, page)});
    }

    void OnConfirmed() override {
        if (++line == std::ssize(lines)) return window.CloseWindow();
        Speaker& speaker = speakers[lines[line].speaker];
        // Set once, so that someone who speaks again stays in front and doesn't walk down a second
        // time.
        if (speaker.sinceFrame < 0) speaker.sinceFrame = GetFrames();
    }

    void DrawPlace(Graphics2D& g) const override {
        constexpr int PullInFrames = 100, Stop = 300;
        const vorel::UnfittedGuard wholeView(MainView::GetInstance(), g);
        // Shifts nothing, but restores the origin at the end, which SetOrigin below would
        // otherwise leave moved for the caller.
        const DrawingGuard origin = g.PushOrigin(0, 0);
        const IntPair view = GetViewSize();
        FillView(g, {98, 178, 228});
        GetPictures().DrawAnimationAnchored(
            g, view.x / 2, view.y, ScenePicture::FestivalGround, Anchor::HCenter | Anchor::Bottom);

        g.SetOrigin((view.x - StageWidth) / 2, 0);
        // In the stage's coordinates: the nose comes from 200 units left of the stage and halts 60
        // beyond its right edge.
        const int nose = IntCurveMath::EaseValue(-200, Stop, PullInFrames, GetFrames(), 100);
        DrawScenePicture(g, StageCentre, view.y, ScenePicture::FestivalTrack);
        DrawScenePicture(g, nose, view.y, ScenePicture::FestivalTrain);
    }

    void DrawForeground(Graphics2D& g, int bottom) const override {
        // The guests lie behind the speakers and the flower beds in front of them. Those who
        // haven't spoken yet are left out, and GetStance relies on that, as it needs a frame to
        // count from.
        DrawScenePicture(g, StageCentre, bottom, ScenePicture::FestivalGuests, GetFrames());
        for (int i = 0; i < std::ssize(speakers); ++i)
            if (speakers[i].sinceFrame >= 0) DrawSpeaker(g, i, bottom);
        DrawScenePicture(g, StageCentre, bottom, ScenePicture::FestivalBeds);
    }

    // Centres the row on the stage: two speakers stand at 105 and 135, three at 90, 120 and 150.
    // All of them count, even those still to come, so nobody shifts when another steps forward.
    int GetSpeakerX(int speaker) const {
        constexpr int Pitch = 30;
        return StageCentre + Pitch * speaker - Pitch * (static_cast<int>(speakers.size()) - 1) / 2;
    }

    /// They come down the carpet.
    Stance GetStance(int speaker) const {
        // Within 45 frames the feet come down from 58 to 6 above the lower edge while the figure
        // grows from 100 to 150 percent, which makes it seem to come nearer.
        constexpr int WalkFrames = 45;
        const int frames = GetFrames() - speakers[speaker].sinceFrame;
        return {frames < WalkFrames ? Pose::Walk : Pose::Stand,
                IntCurveMath::EaseValue(58, 6, WalkFrames, frames, 0),
                IntCurveMath::EaseValue(100, 150, WalkFrames, frames, 0)};
    }

    /// The last one turns to the others.
    void DrawSpeaker(Graphics2D& g, int index, int bottom) const {
        const Stance stance = GetStance(index);
        const bool isLast = index + 1 == std::ssize(speakers);
        DrawCompositeSpriteOf(g,
                              GetSpeakerX(index),
                              bottom - stance.height,
                              stance.pose + (isLast ? FacingLeft : FacingRight),
                              GetFrames(),
                              *speakers[index].character,
                              stance.percent);
    }

    /// Where the balloon's tail begins, so that it comes down to the speaker past the faces on the rostrum.
    int GetTailX(int speaker) const {
        // The tail is to pass through the nearest gap a third of the way up from the speaker, so
        // its start lies three times as far off as the gap. For a speaker at 105 the nearest is
        // 111, and the tail begins at 105 + 3 * 6 = 123.
        constexpr int BetweenFaces[] = {88, 111, 135, 157}, Slant = 3;
        const int x = GetSpeakerX(speaker);
        return x + Slant * (*std::ranges::min_element(BetweenFaces, {}, [x](int gap) {
                       return std::abs(gap - x);
                   }) - x);
    }

    void DrawTail(Graphics2D& g, int speaker, int from) const {
        constexpr int HeadHeight = 28;
        const Stance stance = GetStance(speaker);
        const auto x = static_cast<float>(from), y = static_cast<float>(Balloon.Bottom() - 1);
        // The tip aims at the top of the head, which rises with the figure's scale: 28 units at
        // 100 percent, 42 at 150. It therefore follows the speaker as they walk.
        const vorel::FloatVector2 way = {
            static_cast<float>(GetSpeakerX(speaker)) - x,
            static_cast<float>(GetViewSize().y - stance.height - HeadHeight * stance.percent / 100) - y};
        const auto draw = [&](float halfWidth, ColorArgb color) {
            // The narrower triangle is also shorter, 5/6 of the way, so that the ink beneath it
            // remains as an outline along the sides and at the tip.
            const float length = halfWidth / TailHalfWidth;
            g.FillTriangleColored(
                x - halfWidth, y, x + halfWidth, y, x + way.x * length, y + way.y * length, color);
        };
        draw(TailHalfWidth, Palette::Ink);
        draw(TailHalfWidth - 1, Palette::Paper);
    }

    void DrawWords(Graphics2D& g) const override {
        // No line has been reached yet, and lines[-1] must not be read.
        if (line < 0) return CelebrationScene::DrawWords(g);
        const auto& [speaker, text] = lines[line];
        const int tail = GetTailX(speaker);
        // The tail goes beneath the frame, whose lower border then crosses it. The strip of paper
        // below removes that border for 10 units, just the width of the tail's inner triangle.
        DrawTail(g, speaker, tail);
        DrawLayeredFrame(g, Balloon, {Palette::Ink, Palette::Paper});
        FillRectColor(g,
                      {tail - TailHalfWidth + 1, Balloon.Bottom() - 1, 2 * TailHalfWidth - 2, 1},
                      Palette::Paper);  // it is open towards its tail
        DrawTextInBoxColoured(g, text, Inset(Balloon, 5), Anchor::Center, Palette::Ink, 4);
        DrawTextOutlined(g,
                         speakers[speaker].character->name,
                         Balloon.Center().x,
                         Balloon.y - 14,
                         Anchor::HCenter,
                         Palette::White,
                         Palette::Taupe);
    }

    std::vector<Line> lines;
    std::vector<Speaker> speakers;
    int line = -1;  // the sign comes first
};

}  // namespace

// Any entry but TrainIsIn gets the plain celebration.
std::unique_ptr<TemplateScene> CreateCelebration(TemplateWindow& window) {
    if (window.GetAnnouncement().entry == TemplateId::TrainIsIn)
        return std::make_unique<StoryEndScene>(window);
    return std::make_unique<CelebrationScene>(window);
}

}  // namespace game
