/*
 * Lists the stage's lines and gives the one under the cursor to a platform. Confirming runs
 * Choose, which asks at once when the window was opened for a platform, and otherwise opens a
 * ZoneChoiceWindow first. AskToAssign keeps the platform in askedPlatform until UpdateKind finds
 * the answer, and a yes leads to Assign. The line itself is not stored: the question and the
 * assignment both read it through cursor, which must not move between them.
 */
#include "game/windows/station/ZoneKindWindow.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/ids/TemplateId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/zones/Zones.h"
#include "game/screens/GameScreenManager.h"
#include "game/simulation/building/Building.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/messages/TemplateWindow.h"
#include "game/windows/station/LineDrawing.h"
#include "game/windows/station/ZoneChoiceWindow.h"

namespace game {

using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text ZoneKindTitle = u"Lines - reputation {0}";
constexpr Text AssignQuestion = u"Run the {1} from platform {0}?<br>It costs nothing.";
constexpr Text ReplaceQuestion = u"Platform {0} has the {2}.<br>Run the {1} there instead?<br>It costs nothing.";
constexpr int32_t ZoneKindYes = 0;

}  // namespace

ZoneKindWindow::ZoneKindWindow(StationZone* platform)
    : GameWindow(WindowKind::ZoneKind), givenPlatform(platform) {}

// A locked line is listed if the stage has a non-zero reputation for it; a locked one with 0 is
// left out. The pointers lead into context.tables.lines, which has to stay in place while the
// window is open.
void ZoneKindWindow::StartKind() {
    const int stage = context.stages.GetCurrentStageId();
    for (MapSpotDefinition& line : context.tables.lines)
        if (line.IsUnlocked() || line.reputationNeeded.at(stage) != 0) lines.push_back(&line);
    if (givenPlatform) {
        const auto isFree = [this](const MapSpotDefinition* line) { return IsLineFree(context, *line); };
        const auto first = std::ranges::find_if(lines, isFree);
        // If every line is taken, the cursor stays where it was.
        if (first != lines.end()) cursor = static_cast<int>(first - lines.begin());
    }

    SetList({.visibleRows = 5,
             .count = static_cast<int>(lines.size()),
             .cellWidth = LineRowWidth,
             .cellHeight = LineRowHeight,
             .highlightHeight = LineRowHeight,
             .rowGap = 1},
            [this](Graphics2D& g, int row, int x, int y) { DrawLineRow(g, *lines[row], x, y, frameCount); });
    if (!givenPlatform) context.scripts.RunEventScript(ScriptId::LineList);
}

void ZoneKindWindow::OnClosed() {
    ClearMarkedFlags(context.tables.lines);
}

// Results of child windows are taken before UpdateList, so the cursor can't move in the frame in
// which an answer is acted on. Each branch returns, which keeps one press from also closing the
// window.
void ZoneKindWindow::UpdateKind() {
    TickPicture(InterfacePicture::NewMark);
    if (const auto picker = TakeChild<ZoneChoiceWindow>())
        return AskToAssign(context.FirstMap().zones.FindZoneByKey(picker->GetResultCode()));
    if (const auto answer = TakeAnswer(); answer && answer->button == ZoneKindYes) return Assign();
    UpdateList();
    if (ConfirmPressed()) return Choose();
    CloseOnBack();
}

void ZoneKindWindow::Choose() {
    // The test for an empty list comes first because lines[cursor] would have nothing to read.
    // Confirming a line that is in use does nothing.
    if (lines.empty() || !IsLineFree(context, *lines[cursor])) return;
    if (givenPlatform)
        AskToAssign(givenPlatform);
    else
        OpenChildKept(std::make_shared<ZoneChoiceWindow>());
}

void ZoneKindWindow::AskToAssign(StationZone* platform) {
    // The key from the picker may match no platform; then no question is asked.
    if (!platform) return;
    askedPlatform = platform;
    // Tabs part the arguments, and keys count from 0: key 2 gives "3", a tab and the new line's
    // name. The old line's name follows as {2} just when ReplaceQuestion needs it.
    Text arguments = FormatNumber(platform->GetKey() + 1) + u"\t" + lines[cursor]->name;
    if (platform->HasLine()) arguments += u"\t" + context.tables.lines[platform->GetKind()].name;
    const Text& question = platform->HasLine() ? ReplaceQuestion : AssignQuestion;
    Ask(CreateSimpleMessageWindow(FormatLocalized(question, arguments), YesNoLabels, NoButton));
}

void ZoneKindWindow::Assign() {
    MapSpotDefinition& line = *lines[cursor];
    // A refusal leaves this window open with its list as it was.
    if (!SetZoneKind(context, *askedPlatform, line)) return;
    // With all windows closed, the last to open is seen first
    manager.CloseAllWindows();
    context.scripts.RunEventScript(ScriptId::LineAssigned);
    OpenChild(CreateFromMessageTemplate(TemplateId::LineAssigned, line.name));
}

void ZoneKindWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, FormatLocalizedNumber(ZoneKindTitle, context.game[GameInt::Reputation]));
    DrawListWithCursor(g, 6, 30);
    DrawPassengerLegend(g, 46, 237);
}

vorel::Ref<ZoneKindWindow> CreateZoneKindWindow(StationZone* platform) {
    return std::make_shared<ZoneKindWindow>(platform);
}

}  // namespace game
