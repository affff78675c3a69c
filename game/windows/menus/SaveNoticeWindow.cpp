/*
 * Saves the game without being asked and then shows the result until it is dismissed. The phase
 * moves on by one step per update: the first update leaves Opening, the second runs Save, and from
 * then on Back or Confirm closes the window.
 */
#include "game/windows/menus/SaveNoticeWindow.h"

#include <utility>

#include "game/context/GameContext.h"
#include "game/context/saving/Saves.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/MessageWindow.h"

namespace game {
namespace {

constexpr vorel::Text SavingText = u"Saving...";
constexpr vorel::Text SavedText = u"The game has been saved.";
constexpr vorel::Text FailedText = u"The game could not be saved.";

}  // namespace

SaveNoticeWindow::SaveNoticeWindow(std::function<void()> onFailure)
    : GameWindow(WindowKind::SaveNotice), onFailure(std::move(onFailure)) {}

void SaveNoticeWindow::UpdateKind() {
    if (phase == Phase::Opening)
        phase = Phase::Saving;
    else if (phase == Phase::Saving)
        Save();
    else if (InputPressedOrKey(CommandLabel::Back, vorel::VirtualKey::Confirm))
        CloseWindow();
}

void SaveNoticeWindow::Save() {
    phase = context.saves.SaveGameWithRetry() ? Phase::Saved : Phase::Failed;
    // With a handler, a failure closes this window before the handler runs, so telling the player
    // is up to the handler.
    if (phase == Phase::Saved || !onFailure) return;
    CloseWindow();
    onFailure();
}

void SaveNoticeWindow::DrawKind(vorel::Graphics2D& g) {
    constexpr vorel::IntRect Body = {8, 33, 214, 75};
    const vorel::Text& text = !IsDone() ? SavingText : phase == Phase::Saved ? SavedText : FailedText;
    DrawTitleBar(g, DefaultMessageTitle);
    DrawLayeredFrame(g, Body, Palette::MessageBody);
    DrawTextInBoxColoured(g, text, Body, vorel::Anchor::Center, Palette::MessageInk, 6);
    // Before the save is done there is neither a button nor a tap to confirm.
    if (!IsDone()) return;
    DrawHeader(g, OkLabel, 68, 114);
    ConfirmByAnyTap();
}

}  // namespace game
