#include "game/screens/views/MotionOverlayPool.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/data/ids/Mark.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Sprites.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/map/GridMap.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/views/UiRootLayer.h"
#include "game/screens/views/ViewGuard.h"
#include "game/simulation/passengers/Agent.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

using vorel::DrawingGuard;
using vorel::FloatRect;
using vorel::FloatVector2;
using vorel::Graphics2D;
using vorel::IntPair;
using vorel::SystemUtil;

namespace game {
namespace {

constexpr int64_t LifeMs = 400, MotionStepMs = 50;

FloatRect Grown(const FloatRect& box, float growth) {
    return {box.x - growth / 2, box.y - growth / 2, box.width + growth, box.height + growth};
}

/// What would turn back stops instead.
float Accelerate(float speed, float change) {
    const float next = speed + change;
    return (speed < 0) == (next < 0) ? next : 0;
}

/// Draws the content of an item at one of its steps, in the units of its view.
struct OverlayPainter {
    void operator()(const OverlayItem::Flash& flash) const {
        const DrawingGuard opacity = Fade(160, 18);
        const FloatRect box = {place.x, place.y, flash.size.x, flash.size.y};
        g.DrawRegionScaled(flash.image, Grown(box, Growth(2.5f)) * flash.factor, flash.source);
    }

    void operator()(const OverlayItem::Sparkle&) const {
        const vorel::KeyframeSpriteAnimation& sparkle = GetPackEntry(Sheet::Marks, Mark::Sparkle);
        const auto part = sparkle.SampleTrack(0, vorel::AnimationTrack(0));
        if (!part) return;
        const DrawingGuard opacity = Fade(180, 20);
        FloatRect box = part->GetBox().ToFloatRect();
        box.x += place.x;
        box.y += place.y;
        g.DrawRegionScaled(sparkle.GetPackImage(part->kind), Grown(box, Growth(3)), part->GetSource());
    }

    void operator()(const OverlayItem::AgentGhost& ghost) const {
        const vorel::Ref<Agent> agent = ghost.agent.lock();
        if (!agent || !agent->IsOnMarkedFloor()) return;
        const IntPair feet = agent->GetFeet();
        ZoomMapAbout(feet - IntPair{0, 11}, 2 + Growth(0.3f));
        const DrawingGuard opacity = Fade(128, 15);
        DrawCompositeSpriteOf(
            g, feet.x, feet.y, agent->GetPose(), agent->GetFrame(), agent->GetTypeDefinition());
    }

    void operator()(const OverlayItem::ObjectGlow& glow) const {
        const GameContext& context = GameContext::Instance();
        const MapCell* cell =
            context.FindFirstMap() ? context.FirstMap().GetCell(glow.floor, glow.x, glow.y) : nullptr;
        if (!cell) return;
        const ObjectDefinition& definition = context.tables.objects[glow.definitionId];
        const IntPair corner = {cell->GetScreenX(),
                                cell->GetScreenY() - cell->CellDefinitionEx(Occupant::Excluded).height};
        const IntPair middle = {30 + 15 * (definition.depth - definition.width),
                                15 + (30 - 15 * (definition.depth + definition.width)) / 2};
        ZoomMapAbout(corner + middle, 1 + Growth(0.05f));
        const DrawingGuard opacity = Fade(128, 15);
        DrawPackEntryAtTime(g, corner.x, corner.y, Sheet::Objects, definition.animationIndex, glow.time);
    }

    void operator()(const OverlayItem::Marker&) const {}

    DrawingGuard Fade(int32_t first, int32_t perStep) const {
        return g.PushOpacity(std::max(first - perStep * step, 0));
    }
    float Growth(float perStep) const { return perStep * static_cast<float>(step); }

    /// From now on places are those of the map, which is enlarged about one of them.
    void ZoomMapAbout(IntPair point, float factor) const {
        const Camera& camera = GameScreenManager::GetInstance().GetFieldScreen().camera;
        g.SetZoom(g.GetZoom() * static_cast<float>(camera.GetZoom()) / 100 * factor);
        const FloatVector2 seen = (point + camera.GetMapOrigin()).ToFloatVector2();
        const FloatVector2 pivot = point.ToFloatVector2();
        g.SetOrigin(seen.x / factor - pivot.x, seen.y / factor - pivot.y);
    }

    Graphics2D& g;
    FloatVector2 place;
    int32_t step;
};

}  // namespace

bool OverlayItem::Update() {
    const int64_t now = SystemUtil::CurrentTimeMillis();
    if (now < startTime || now - startTime >= LifeMs) return true;
    const float seconds = static_cast<float>(now - lastUpdate) / 1000;
    place = place + FloatVector2{velocity.x * seconds, velocity.y * seconds};
    velocity = {Accelerate(velocity.x, acceleration.x * seconds),
                Accelerate(velocity.y, acceleration.y * seconds)};
    lastUpdate = now;
    return false;
}

void OverlayItem::Draw(Graphics2D& g) const {
    const int64_t age = std::clamp<int64_t>(SystemUtil::CurrentTimeMillis() - startTime, 0, LifeMs);
    const ViewGuard view(g, *owner);
    std::visit(OverlayPainter{g, place, static_cast<int32_t>(age / MotionStepMs)}, content);
}

MotionOverlayPool& MotionOverlayPool::GetInstance() {
    return UiRootLayer::GetInstance().GetOverlays();
}

OverlayItem& MotionOverlayPool::Spawn(const vorel::InputEvents& owner, FloatVector2 place,
                                      OverlayItem::Content content, const vorel::InputEventRecord* region) {
    const int64_t now = SystemUtil::CurrentTimeMillis();
    items.push_back({.owner = &owner,
                     .content = std::move(content),
                     .place = place,
                     .regionKey = region ? region->GetKey() : 0,
                     .startTime = now,
                     .lastUpdate = now});
    return items.back();
}

void MotionOverlayPool::RemoveOwner(const vorel::InputEvents& owner) {
    std::erase_if(items, [&](const OverlayItem& item) { return item.owner == &owner; });
}

void MotionOverlayPool::DrawAll(Graphics2D& g) const {
    for (const OverlayItem& item : items) vorel::RunAndLogErrors([&] { item.Draw(g); });
}

void MotionOverlayPool::UpdateAll() {
    for (auto item = items.begin(); item != items.end();)
        item = item->Update() ? items.erase(item) : item + 1;
}

}  // namespace game
