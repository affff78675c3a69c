#pragma once

#include <span>
#include <vector>

#include "game/data/projects/ProjectBoard.h"
#include "library/foundation/values/ColorArgb.h"

namespace vorel {
class Graphics2D;
}

namespace game {

// What the windows show of staff and projects. `frames` is the window's `frameCount`.

// Staff

constexpr int SlotRowWidth = 222, SlotRowHeight = 50;

/// Who works in that position, or what it takes to open it.
void DrawProjectWorkSlotRow(vorel::Graphics2D& g, int x, int y, int position, int frames);
/// "Lv 3", ending at x. The top level is told in red.
void DrawStaffLevel(vorel::Graphics2D& g, const ProjectSlot& slot, int x, int y, vorel::ColorArgb color);

// Projects

constexpr int ProjectRowWidth = 216, ProjectRowHeight = 36;

/// "#3"
vorel::Text FormatOrderNumber(const ProjectDefinition& project);
/// "Takes 12h"
vorel::Text FormatWorkHours(const ProjectDefinition& project);
/// Ending at x.
void DrawStartCost(vorel::Graphics2D& g, const ProjectDefinition& project, int x, int y);

/// The town's name and the station's level, in a line of 112.
void DrawStageHeading(vorel::Graphics2D& g, int x, int y);

/// What it makes, takes and costs. The project counts as seen from then on.
void DrawProjectRow(vorel::Graphics2D& g, int x, int y, ProjectDefinition& project, int frames);
void DrawLockedProjectRow(vorel::Graphics2D& g, int x, int y, const ProjectDefinition& project,
                          std::span<const ConditionText> conditions);

// Nothing asks for these now

/// One for each of its conditions, but empty unless that asks for a level or for goods.
std::vector<ConditionText> DescribeProjectRequirements(const ProjectDefinition& project);

}  // namespace game
