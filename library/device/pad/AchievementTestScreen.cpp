/*
 * Lists the achievements with three commands below them, and runs the row under the cursor when
 * Confirm is pressed. `OnEnter` collects the ids, `OnStep` moves the cursor and acts, and `OnDraw`
 * shows the rows that fit. Rows are numbered through: the achievements come first, so their row is
 * also their index in the manager, and the commands follow from `ids.size()` on.
 */
#include "library/device/pad/AchievementTestScreen.h"

#include <algorithm>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pad/PadInput.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/services/notices/AchievementManager.h"

namespace vorel {
namespace {

constexpr int32_t MessageFrames = 19;
constexpr int32_t ListLeft = 25, Top = 10, RowHeight = 18;

// The rows below the achievements
enum Command : int32_t { SetAll, ClearAll, RestoreLink, CommandCount };
constexpr Text CommandNames[CommandCount] = {u"Set all", u"Clear all", u"Show the link button again"};

constexpr ColorArgb PlainRow(255, 255, 255), Yellow(255, 255, 0);

}  // namespace

bool AchievementTestScreen::OnEnter() {
    WidgetScreen::OnEnter();
    // Entering again would otherwise list the ids twice.
    ids.clear();
    for (int32_t i = 0; i < AchievementManager::MaxCount; ++i) {
        const Text id = AchievementManager::GetAchievementId(i);
        // The first null id ends the list, so `ids` has no gaps and its positions match the
        // manager's.
        if (id.IsNull()) break;
        ids.push_back(id);
    }
    return true;
}

bool AchievementTestScreen::OnWidgetEvent(const InputEvent& event) {
    WidgetScreen::OnWidgetEvent(event);
    return false;
}

bool AchievementTestScreen::OnStep() {
    WidgetScreen::OnStep();
    // The count covers the command rows too, which is what keeps `RunRow` and `OnDraw` within both
    // lists.
    MoveCursor(VirtualKey::Up, VirtualKey::Down, static_cast<int32_t>(ids.size()) + CommandCount);
    if (GetDevice().keys.KeyPressed(VirtualKey::Confirm))
        RunRow(cursor);
    else if (IsCommandKeyPressed(BackLabel))
        Close();
    else if (++messageFrame >= MessageFrames)
        message = nullptr;
    return true;
}

// With 10 achievements, rows 0 to 9 each toggle one and rows 10 to 12 are the commands. The
// commands must be tested first, because the last two branches use the row as an index into `ids`.
void AchievementTestScreen::RunRow(int32_t row) {
    const auto count = static_cast<int32_t>(ids.size());
    if (row == count + SetAll) {
        for (int32_t i = 0; i < count; ++i) AchievementManager::SetAchievement(i);
        SetMessage(u"All are set.");
    } else if (row == count + ClearAll) {
        for (int32_t i = 0; i < count; ++i) AchievementManager::ClearAchievement(i);
        SetMessage(u"All are cleared.");
    } else if (row == count + RestoreLink) {
        PadInput::RestoreLinkButton();
        SetMessage(u"The link button is shown again.");
    } else if (AchievementManager::IsAchieved(row)) {
        AchievementManager::ClearAchievement(row);
        SetMessage(ids[static_cast<size_t>(row)] + u" is cleared.");
    } else {
        AchievementManager::SetAchievement(row, AchievementManager::Repeat::Yes);
        SetMessage(ids[static_cast<size_t>(row)] + u" is set.");
    }
}

void AchievementTestScreen::SetMessage(const Text& newMessage) {
    message = newMessage;
    // Starts the count afresh, so that a message which replaces another gets its full time.
    messageFrame = 0;
}

void AchievementTestScreen::OnDraw(Graphics2D& g) {
    WidgetScreen::OnDraw(g);
    const DrawingGuard origin = g.PushOrigin(0, 0);
    Darken(g, 192);

    float column = 80;
    for (const Text& id : ids) column = std::max(column, g.StringWidthFloat(id));
    const IntPair view = GetViewSize(g);
    const auto count = static_cast<int32_t>(ids.size());
    const int32_t inSight = std::max(view.y / RowHeight - 2, 1);
    // Scrolls just far enough to keep the cursor in sight. In a view 240 high, 13 - 2 = 11 rows
    // fit; with the cursor on row 14 the list starts at row 4 and the cursor stands in its last
    // line.
    const int32_t first = std::max(cursor - inSight + 1, 0);
    g.SetColor(PlainRow);
    for (int32_t row = first; row < std::min(first + inSight, count + CommandCount); ++row) {
        const int32_t top = Top + (row - first) * RowHeight;
        const auto y = static_cast<float>(top);
        if (row == cursor) g.DrawString(u">", 10, y);
        if (row < count) {
            g.DrawString(BoxedInt::ToText(row + 1) + u" " + ids[static_cast<size_t>(row)], ListLeft, y);
            g.DrawString(
                AchievementManager::IsAchieved(row) ? Text(u"achieved") : Text(u"-"), column + 45, y);
        } else {
            if (row == count) g.FillRect(10, y - 3, static_cast<float>(view.x - 20), 1);
            g.DrawString(CommandNames[row - count], ListLeft, y);
        }
        // Added for the rows in sight as they are drawn, so the regions scroll with the list. Each
        // is 16 high, which leaves a gap of 2 to the next.
        AddRegion(g, ButtonRegion, {ListLeft, top - 2, view.x, RowHeight - 2}, CursorGroup | row);
    }
    if (!message.IsNull())
        g.DrawStringColored(message,
                            static_cast<float>(view.x) / 2,
                            static_cast<float>(view.y - 10),
                            Anchor::HCenter | Anchor::Bottom,
                            Yellow);
}

}  // namespace vorel
