/*
 * Draws entries of image packs, whole or with their parts resized, cut or given another image.
 * Many functions sample an animation track by track through SamplePicture and hand each part to
 * DrawPart; others leave the drawing to the pack itself. Gauges, bars and portraits change their
 * own copy of a sampled part, so the shared entry stays as it was. Whether a time is wrapped into
 * the entry's period differs from function to function. The tiling functions work on a bare image
 * and repeat it by its display size.
 */
#include "game/drawing/Sprites.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/trains/CarTypeDefinition.h"
#include "game/drawing/Shapes.h"
#include "game/screens/Device.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/ScreenBase.h"
#include "game/screens/views/Keys.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/pad/PadInput.h"
#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/values/ScopedValue.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/ImageTexture.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::AnimationPart;
using vorel::AnimationTrack;
using vorel::Graphics2D;
using vorel::ImagePack;
using vorel::IntPair;
using vorel::IntRect;
using Animation = vorel::KeyframeSpriteAnimation;
using Image = vorel::Ref<vorel::ImageTexture>;

namespace {

constexpr AnimationTrack FirstTrack{0};
constexpr AnimationTrack TroughTrack{0}, FillTrack{1}, UnderFillTrack{2};

/// Nothing: the track shows no picture then.
std::optional<AnimationPart> SamplePicture(const Animation& entry, int time, AnimationTrack track) {
    // Tracks past the entry's count are no error, so a gauge without a third track simply draws
    // none.
    if (track.index >= entry.GetTrackCount()) return std::nullopt;
    const auto part = entry.SampleTrack(time, track);
    // DrawPart divides by width and height, and the kind picks an image of the pack, so parts
    // failing these tests must not get further.
    return part && part->kind >= 0 && part->width > 0 && part->height > 0 ? part : std::nullopt;
}

// Goes from the lowest track up, so later tracks cover earlier ones. A visitor that takes the part
// by value may change it freely.
template <typename Visit>
void ForEachPicture(const Animation& entry, int time, AnimationTrack only, const Visit& visit) {
    for (AnimationTrack track = FirstTrack; track.index < entry.GetTrackCount(); track = track + 1) {
        if (only != AnimationTrack::All && only != track) continue;
        if (const auto part = SamplePicture(entry, time, track)) visit(*part);
    }
}

/// Unlike `WrapTime`, it takes no great time for a mirrored one: a window may stay open for long.
int InCycle(const Animation& entry, int time) {
    // The floor of 1 avoids dividing by a period of zero. With a period of 24 the time 50 becomes
    // 2; a negative time doesn't become positive.
    return time % std::max(entry.GetPeriod(), 1);
}

IntPair ScaledSize(const AnimationPart& part, int percent) {
    return {part.width * percent / 100, part.height * percent / 100};
}

/// The part's offset grows by the whole percentage that its size has grown.
void DrawPart(Graphics2D& g, const Image& image, int x, int y, const AnimationPart& part, IntPair size) {
    // A part without a flip keeps the mirroring already set on the graphics. A flip sets 1
    // whatever was there, so it doesn't cancel an outer mirror.
    const vorel::ScopedValue mirror(g.imageTransform, part.flipX ? 1 : g.imageTransform);
    // Dividing before multiplying by the offset gives the whole percentage: a part 7 wide drawn 10
    // wide has grown to 142 percent, and an offset of -5 becomes -7. Callers that shorten a part
    // must leave its width and height above 0.
    const IntRect target = {x + size.x * 100 / part.width * part.x / 100,
                            y + size.y * 100 / part.height * part.y / 100,
                            size.x,
                            size.y};
    g.DrawRegionScaled(image, target.ToFloatRect(), part.GetSource());
}

void DrawPart(Graphics2D& g, const Image& image, int x, int y, const AnimationPart& part) {
    DrawPart(g, image, x, y, part, {part.width, part.height});
}

void DrawTrack(Graphics2D& g, const Animation& entry, int x, int y, int time, AnimationTrack track) {
    if (const auto part = SamplePicture(entry, time, track))
        DrawPart(g, entry.GetPackImage(part->kind), x, y, *part);
}

/// The entry's first track with another image of its sheet.
void DrawTile(Graphics2D& g, int x, int y, Sheet sheet, int32_t entry, int time, int32_t image, int percent) {
    const Animation& animation = GetPackEntry(sheet, entry);
    // The part's source rectangle is applied to the other image, so both images need the same
    // layout.
    if (const auto part = SamplePicture(animation, InCycle(animation, time), FirstTrack))
        DrawPart(g, GetPack(sheet).GetImage(image), x, y, *part, ScaledSize(*part, percent));
}

}  // namespace

ImagePack& GetPack(Sheet sheet) {
    return GameContext::Instance().sheets.Get(sheet);
}

Animation& GetPackEntry(Sheet sheet, int32_t entry) {
    return GameContext::Instance().sheets.GetAnimation(sheet, entry);
}

const Animation& GetEntry(const ImagePack& pack, int32_t entry) {
    const auto& animation = pack.GetAnimation(entry);
    if (!animation) throw vorel::NullError("image pack: no animation " + std::to_string(entry));
    return *animation;
}

IntPair GetEntrySize(Sheet sheet, int32_t entry) {
    // Looks at the first track at time 0 alone; other tracks or times may reach further.
    // GetFrameRect takes the bounds of a frame instead.
    const IntRect box = GetPackEntry(sheet, entry).GetPartBox(0, FirstTrack);
    return {box.width, box.height};
}

IntRect GetFrameRect(const Animation& entry, int x, int y, int time) {
    const IntRect box = entry.GetFrameBounds(time);
    return {x + box.x, y + box.y, box.width, box.height};
}

void DrawPackEntry(Graphics2D& g, int x, int y, Sheet sheet, int32_t entry) {
    GetPack(sheet).DrawAnimation(g, x, y, entry);
}

void DrawPackEntryAtTime(Graphics2D& g, int x, int y, Sheet sheet, int32_t entry, int time,
                         AnimationTrack track) {
    GetPack(sheet).DrawAnimationTrack(g, x, y, entry, InCycle(GetPackEntry(sheet, entry), time), track);
}

void DrawPackEntryAnchored(Graphics2D& g, int x, int y, Sheet sheet, int32_t entry, int32_t anchor) {
    GetPack(sheet).DrawAnimationAnchored(g, x, y, entry, anchor);
}

void DrawPackEntryAtTimeAnchored(Graphics2D& g, int x, int y, Sheet sheet, int32_t entry, int time,
                                 int32_t anchor) {
    GetPack(sheet).DrawAnimationAtTimeAnchored(
        g, x, y, entry, InCycle(GetPackEntry(sheet, entry), time), anchor);
}

void DrawInterfacePicture(Graphics2D& g, int x, int y, int32_t entry) {
    DrawPackEntry(g, x, y, Sheet::Interface, entry);
}

void DrawInterfacePicture(Graphics2D& g, int x, int y, int32_t entry, int time) {
    DrawPackEntryAtTime(g, x, y, Sheet::Interface, entry, time);
}

void DrawPanelPicture(Graphics2D& g, int x, int y, int32_t entry, int time) {
    DrawPackEntryAtTime(g, x, y, Sheet::Panels, entry, time);
}

void DrawPadPrompt(Graphics2D& g, int x, int y, int32_t button) {
    const vorel::DrawingGuard quarter = g.PushTransform(vorel::Matrix3x3::ScalingAbout(0.25f, 0.25f));
    const bool isKey = (button == PadButton::X || button == PadButton::Y) &&
                       GameScreenManager::GetInstance().IsCurrentScreenId(ScreenId::Window) &&
                       !GetDevice().mouse.GetHoverPoint();
    vorel::AnchoredImageDrawing::DrawIconForced(g, x, y, button, 0, true, isKey);
}

void DrawSecondPrompt(Graphics2D& g, int x, int y) {
    DrawPadPrompt(g, x, y, vorel::PadInput::IsControllerConnected() ? PadButton::B : PadButton::Y);
}

void DrawImagePartsSized(Graphics2D& g, int x, int y, const Animation& entry, int time, AnimationTrack track,
                         int width, int height) {
    // The size is for each part and not for the entry as a whole, so several tracks are all
    // stretched to it. Each axis can keep the part's own size by itself.
    ForEachPicture(entry, time, track, [&](const AnimationPart& part) {
        const IntPair size = {width == OwnSize ? part.width : width,
                              height == OwnSize ? part.height : height};
        DrawPart(g, entry.GetPackImage(part.kind), x, y, part, size);
    });
}

void DrawImageParts(Graphics2D& g, int x, int y, const Animation& entry, int time, int width, int height) {
    DrawImagePartsSized(g, x, y, entry, time, AnimationTrack::All, width, height);
}

void DrawImagePartsScaled(Graphics2D& g, int x, int y, const Animation& entry, int time, AnimationTrack track,
                          int percent) {
    ForEachPicture(entry, time, track, [&](const AnimationPart& part) {
        DrawPart(g, entry.GetPackImage(part.kind), x, y, part, ScaledSize(part, percent));
    });
}

void DrawImagePartsAt(Graphics2D& g, int x, int y, const Animation& entry, int time, int percent) {
    DrawImagePartsScaled(g, x, y, entry, time, AnimationTrack::All, percent);
}

void DrawSpriteScaled(Graphics2D& g, const ImagePack& pack, int x, int y, int32_t entry, int time,
                      AnimationTrack track, int percent) {
    const Animation& animation = GetEntry(pack, entry);
    ForEachPicture(animation, InCycle(animation, time), track, [&](AnimationPart part) {
        // Drops the flip stored in the animation; a mirroring set on the graphics still applies,
        // as DrawPart then leaves it alone.
        part.flipX = false;
        DrawPart(g, pack.GetImage(part.kind), x, y, part, ScaledSize(part, percent));
    });
}

void DrawSpriteFrame(Graphics2D& g, const ImagePack& pack, int x, int y, int32_t entry, int time,
                     int percent) {
    DrawSpriteScaled(g, pack, x, y, entry, time, AnimationTrack::All, percent);
}

void DrawSpriteCurrentFrame(Graphics2D& g, const ImagePack& pack, int x, int y, int32_t entry, int percent) {
    DrawSpriteFrame(g, pack, x, y, entry, GetEntry(pack, entry).GetCurrentTime(), percent);
}

void DrawSpriteParts(Graphics2D& g, const ImagePack& pack, int x, int y, int32_t entry, int32_t image,
                     int time, AnimationTrack track) {
    const Animation& animation = GetEntry(pack, entry);
    ForEachPicture(animation, InCycle(animation, time), track, [&](const AnimationPart& part) {
        // The kind doesn't choose the image here but still decides whether the part is visited,
        // since SamplePicture refuses negative ones.
        DrawPart(g, pack.GetImage(image), x, y, part);
    });
}

void DrawSampledAnimation(Graphics2D& g, int x, int y, const ImagePack& pack, int32_t entry, int time,
                          bool mirrored) {
    ForEachPicture(GetEntry(pack, entry), time, AnimationTrack::All, [&](AnimationPart part) {
        // Replaces the stored flip instead of combining with it. Only the picture turns: the
        // part's offset from x stays the same.
        part.flipX = mirrored;
        DrawPart(g, pack.GetImage(part.kind), x, y, part);
    });
}

void DrawImageTile(Graphics2D& g, int x, int y, int32_t pose, int time, int32_t host, int percent) {
    DrawTile(g, x, y, Sheet::Panels, pose, time, host, percent);
}

void DrawObjectImageTile(Graphics2D& g, int x, int y, const CarTypeDefinition& car, int frame, int percent) {
    DrawTile(g, x, y, Sheet::Trains, car.bodyAnimation, frame, car.bodyImage, percent);
}

void DrawCarTypeImageTile(Graphics2D& g, int x, int y, int carType, int frame, int percent) {
    DrawObjectImageTile(g, x, y, GameContext::Instance().tables.cars[carType], frame, percent);
}

void DrawCompositeSprite(Graphics2D& g, int x, int y, int32_t pose, int time, int32_t image, int percent,
                         int32_t propImage) {
    const Animation& animation = GetPackEntry(Sheet::Characters, pose);
    ForEachPicture(animation, InCycle(animation, time), AnimationTrack::All, [&](const AnimationPart& part) {
        // Kind 0 marks the prop's part; every other kind takes the character's image. The prop is
        // looked up only for such a part, so propImage doesn't matter to poses without one.
        const bool isProp = part.kind == 0;
        const Image& shown =
            isProp ? GetPack(Sheet::Props).GetImage(propImage) : GetPack(Sheet::Characters).GetImage(image);
        DrawPart(g, shown, x, y, part, ScaledSize(part, percent));
    });
}

void DrawCompositeSpriteOf(Graphics2D& g, int x, int y, int32_t pose, int time,
                           const CharacterDefinition& character, int percent, int32_t propImage) {
    DrawCompositeSprite(g, x, y, pose, time, character.image, percent, propImage);
}

void DrawCharacterSprite(Graphics2D& g, int x, int y, int32_t pose, int time, int character) {
    DrawCompositeSpriteOf(g, x, y, pose, time, GameContext::Instance().tables.characters[character]);
}

void DrawObjectIcon(Graphics2D& g, int x, int y, const CharacterDefinition& character, bool mirrored) {
    constexpr int PortraitsWidth = 210;
    const Animation& portraits = GetPackEntry(Sheet::Panels, PanelPicture::Portrait);
    std::optional<AnimationPart> cell = SamplePicture(portraits, 0, FirstTrack);
    if (!cell) return;

    // Portraits lie in rows of 210: cells 30 wide make 7 per row, so icon 9 is in column 2 of row
    // 1, at sourceX 60. The floor of 1 keeps a cell wider than 210 from causing a division by
    // zero.
    const int perRow = std::max(PortraitsWidth / cell->width, 1);
    cell->sourceX = character.icon % perRow * cell->width;
    cell->sourceY = character.icon / perRow * cell->height;
    cell->flipX = mirrored;
    DrawPart(g, portraits.GetPackImage(cell->kind), x, y, *cell);
}

void DrawPerson(Graphics2D& g, int x, int y, const CharacterDefinition& character, int facing, int time,
                int32_t pose) {
    // A negative icon means there is no portrait. The portrait ignores time and pose and is
    // mirrored to face left, while the body has a pose for each facing, counted up from the given
    // pose.
    if (character.icon >= 0)
        DrawObjectIcon(g, x, y, character, facing == FacingLeft);
    else
        DrawCompositeSpriteOf(g, x, y, pose + facing, time, character);
}

void DrawGaugeSprite(Graphics2D& g, const ImagePack& pack, int32_t entry, int x, int y, int percent, int time,
                     int32_t from) {
    const Animation& gauge = GetEntry(pack, entry);
    DrawTrack(g, gauge, x, y, time, TroughTrack);
    std::optional<AnimationPart> fill = SamplePicture(gauge, time, FillTrack);
    if (!fill) return;
    // Drawn between trough and fill, so the fill covers it. It shows at zero percent too, but not
    // when the gauge has no fill picture at this time.
    DrawTrack(g, gauge, x, y, time, UnderFillTrack);
    if (percent <= 0) return;

    const int width = FilledLength(fill->width, percent);
    // Filling from the right keeps the right edge in place: 10 of 40 moves the part 30 to the
    // right. The source still begins at the picture's left.
    if (from & Anchor::Right) fill->x += fill->width - width;
    fill->width = width;
    DrawPart(g, gauge.GetPackImage(fill->kind), x, y, *fill);
}

void DrawSheetAnimation(Graphics2D& g, int32_t entry, int x, int y, int percent, int32_t from) {
    DrawGaugeSprite(g, GetPack(Sheet::Interface), entry, x, y, percent, 0, from);
}

void DrawAnimationFromSheetByThreshold(Graphics2D& g, const ImagePack& pack, int32_t entry, int x, int y,
                                       int percent, int value) {
    // The percentage is both the fill's length and the threshold: at 60 percent, values from 60 up
    // show the gauge at time 1 and lower ones at time 0.
    DrawGaugeSprite(g, pack, entry, x, y, percent, value >= percent ? 1 : 0);
}

void DrawVerticalGaugeSprite(Graphics2D& g, const ImagePack& pack, int32_t entry, int x, int y, int percent,
                             int time) {
    const Animation& gauge = GetEntry(pack, entry);
    DrawTrack(g, gauge, x, y, time, TroughTrack);
    std::optional<AnimationPart> fill = SamplePicture(gauge, time, FillTrack);
    if (!fill || percent <= 0) return;

    // The empty rows come off the top, in target and source alike, so the lower rows show in their
    // usual place. With 10 of 40 filled, y and sourceY move by 30 and the height becomes 10.
    const int empty = fill->height - FilledLength(fill->height, percent);
    fill->y += empty;
    fill->sourceY += empty;
    fill->height -= empty;
    DrawPart(g, gauge.GetPackImage(fill->kind), x, y, *fill);
}

void DrawImageStripTiled(Graphics2D& g, const Image& image, const IntRect& box, int sourceY) {
    const int step = image ? image->GetDisplayWidth() : 0;
    // A step of 0 would never end the loop below.
    if (step <= 0) return;
    // The last tile is cut to the box: a width of 50 with an image of 20 gives 20, 20 and 10.
    for (int x = box.x; x < box.Right(); x += step)
        g.DrawRegion(image, x, box.y, {0, sourceY, std::min(step, box.Right() - x), box.height});
}

void DrawImageTiled(Graphics2D& g, const Image& image, int x, int y, int width, int sourceY) {
    if (image) DrawImageStripTiled(g, image, {x, y, width, image->GetDisplayHeight()}, sourceY);
}

void DrawAnimationImageTiled(Graphics2D& g, const Animation& entry, int x, int y, int width, int sourceY) {
    DrawImageTiled(g, SampleAnimationImage(entry, 0), x, y, width, sourceY);
}

void FillWithImage(Graphics2D& g, const Image& image, const IntRect& box) {
    const int step = image ? image->GetDisplayHeight() : 0;
    if (step <= 0) return;
    for (int y = box.y; y < box.Bottom(); y += step)
        DrawImageStripTiled(g, image, {box.x, y, box.width, std::min(step, box.Bottom() - y)});
}

void FillWithAnimationImage(Graphics2D& g, const Animation& entry, const IntRect& box) {
    FillWithImage(g, SampleAnimationImage(entry, 0), box);
}

void DrawThreeSliceBar(Graphics2D& g, const Animation& entry, int x, int y, int width, int32_t anchor) {
    const auto left = SamplePicture(entry, 0, FirstTrack), right = SamplePicture(entry, 0, FirstTrack + 2);
    std::optional<AnimationPart> middle = SamplePicture(entry, 0, FirstTrack + 1);
    if (!left || !middle || !right) return;

    // At least as wide as both ends together, so they can't overlap even if a smaller width is
    // asked for.
    const int total = std::max(width, left->width + right->width);
    const int begin = Graphics2D::AnchorOffsetInt(x, y, total, 0, anchor).x;
    const int end = begin + total - right->width;
    DrawTrack(g, entry, begin, y, 0, FirstTrack);
    // With ends of 8, a middle of 10 and a total of 40, middles go at 8, 18 and 28 from the start,
    // the last cut to 4. The pen moves by the cut width and so meets the right end at 32 exactly.
    for (int pen = begin + left->width; pen < end; pen += middle->width) {
        middle->width = std::min(middle->width, end - pen);
        DrawPart(g, entry.GetPackImage(middle->kind), pen, y, *middle);
    }
    DrawTrack(g, entry, end, y, 0, FirstTrack + 2);
}

void DrawRotatedPixels(Graphics2D& g, const Image& image, int x, int y, const IntRect& source, int degrees,
                       int trailSteps) {
    // Trailing angles come first, so the one asked for is drawn last, on top: 90 with 2 steps
    // draws 86, 88 and 90. No steps means a single pass.
    for (int angle = degrees - 2 * trailSteps; angle <= degrees; angle += 2) {
        const float sine = vorel::DegreeMath::Sin(angle), cosine = vorel::DegreeMath::Cos(angle);
        for (int row = 0; row < source.height; ++row) {
            for (int column = 0; column < source.width; ++column) {
                // Integer halves make the turning point a whole pixel: a width of 5 runs from -2
                // to 2, one of 4 from -2 to 1.
                const float dx = column - source.width / 2, dy = row - source.height / 2;
                // Each source pixel is a draw of its own, so the cost is the area times the number
                // of angles: 16 by 16 with 3 angles is 768 draws.
                g.DrawRegion(image,
                             x + dx * cosine - dy * sine,
                             y + dx * sine + dy * cosine,
                             {source.x + column, source.y + row, 1, 1});
            }
        }
    }
}

}  // namespace game
