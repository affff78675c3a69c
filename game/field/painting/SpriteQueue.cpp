/*
 * Sorts the queued sprites and labels and draws them from back to front, each with its own blend,
 * tint, mirroring and scale. Drawing walks only the sorted list, so SortSpriteCommands must run
 * after the last command is queued. For each sprite, SampleSprite picks the part for its time and
 * track, FindImage the texture, and DrawSprite the piece of it to draw. Painters also call
 * SampleSprite beforehand to learn a picture's size.
 */
#include "game/field/painting/SpriteQueue.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/context/values/Formatting.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Panels.h"
#include "game/drawing/TextDrawing.h"
#include "game/map/cells/Isometric.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/ScopedValue.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"

namespace game {
namespace {

using vorel::AnimationPart;
using vorel::Graphics2D;
using vorel::ImageTexture;
using vorel::Ref;

constexpr int32_t SharedImage = 0;  // in a pose it stands for the props, any other for the character
constexpr int64_t DepthsPerGroup = 150'000;

const Ref<ImageTexture>& FindImage(const GameContext& context, Sheet sheet, int32_t number) {
    // Static, because a reference to it is returned and must outlive the call.
    static const Ref<ImageTexture> None;
    const std::vector<Ref<ImageTexture>>& images = context.sheets.Get(sheet).GetImages();
    // The cast turns a negative number into a huge one, so a single comparison rejects both ends.
    return static_cast<size_t>(number) < images.size() ? images[number] : None;
}

const Ref<ImageTexture>& FindImage(const GameContext& context, const SpriteCommand& command, int32_t number) {
    if (command.sheet == Sheet::Characters) {
        if (number == SharedImage) return FindImage(context, Sheet::Props, SharedImage);
        // A pose only says that the character goes here; whose image it is comes from the subject.
        number = context.tables.characters[command.subject].image;
    } else if (command.sheet == Sheet::Trains) {
        const CarTypeDefinition& car = context.tables.cars[command.subject];
        number = command.isLit ? car.litImage : car.bodyImage;
    }
    return FindImage(context, command.sheet, number);
}

void SetLook(Graphics2D& g, const SpriteCommand& command) {
    const auto [mode, amount] = command.blend;
    // Set anew for each command, so none inherits the look of the one before. An amount of 64 goes
    // with 191 as its complement, except in Dim mode, where the second value is 0.
    g.SetBlend(static_cast<int32_t>(mode), amount, mode == SpriteBlend::Mode::Dim ? 0 : 255 - amount);
    g.SetColorFilter(command.tint ? vorel::ColorFilter::Multiply : vorel::ColorFilter::None,
                     command.tint.value_or(vorel::ColorArgb()));
}

/// Of a tile's picture all down to the lower corner of its top, with a unit of bleed above and below.
vorel::IntRect GetTileTop(const AnimationPart& part) {
    // A picture lower than a tile's top is taken whole, so nothing is read beyond its part of the
    // sheet.
    return {0, 0, part.width, std::min(part.height, CellHeight + 2)};
}

void DrawSprite(Graphics2D& g, const GameContext& context, const SpriteCommand& command) {
    const std::optional<AnimationPart> part = SampleSprite(command);
    if (!part) return;
    const Ref<ImageTexture>& image = FindImage(context, command, part->kind);
    if (!image) return;

    // A tile's top comes before a given piece, and without either the whole part is drawn. The
    // piece's offset is added to both place and source, so it stays where it lies in the full
    // picture.
    const vorel::IntRect piece = command.isTileTop ? GetTileTop(*part)
                                 : command.piece   ? command.piece
                                                   : vorel::IntRect{0, 0, part->width, part->height};
    const vorel::FloatVector2 place =
        vorel::IntPair{command.x + part->x + piece.x, command.y + part->y + piece.y}.ToFloatVector2();
    const vorel::IntRect source = {
        part->sourceX + piece.x, part->sourceY + piece.y, piece.width, piece.height};

    const vorel::ScopedValue mirror(g.imageTransform, part->flipX ? 1 : 0);
    const auto& [point, scale] = command.shrinking;
    if (scale == 1) return g.DrawRegion(image, place.x, place.y, source);
    const vorel::FloatVector2 middle = point.ToFloatVector2();
    // Place and size shrink towards the point: with the point at x = 100 and a scale of 0.5, a
    // sprite at 120 moves to 110.
    g.DrawRegionScaled(image,
                       {middle.x + (place.x - middle.x) * scale,
                        middle.y + (place.y - middle.y) * scale,
                        static_cast<float>(piece.width) * scale,
                        static_cast<float>(piece.height) * scale},
                       source);
}

}  // namespace

std::optional<AnimationPart> SampleSprite(const SpriteCommand& command) {
    const vorel::KeyframeSpriteAnimation* animation =
        GameContext::Instance().sheets.FindAnimation(command.sheet, command.entry);
    if (!animation || command.track < 0 || command.track >= animation->GetTrackCount()) return std::nullopt;
    const std::optional<AnimationPart> part =
        animation->SampleTrack(command.time, vorel::AnimationTrack(command.track));
    // A part with a negative kind has no image, so callers get nothing, as for an unknown entry or
    // track.
    return part && part->kind >= 0 ? part : std::nullopt;
}

void SpriteQueue::ClearSpriteCommands() {
    commands.clear();
    sorted.clear();
}

void SpriteQueue::SortSpriteCommands() {
    sorted.clear();
    // Only order and index are sorted, and the commands stay where they are. After any change to
    // them the indices must be built again.
    for (uint32_t index = 0; index < commands.size(); ++index)
        sorted.push_back({commands[index].order, index});
    std::ranges::sort(sorted);
}

void SpriteQueue::DrawSpriteCommands(Graphics2D& g, Depth depth) const {
    const GameContext& context = GameContext::Instance();
    // The guards put back blend and filter after the loop, since SetLook changes both.
    const vorel::DrawingGuard blend = g.PushOpacity(255);
    const vorel::DrawingGuard filter = g.PushColorFilter(vorel::ColorFilter::None, {});
    for (const Place& place : sorted) {
        const SpriteCommand& command = commands[place.index];
        if (depth == Depth::ByOrder) SetDepth(g, command.order);
        SetLook(g, command);
        if (command.sheet == Sheet::Labels)
            DrawLabelFromTable(g, command.entry, command.x, command.y);
        else
            DrawSprite(g, context, command);
    }
}

void SpriteQueue::SetDepth(Graphics2D& g, int32_t order) const {
    // In 64 bits, as an order times 100 can exceed 32. Order 400000 at 100 percent falls into
    // group 2 with depth 100000.
    const int64_t depth = int64_t{order} * (vorel::GameConfig::DevelopmentMode ? depthPercent : 100) / 100;
    vorel::MeshBatch& batch = g.GetCurrentMeshBatch();
    batch.depthGroup = static_cast<int32_t>(depth / DepthsPerGroup);
    batch.SetDepth(static_cast<int32_t>(depth % DepthsPerGroup), true);
}

void SpriteQueue::StepInFront(Graphics2D& g) {
    // No order gets this far: at 100 percent the largest 32-bit one ends in group 14316.
    g.GetCurrentMeshBatch().depthGroup = INT32_MAX;
}

void SpriteQueue::DrawSpriteCommandOrders(Graphics2D& g) const {
    const vorel::DrawingGuard font = g.PushFontSize(8);
    for (const SpriteCommand& command : commands) {
        const std::optional<AnimationPart> part = SampleSprite(command);
        // Shows the orders of trains only, and reads the commands directly, so it needs no
        // sorting.
        if (command.sheet != Sheet::Trains || !part) continue;
        DrawTextColoured(g,
                         FormatNumber(command.order),
                         command.x + part->width / 2,
                         command.y + part->height / 2,
                         vorel::Anchor::Center,
                         {255, 0, 0});
    }
}

}  // namespace game
