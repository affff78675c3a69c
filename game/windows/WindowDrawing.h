#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "game/context/accounts/Currency.h"
#include "game/data/tables/Vocabulary.h"
#include "game/drawing/TextDrawing.h"
#include "game/screens/views/RegionType.h"
#include "library/foundation/maths/Anchor.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class Graphics2D;
struct LayoutOptions;
}  // namespace vorel

namespace game {

struct CharacterDefinition;
struct GoodsDefinition;
struct ObjectDefinition;
class RatedMapObject;
struct Reward;

// What several kinds of windows draw. `frames` is the window's `frameCount`.

/// What touching a button does.
struct Touch {
    /// A click presses the key; it counts up to `margin` beyond the button.
    static Touch Key(uint32_t key, int margin = 0);
    /// Moves the window's cursor there, and confirms.
    static Touch Choice(int index);

    void AddTo(vorel::Graphics2D& g, const vorel::IntRect& area) const;

    RegionType::Id type;
    int32_t value = 0;
    vorel::Ref<vorel::LayoutOptions> options = nullptr;
};

// Buttons. Without a touch they are only drawn.

constexpr int ButtonWidth = 94, ButtonHeight = 24;

void DrawHeaderBar(vorel::Graphics2D& g, int x, int y, int width);
/// The usual button: that bar with a title.
void DrawHeader(vorel::Graphics2D& g, const vorel::Text& title, int x, int y, int width = ButtonWidth,
                const std::optional<Touch>& touch = {});
void DrawHeaderWithPortrait(vorel::Graphics2D& g, const vorel::Text& title, int x, int y, int width,
                            const CharacterDefinition& character, const std::optional<Touch>& touch = {});
/// One that costs tokens.
void DrawValueBar(vorel::Graphics2D& g, const vorel::Text& text, int32_t tokens, int x, int y,
                  const std::optional<Touch>& touch = {}, int width = ButtonWidth);
/// One whose picture flies off when it presses its key.
void DrawValueHeader(vorel::Graphics2D& g, const vorel::Text& text, int x, int y, uint32_t key);
/// An `InterfacePicture` with a text that is made to fit.
void DrawTextPanel(vorel::Graphics2D& g, const vorel::Text& text, int x, int y, int32_t entry,
                   vorel::ColorArgb color, const std::optional<Touch>& touch = {});
enum class Chosen { No, Yes };
/// A tab of 96 x 30.
void DrawLabelButton(vorel::Graphics2D& g, const vorel::Text& text, int x, int y, Chosen chosen,
                     std::optional<Touch> touch = {});
void DrawCloseButton(vorel::Graphics2D& g, int x, int y, uint32_t key);
/// A tap anywhere confirms.
void ConfirmByAnyTap();
/// One that meets no other widget does.
void ConfirmByFreeTap();
/// At the end of a text that unrolls: until it is whole a touch hurries; then an arrow shows, and a tap goes
/// on.
void DrawGoOnArrow(vorel::Graphics2D& g, int x, int y, bool isWhole);

// Panels and frames

/// A bobbing balloon, and beneath its tail the narrator.
void DrawTitledPanel(vorel::Graphics2D& g, const vorel::Text& text, const vorel::IntRect& box, int frames,
                     int32_t anchor = vorel::Anchor::Center, int narratorDy = 0);
/// A bobbing balloon with the narrator, saying that a list is empty.
void DrawNoticePanel(vorel::Graphics2D& g, int x, int y, int frames);
/// Orange, with the picture of the season.
void DrawBanner(vorel::Graphics2D& g, const vorel::Text& text, int x, int y);
void DrawSeasonBanner(vorel::Graphics2D& g, int x, int y);
/// What a window tells beneath its body, on paper: green or brass would look like a button.
void DrawFootnote(vorel::Graphics2D& g, const vorel::Text& text);
void DrawBlinkFrame(vorel::Graphics2D& g, const vorel::IntRect& box, int frames);
/// The tip of its tail at (x, y).
void DrawBubbleText(vorel::Graphics2D& g, const vorel::Text& text, int x, int y, vorel::ColorArgb color);
/// Builders in the middle of the view, with up to two lines beneath. Moves the origin.
void DrawWorksScene(vorel::Graphics2D& g, const vorel::Text& firstLine,
                    const vorel::Text& secondLine = nullptr);

// Figures and marks

void DrawCurrencyIcon(vorel::Graphics2D& g, Currency currency, int x, int y, int32_t anchor);
/// The icon stands left of it, if x is its right end. Answers the width of the digits.
int DrawAmountWithIcon(vorel::Graphics2D& g, Currency currency, int32_t amount, int32_t font, int x, int y,
                       int32_t anchor = vorel::Anchor::Right);
/// The sign of an `Interest`; of none, nothing.
void DrawIndexedMark(vorel::Graphics2D& g, Interest interest, int x, int y);
/// "+n" over the face of that group and gender.
void DrawNumberTag(vorel::Graphics2D& g, int x, int y, PassengerGroup group, Gender gender, int value);
/// The shelves of a facility, filled or not; without one, those that its type begins with.
void DrawRatingPips(vorel::Graphics2D& g, const RatedMapObject* facility, const ObjectDefinition& definition,
                    int x, int y);
/// Each value behind its label.
void DrawLabelledNumberColumn(vorel::Graphics2D& g, std::span<const int32_t> values,
                              std::span<const vorel::Text> labels, const Column& column,
                              vorel::ColorArgb color);

/// "Letters 3", in plain words: a box or a badge would look like a tab.
void DrawCount(vorel::Graphics2D& g, const vorel::Text& label, int count, const vorel::IntRect& box);

// Pictures of records

/// Null: nothing.
void DrawObjectImage(vorel::Graphics2D& g, const ObjectDefinition* definition, int x, int y, int percent);
/// Standing in a niche whose top is at (x, y), as far as it lies within the clip, which is centred on x.
void DrawObjectPictureClipped(vorel::Graphics2D& g, int x, int y, vorel::IntPair clipSize, int clipTop,
                              const ObjectDefinition& definition);
/// On the lower edge of the box, and so small that all of it is seen.
void DrawObjectPictureWhole(vorel::Graphics2D& g, const vorel::IntRect& box,
                            const ObjectDefinition& definition);
void DrawObjectPicture64(vorel::Graphics2D& g, int x, int y, const ObjectDefinition& definition);
/// In the same niche.
void DrawRewardPicture(vorel::Graphics2D& g, const Reward& reward, int x, int y);

struct GoodsMarks {
    bool count = false;
    bool shadeWhenNone = false;
    bool shadeWhenTooDear = false;
    bool newMark = false;
};
/// 32 x 32. The goods count as seen from then on.
void DrawGoodsIcon(vorel::Graphics2D& g, GoodsDefinition& goods, int x, int y, const GoodsMarks& marks = {});
/// Icon, name and description; the further texts stand behind the name.
void DrawGoodsHeader(vorel::Graphics2D& g, int x, int y, GoodsDefinition& goods,
                     std::span<const vorel::Text> extraTexts = {});
void DrawCarTypeIcon(vorel::Graphics2D& g, int x, int y, int carType);

enum class PairPose { Standing, Cheering };
/// The same host twice, facing each other across x.
void DrawTilePair(vorel::Graphics2D& g, int x, int y, int spacing, PairPose pose, int time, int32_t host);

/// A floor of the running station in words: "Floor 2".
vorel::Text FloorCaption(int floor);

}  // namespace game
