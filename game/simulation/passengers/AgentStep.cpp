/*
 * Carries one passenger through one step of the simulation. Commands run first and may set a pose
 * override; facing and animation then follow from the velocity, and only after that does Move add
 * the velocity to the position and clear it, so the order of calls in Tick matters. A small
 * sideways offset is kept apart from the true position and comes in only where GetFeet works out
 * the point of the feet.
 */
#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/Pose.h"
#include "game/data/ids/Remark.h"
#include "game/data/station/ObjectDefinition.h"
#include "game/map/cells/Facing.h"
#include "game/map/cells/MapCell.h"
#include "game/simulation/passengers/Agent.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {
namespace {

using vorel::GridDirection;

constexpr int32_t IdleEmotes[] = {Remark::Waiting1, Remark::Waiting2, Remark::Waiting3, Remark::Waiting4};
constexpr int IdleEmotePeriod = 40;  // steps
constexpr int IdleEmotePercent = 5;

constexpr int Sides[] = {0, 4, -3, 2, -5, 5, -1, 3, -4, 1, -2};  // for those who come one after the other

}  // namespace

bool Agent::Tick() {
    rowOverride.reset();
    // When the command queue gives false, the rest of the step is skipped and the caller gets
    // false too.
    if (!RunCommandQueue()) return false;

    if (state == AgentState::WaitingForTrain && IsEvery(IdleEmotePeriod) &&
        context.random.RandomPercentChance(IdleEmotePercent))
        ShowRemark(PickRandom(context.random, IdleEmotes));

    if (!IsHead(AgentCommand::Op::Turn)) FaceAlongVelocity();
    if (!rowOverride) {
        const bool isMoving = velocityX != 0 || velocityY != 0;
        animationRow = (isMoving ? Pose::Walk : Pose::Stand) + direction;
        AdvanceFrame(animationRow);
    }
    Move();
    KeepApart();
    UpdateEarnings();
    if (vorel::GameConfig::DevelopmentMode) CountCellCost();
    // The remainder brings the count from INT32_MAX - 1 back to 0, so the addition cannot
    // overflow.
    tickCount = (tickCount + 1) % INT32_MAX;
    return true;
}

void Agent::FaceAlongVelocity() {
    // A step along just one screen axis, or no step at all, keeps the old facing.
    if (velocityX == 0 || velocityY == 0) return;
    if (velocityX > 0)
        direction = velocityY < 0 ? GridDirection::Up : GridDirection::Right;
    else
        direction = velocityY > 0 ? GridDirection::Down : GridDirection::Left;
}

void Agent::AdvanceFrame(int pose) {
    frame = (frame + 1) % std::max(CountFrames(pose), 1);
}

int Agent::CountFrames(int pose) const {
    return context.sheets.GetAnimation(Sheet::Characters, pose).GetPeriod();
}

void Agent::Move() {
    const bool isCoasting = coastTicks > 0;
    if (isCoasting) {
        --coastTicks;
        velocityX = lastVelocityX;
        velocityY = lastVelocityY;
    }
    x += velocityX;
    y += velocityY;
    lastVelocityX = velocityX;
    lastVelocityY = velocityY;
    // Velocity lasts for one step, so it has to be set again to keep the passenger moving; a
    // coasting step leaves it set.
    if (!isCoasting) velocityX = velocityY = 0;
}

/// All walk the same lines, and would be drawn in one another: so each goes a little to one side.
void Agent::KeepApart() {
    const bool hasPlace =
        HasFlag(AgentFlag::OnEscalator) || HasFlag(AgentFlag::InsideObject) || state == AgentState::InLift;
    // The id picks the side, so it stays the same from step to step: id 13 gives 13 % 11 = 2 and
    // thus -3, reached from 0 in three steps of one.
    const int aside = hasPlace ? 0 : Sides[static_cast<size_t>(id) % std::size(Sides)];
    const auto approach = [](int32_t& value, int goal) { value += std::clamp(goal - value, -1, 1); };
    approach(sidestep.x, IsAlongX(direction) ? 0 : aside);
    approach(sidestep.y, IsAlongX(direction) ? aside : 0);
}

vorel::IntPair Agent::GetFeet() const {
    // Turns the offset from map axes to screen axes: (0, -3) becomes 3 to the right and, as -3 / 2
    // truncates, 1 up.
    return GetPoint() +
           vorel::IntPair{sidestep.x - sidestep.y, (sidestep.x + sidestep.y) / 2 - GroundHeight()};
}

void Agent::CountCellCost() {
    const MapCell* cell = FindCellUnder();
    // A cell is charged once on entering it, not on each step spent there.
    if (!cell || cell == lastCountedCell) return;

    const bool isWay = cell->GetKind() == ObjectKind::Walkway || cell->GetKind() == ObjectKind::Stairs;
    spent += cell->CellDefinitionEx(isWay ? Occupant::Included : Occupant::Excluded).staminaCost;
    lastCountedCell = cell;
}

}  // namespace game
