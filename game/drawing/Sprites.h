#pragma once

#include <cstdint>
#include <optional>

#include "game/context/packs/Sheet.h"
#include "game/data/ids/Pose.h"
#include "library/foundation/maths/Anchor.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/animation/AnimationPart.h"

namespace vorel {
class Graphics2D;
class ImagePack;
class ImageTexture;
class KeyframeSpriteAnimation;
}  // namespace vorel

namespace game {

struct CarTypeDefinition;
struct CharacterDefinition;

// An entry is the number of an animation in its pack (see `game/data/ids`). Sizes in percent scale a part's
// offset with it.

// In windows, figures and things look at the viewer: add one of these to a `Pose`
constexpr int FacingRight = 1, FacingLeft = 2;
constexpr int ShownCarFrame = 2;  // the end that faces the viewer

// Whole entries. Without a time they stand at their own, which `Tick` advances; any other is brought into
// their cycle.

vorel::ImagePack& GetPack(Sheet sheet);
vorel::KeyframeSpriteAnimation& GetPackEntry(Sheet sheet, int32_t entry);
/// Raises an error when the pack lacks it.
const vorel::KeyframeSpriteAnimation& GetEntry(const vorel::ImagePack& pack, int32_t entry);
/// Of its first track at time 0.
vorel::IntPair GetEntrySize(Sheet sheet, int32_t entry);

void DrawPackEntry(vorel::Graphics2D& g, int x, int y, Sheet sheet, int32_t entry);
void DrawPackEntryAtTime(vorel::Graphics2D& g, int x, int y, Sheet sheet, int32_t entry, int time,
                         vorel::AnimationTrack track = vorel::AnimationTrack::All);
void DrawPackEntryAnchored(vorel::Graphics2D& g, int x, int y, Sheet sheet, int32_t entry, int32_t anchor);
void DrawPackEntryAtTimeAnchored(vorel::Graphics2D& g, int x, int y, Sheet sheet, int32_t entry, int time,
                                 int32_t anchor);
// Short for an `InterfacePicture` and a `PanelPicture`
void DrawInterfacePicture(vorel::Graphics2D& g, int x, int y, int32_t entry);
void DrawInterfacePicture(vorel::Graphics2D& g, int x, int y, int32_t entry, int time);
void DrawPanelPicture(vorel::Graphics2D& g, int x, int y, int32_t entry, int time = 0);

/// The sign of a pad's button, around its middle. Without a pad nothing, but for X and Y in windows, where
/// the keys of these letters do the same: those who play by keys see them.
void DrawPadPrompt(vorel::Graphics2D& g, int x, int y, int32_t button);
/// For a window's second button, which is pressed by Y, and on a pad also by the one for going back.
void DrawSecondPrompt(vorel::Graphics2D& g, int x, int y);

// The pictures of an entry, scaled. Its boxes and lines are left out.

constexpr int OwnSize = -1;
void DrawImagePartsSized(vorel::Graphics2D& g, int x, int y, const vorel::KeyframeSpriteAnimation& entry,
                         int time, vorel::AnimationTrack track, int width, int height);
void DrawImageParts(vorel::Graphics2D& g, int x, int y, const vorel::KeyframeSpriteAnimation& entry, int time,
                    int width, int height);
void DrawImagePartsScaled(vorel::Graphics2D& g, int x, int y, const vorel::KeyframeSpriteAnimation& entry,
                          int time, vorel::AnimationTrack track, int percent);
void DrawImagePartsAt(vorel::Graphics2D& g, int x, int y, const vorel::KeyframeSpriteAnimation& entry,
                      int time, int percent);
// These bring the time into the entry's cycle, and never mirror
void DrawSpriteScaled(vorel::Graphics2D& g, const vorel::ImagePack& pack, int x, int y, int32_t entry,
                      int time, vorel::AnimationTrack track, int percent);
void DrawSpriteFrame(vorel::Graphics2D& g, const vorel::ImagePack& pack, int x, int y, int32_t entry,
                     int time, int percent);
void DrawSpriteCurrentFrame(vorel::Graphics2D& g, const vorel::ImagePack& pack, int x, int y, int32_t entry,
                            int percent);

// An entry with another image than its own

void DrawSpriteParts(vorel::Graphics2D& g, const vorel::ImagePack& pack, int x, int y, int32_t entry,
                     int32_t image, int time, vorel::AnimationTrack track = vorel::AnimationTrack::All);
/// A host (`PanelImage`) in a pose (`PanelPicture`), feet at (x, y).
void DrawImageTile(vorel::Graphics2D& g, int x, int y, int32_t pose, int time, int32_t host,
                   int percent = 100);
/// A car in one of its frames.
void DrawObjectImageTile(vorel::Graphics2D& g, int x, int y, const CarTypeDefinition& car, int frame,
                         int percent);
void DrawCarTypeImageTile(vorel::Graphics2D& g, int x, int y, int carType, int frame, int percent);
/// A figure of `characters` in a `Pose`, feet at (x, y). What it holds comes from that image of `props`.
void DrawCompositeSprite(vorel::Graphics2D& g, int x, int y, int32_t pose, int time, int32_t image,
                         int percent = 100, int32_t propImage = 0);
void DrawCompositeSpriteOf(vorel::Graphics2D& g, int x, int y, int32_t pose, int time,
                           const CharacterDefinition& character, int percent = 100, int32_t propImage = 0);
void DrawCharacterSprite(vorel::Graphics2D& g, int x, int y, int32_t pose, int time, int character);
/// The portrait of a character who has one, standing on (x, y).
void DrawObjectIcon(vorel::Graphics2D& g, int x, int y, const CharacterDefinition& character,
                    bool mirrored = false);
/// Whatever stands for a character, standing on (x, y): a portrait, or a figure in that pose.
void DrawPerson(vorel::Graphics2D& g, int x, int y, const CharacterDefinition& character, int facing,
                int time, int32_t pose = Pose::Stand);

// Gauges: track 0 is the trough, track 1 the fill, which is cut to the percentage.

/// A third track lies between the two. With `Anchor::Right` it fills from the right.
void DrawGaugeSprite(vorel::Graphics2D& g, const vorel::ImagePack& pack, int32_t entry, int x, int y,
                     int percent, int time = 0, int32_t from = vorel::Anchor::Left);
/// One of `interface`.
void DrawSheetAnimation(vorel::Graphics2D& g, int32_t entry, int x, int y, int percent,
                        int32_t from = vorel::Anchor::Left);

// Repeated pictures. Of an entry, the whole image that it shows first.

/// One row: the image from `sourceY` down, as high as the box.
void DrawImageStripTiled(vorel::Graphics2D& g, const vorel::Ref<vorel::ImageTexture>& image,
                         const vorel::IntRect& box, int sourceY = 0);
void FillWithImage(vorel::Graphics2D& g, const vorel::Ref<vorel::ImageTexture>& image,
                   const vorel::IntRect& box);
void FillWithAnimationImage(vorel::Graphics2D& g, const vorel::KeyframeSpriteAnimation& entry,
                            const vorel::IntRect& box);
/// Tracks 0 and 2 are its caps; track 1 is repeated between them.
void DrawThreeSliceBar(vorel::Graphics2D& g, const vorel::KeyframeSpriteAnimation& entry, int x, int y,
                       int width, int32_t anchor = vorel::Anchor::Left);

// Nothing asks for these now

// Whole entries

/// The box of a frame whose origin is at (x, y).
vorel::IntRect GetFrameRect(const vorel::KeyframeSpriteAnimation& entry, int x, int y, int time);

/// With the pack's images, all mirrored or none.
void DrawSampledAnimation(vorel::Graphics2D& g, int x, int y, const vorel::ImagePack& pack, int32_t entry,
                          int time, bool mirrored);

// Gauges

/// At time 1 once the value has reached the percentage.
void DrawAnimationFromSheetByThreshold(vorel::Graphics2D& g, const vorel::ImagePack& pack, int32_t entry,
                                       int x, int y, int percent, int value);
void DrawVerticalGaugeSprite(vorel::Graphics2D& g, const vorel::ImagePack& pack, int32_t entry, int x, int y,
                             int percent, int time = 0);

// Repeated pictures

/// One row as high as the image.
void DrawImageTiled(vorel::Graphics2D& g, const vorel::Ref<vorel::ImageTexture>& image, int x, int y,
                    int width, int sourceY = 0);
void DrawAnimationImageTiled(vorel::Graphics2D& g, const vorel::KeyframeSpriteAnimation& entry, int x, int y,
                             int width, int sourceY = 0);
/// A piece of an image turned about its middle, unit by unit. It leaves a trail of so many steps of 2
/// degrees.
void DrawRotatedPixels(vorel::Graphics2D& g, const vorel::Ref<vorel::ImageTexture>& image, int x, int y,
                       const vorel::IntRect& source, int degrees, int trailSteps);

}  // namespace game
