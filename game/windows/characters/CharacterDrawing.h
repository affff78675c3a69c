#pragma once

#include "game/data/tables/Vocabulary.h"

namespace vorel {
class Graphics2D;
}

namespace game {

struct CharacterDefinition;

// What the windows show of passengers. `frames` is the window's `frameCount`.

constexpr int CharacterCellWidth = 109, CharacterCellHeight = 56;

enum class GenderShown { No, Yes };
/// A card of 40 x 54.
void DrawCharacterPortrait(vorel::Graphics2D& g, int x, int y, const CharacterDefinition& character,
                           GenderShown gender, int frames);

/// The list in which a row stands.
enum class RowOf {
    Roster,
    CrewChoice,  // those of the crew are shaded
    Crew,        // its figures take turns with those of the member's service
};
/// The card with figures beside it. Touching the card of one at a level gate presses `ButtonKey::Primary`
/// on that index. The character, who may be null, counts as seen from then on.
void DrawCharacterRow(vorel::Graphics2D& g, int index, int x, int y, CharacterDefinition* character,
                      RowOf owner, int frames);

/// A padlock with an arrow that bobs.
void DrawLevelGateMark(vorel::Graphics2D& g, int x, int y, int frames);
/// The group's sign and its name, together centred on x; y is their middle.
void DrawGroupName(vorel::Graphics2D& g, PassengerGroup group, int x, int y);
/// "3/12", towards the next level.
vorel::Text FormatExperience(const CharacterDefinition& character);

}  // namespace game
