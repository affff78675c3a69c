/*
 * Draws passengers for the windows: a card alone, or a row made of that card with figures beside
 * it. The row first draws its frame, then one of two sets of figures, then the card, and last what
 * lies over them. The calendar and the crew are read from the shared game context, and the frame
 * count passed in drives the parts that move or take turns. Drawing a row also changes the
 * character, marking it as shown, so it isn't free of side effects.
 */
#include "game/windows/characters/CharacterDrawing.h"

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Crew.h"
#include "game/context/values/Formatting.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Pose.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/screens/views/Keys.h"
#include "game/windows/WindowDrawing.h"
#include "library/device/pointer/LayoutOptionPool.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text LevelWord = u"Lv", CharacterLevelText = u"Lv {0}";
constexpr Text CharacterLikesLabel = u"Likes", CharacterExperienceLabel = u"Pleased";
constexpr Text InterestFactor = u"x2";
constexpr Text ServiceText = u"Months: {0}", VisitsLabel = u"Visits";
constexpr Text VacantText = u"Vacant", InCrewText = u"A regular";

constexpr int CardWidth = 40, CardHeight = 54, RowWidth = 107;
constexpr int FeetAt = 41;  // below the level, above the season
constexpr int FramesPerTurn = 40;

/// What takes turns in one place shows its other side.
bool IsSecondTurn(int frames) {
    // Frames 0 to 39 are the first turn and 40 to 79 the second; at 80 it starts over. Places that
    // pass the same frame count change together.
    return frames / FramesPerTurn % 2 == 1;
}

// Below the last level the number is always shown. At the last level the number takes turns with
// the word and the top level picture.
void DrawLevel(Graphics2D& g, int x, int y, const CharacterDefinition& character, int frames) {
    if (!character.IsMaxLevel() || IsSecondTurn(frames)) {
        // Beside the gate's mark there is room for the number only
        if (character.IsLevelGateClosed())
            return DrawTextColoured(
                g, FormatNumber(character.level), x + 36, y + 1, Anchor::Right, Palette::Ink);
        return DrawTextColoured(g,
                                FormatLocalizedNumber(CharacterLevelText, character.level),
                                x + 20,
                                y + 1,
                                Anchor::HCenter,
                                Palette::Ink);
    }
    DrawTextColoured(g, LevelWord, x + 3, y + 1, Anchor::LeftTop, Palette::Ink);
    DrawInterfacePicture(g, x + 15, y + 1, InterfacePicture::TopLevel);
}

// In season the mark is shown, otherwise the season's name in small type. A new character out of
// season gets neither.
void DrawSeason(Graphics2D& g, int x, int y, const CharacterDefinition& character) {
    const Season season = character.season;
    if (GameContext::Instance().calendar.IsSeason(season))
        return DrawInterfacePicture(g, x + 25, y + 39, InterfacePicture::SeasonMark, ToIndex(season));
    if (character.isNew) return;  // its mark lies where the name would
    const DrawingGuard font = g.PushFontSize(8);
    DrawTextInBoxColoured(
        g, GetSeasonName(season), {x + 10, y + 43, 28, 10}, Anchor::Right | Anchor::VCenter, Palette::Ink);
}

/// As far as the list shows the card.
void AddLevelGateTouch(Graphics2D& g, int index, int x, int y) {
    // A row scrolled partly out of the list can be touched only on its visible part, and one
    // wholly outside adds no touch region.
    const std::optional<IntRect> seen = ClipToCurrent(g, {x, y, CardWidth, CardHeight});
    if (!seen) return;
    const auto options = vorel::LayoutOptionPool::GetOfKind(vorel::LayoutOptions::Topmost)
                             ->SetSingleValue(ButtonKey::Primary)
                             ->SetPadding(0, 0, 0, 0);
    // The group and the row's index are joined in one value, so the press also tells which row it
    // belongs to. The index must therefore be the one the list's cursor counts by.
    Touch{RegionType::GridCell, RegionGroup::Cursor | index, options}.AddTo(g, *seen);
}

void DrawProgress(Graphics2D& g, int x, int y, const CharacterDefinition& character) {
    DrawTextInBoxColoured(g, character.name, {x + 41, y + 3, 64, 12}, Anchor::Center, Palette::Ink);
    DrawTextColoured(g, CharacterLikesLabel, x + 42, y + 23, Anchor::LeftTop, Palette::Blue);
    DrawIndexedMark(g, character.interest, x + 71, y + 19);
    // The mark is drawn for any interest, but the factor is left out where there is no interest to
    // multiply.
    if (character.interest != Interest::None)
        DrawTextBoxDefaultFont(g, InterestFactor, DigitFont::Bonus, x + 89, y + 23);
    DrawTextColoured(g, CharacterExperienceLabel, x + 42, y + 39, Anchor::LeftTop, Palette::Blue);
    // The value's box takes what the label leaves and ends at x + 104 whatever the label's width.
    // A label 30 wide takes 33 with its gap, so the box starts at x + 75 and is 29 wide.
    const int labelWidth = TextWidth(g, CharacterExperienceLabel) + 3;
    DrawTextInBoxColoured(g,
                          FormatExperience(character),
                          {x + 42 + labelWidth, y + 38, 62 - labelWidth, 12},
                          Anchor::Right | Anchor::VCenter,
                          Palette::Ink);
}

void DrawService(Graphics2D& g, int x, int y, const CharacterDefinition& character) {
    // One is added so that the count starts at 1: a stored 0 reads as "Months: 1".
    const int month = GameContext::Instance().crew.SlotDaysOf(character.id) + 1;
    DrawTextColoured(
        g, FormatLocalizedNumber(ServiceText, month), x + 42, y + 4, Anchor::LeftTop, Palette::Ink);
    DrawTextColoured(g, VisitsLabel, x + 42, y + 23, Anchor::LeftTop, Palette::Blue);
    DrawTextColoured(
        g, FormatGrouped(character.arrivalsThisYear), x + 98, y + 23, Anchor::Right, Palette::Ink);
    DrawGroupName(g, character.passengerGroup, x + 73, y + 44);
}

// The picture stands where a passenger's feet would be on the card, so vacant and filled rows line
// up.
void DrawVacancy(Graphics2D& g, int x, int y) {
    DrawInterfacePicture(g, x + 20, y + FeetAt, InterfacePicture::EmptyStaff);
    DrawTextColoured(g, VacantText, x + 73, y + 27, Anchor::Center, Palette::Quiet);
}

}  // namespace

// The frame goes first and the figure next, so that the level and marks lie on top of both.
void DrawCharacterPortrait(Graphics2D& g, int x, int y, const CharacterDefinition& character,
                           GenderShown gender, int frames) {
    DrawLayeredFrame(g, {x, y, CardWidth, CardHeight}, {Palette::Mist, Palette::Haze});
    DrawCompositeSpriteOf(g, x + 20, y + FeetAt, Pose::Walk + FacingRight, frames, character);

    // The size is set here because a card may be drawn outside a row; the level is laid out for
    // it.
    const DrawingGuard font = g.PushFontSize(10);
    DrawLevel(g, x, y, character, frames);
    if (character.IsLevelGateClosed()) DrawLevelGateMark(g, x + 1, y + 1, frames);
    if (character.isResident) DrawInterfacePicture(g, x + 1, y + 31, InterfacePicture::Resident);
    if (character.HasRecommended()) DrawInterfacePicture(g, x + 1, y + 20, InterfacePicture::Recommended);
    if (gender == GenderShown::Yes)
        DrawInterfacePicture(g, x + 2, y + 43, InterfacePicture::GenderMark, ToIndex(character.gender));
    DrawSeason(g, x, y, character);
    // This comes after the gender mark, which stands at almost the same spot, so the new mark lies
    // over it.
    if (character.isNew) DrawInterfacePicture(g, x + 1, y + 43, InterfacePicture::NewMark);
}

void DrawCharacterRow(Graphics2D& g, int index, int x, int y, CharacterDefinition* character, RowOf owner,
                      int frames) {
    const DrawingGuard font = g.PushFontSize(10);
    DrawLayeredFrame(
        g, {x, y, RowWidth, CardHeight}, {Palette::Sand, character ? Palette::Linen : Palette::Parchment});
    // A vacant place has no character to read, so it leaves before the portrait, the touch region
    // and the flag below.
    if (!character) return DrawVacancy(g, x, y);

    const bool isOfCrew = owner == RowOf::Crew;
    // Only rows of the crew alternate; in the other lists the progress stays in view.
    if (isOfCrew && IsSecondTurn(frames))
        DrawService(g, x, y, *character);
    else
        DrawProgress(g, x, y, *character);
    DrawCharacterPortrait(g, x, y, *character, isOfCrew ? GenderShown::No : GenderShown::Yes, frames);
    if (character->IsLevelGateClosed()) AddLevelGateTouch(g, index, x, y);
    // The shade comes after the card and figures so that it covers the whole row, with the notice
    // on top of it.
    if (owner == RowOf::CrewChoice && GameContext::Instance().crew.SlotsContain(character->id)) {
        PaleRect(g, {x, y, RowWidth, CardHeight});
        DrawFramedCentredText(
            g, InCrewText, Palette::White, {x + 12, y + 18, RowWidth - 24, 18}, {Palette::Bottle});
    }
    // Set only by drawing, so a character whose row the list never draws stays unmarked.
    character->wasShown = true;
}

void DrawLevelGateMark(Graphics2D& g, int x, int y, int frames) {
    DrawInterfacePicture(g, x, y, InterfacePicture::Lock);
    // The padlock stays still; only the arrow's height follows the frame count.
    DrawInterfacePicture(g, x + 10, y + 2 + Bob(frames), InterfacePicture::LevelUpArrow);
}

void DrawGroupName(Graphics2D& g, PassengerGroup group, int x, int y) {
    const Text name = GetGroupName(group);
    const int signWidth = group == PassengerGroup::Celebrities ? 0 : 22;  // they have none
    // The sign and name are centred as one. With a name 50 wide the pair takes 72, so the sign
    // starts at x - 36 and the name at x - 14, ending at x + 36. Without a sign the same name
    // starts at x - 25.
    const int left = x - (signWidth + TextWidth(g, name)) / 2;
    DrawInterfacePicture(g, left, y - 7, InterfacePicture::GroupMark, ToIndex(group));
    DrawTextColoured(g, name, left + signWidth, y, Anchor::VCenter, Palette::Ink);
}

Text FormatExperience(const CharacterDefinition& character) {
    return FormatNumber(character.experience) + u"/" + FormatNumber(character.GetExperienceForNextLevel());
}

}  // namespace game
