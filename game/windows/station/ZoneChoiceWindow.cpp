/*
 * Lets the player pick a station platform from a list of cards and closes with that platform's key
 * as the result. The platforms are collected and sorted once in StartKind; drawing and confirming
 * then use the same order, so row and `cursor` are both indices into `platforms`.
 */
#include "game/windows/station/ZoneChoiceWindow.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/map/GridMap.h"
#include "game/map/zones/Zones.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/trains/FormationDrawing.h"

namespace game {
namespace {

constexpr vorel::Text ZoneChoiceTitle = u"Platforms";
constexpr vorel::Text Prompt = u"Which platform gets the line?";

}  // namespace

ZoneChoiceWindow::ZoneChoiceWindow() : GameWindow(WindowKind::ZoneChoice) {}

void ZoneChoiceWindow::StartKind() {
    platforms = context.FirstMap().zones.GetStationZones();
    // Platforms without a line come first. The partition is stable, so each group keeps the order
    // in which the map gave it.
    std::ranges::stable_partition(
        platforms, [](const vorel::Ref<StationZone>& platform) { return !platform->HasLine(); });
    SetList({.visibleRows = 3,
             .count = static_cast<int>(platforms.size()),
             .cellWidth = 220,
             .cellHeight = 60,
             .highlightHeight = 60,
             .rowGap = 1},
            [this](vorel::Graphics2D& g, int row, int x, int y) {
                DrawZoneCard(g, x, y, *platforms[row], {.frames = frameCount, .needsLine = false});
            })
        .SetScrollbarGap(2);
    context.scripts.RunEventScript(ScriptId::ChoosePlatform);
}

void ZoneChoiceWindow::UpdateKind() {
    UpdateList();
    // With no platforms there is nothing at `cursor` to read, so confirm is ignored and only going
    // back remains.
    if (ConfirmPressed() && !platforms.empty()) return CloseWindow(platforms[cursor]->GetKey());
    CloseOnBack();
}

void ZoneChoiceWindow::DrawKind(vorel::Graphics2D& g) {
    DrawTitleBar(g, ZoneChoiceTitle);
    DrawListWithCursor(g, 5, 29);
    DrawTitledPanel(g, Prompt, {14, 214, 202, 19}, frameCount, vorel::Anchor::Center, 12);
}

}  // namespace game
