/*
 * Sends the player's profile and stations to the server under a short code, or fetches another
 * game by such a code and installs it. The menu leads to UploadGame or DownloadGame, which are
 * handed to AskServer together with a callback that changes the notice panel or the saves. Both
 * functions rely on one stream layout, so a change to either needs the same change in the other.
 * Fetched saves are loaded on trial first and written only if that succeeds.
 */
#include "game/online/transfer/CodeTransferScreen.h"

#include "game/context/GameContext.h"
#include "game/context/packs/DataFile.h"
#include "game/context/packs/Sounds.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/TextDrawing.h"
#include "game/online/BusyScreen.h"
#include "game/online/server/GameWebClient.h"
#include "game/online/transfer/OwnSaves.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/dialogs/PlayerMessages.h"
#include "game/windows/messages/MessageWindow.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/TextEntryValidation.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/threads/ThreadJob.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/services/questions/StoredFiles.h"
#include "library/services/requests/ServerRequest.h"
#include "library/storage/records/BinarySerializer.h"

using vorel::AnchoredImageDrawing;
using vorel::BinarySerializer;
using vorel::Bytes;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::StoredFiles;
using vorel::Text;
namespace Anchor = vorel::Anchor;

namespace game {
namespace {

constexpr Text CodeTransferTitle = u"Move to another computer";
constexpr Text Explanation =
    u"Take your progress and all stations with you.\n\nIssue a code here, then enter it on the other "
    u"computer. What was saved there is replaced.\n\nKeep the code to yourself: whoever has it can take your "
    u"game.";
// Indexed by Item, as are the frames of the transfer signs, so the texts must keep the order of
// that enum.
constexpr Text ItemNames[] = {u"Issue a code", u"Enter a code"};
constexpr Text IssueQuestion = u"Send your game to the server and get a code for it?";
// Translators: "a code" goes into "Please enter {0}."
constexpr Text CodeCaption = u"Transfer code", CodeWanted = u"a code";
constexpr Text NotSent = u"The game can't be saved, so it isn't sent.";
constexpr Text RestoredTitle = u"Transfer", Restored = u"Your game has arrived. It will start anew now.";
constexpr Text Damaged = u"The game that has come is damaged. Your own is as it was.";

// The length bounds both the entry field and the code the server may issue, since a longer one
// could not be typed in.
constexpr int32_t LongestCode = 12, CodeEntryMode = 1;

/// Those of its game, by their towns. A new game leaves those of the one before on the disk.
std::vector<int> ListStations(const Bytes& profileBytes) {
    Profile profile;
    profile.Install(Profile::Parse(profileBytes));
    std::vector<int> stages;
    for (int stage = 0; stage < SaveSlotCount; ++stage)
        if (profile.GetStage(stage)[StageInt::SaveDate] != StageSummary::NeverSaved) stages.push_back(stage);
    return stages;
}

/// The profile, then a station for each town. Older games send none but the first, and read no other.
Text UploadGame() {
    vorel::ByteArrayOutputStream output;
    const Bytes profile = ReadToSend(SaveFiles::OfProfile());
    BinarySerializer::WriteByteArray(output, profile);
    const std::vector<int> stages = ListStations(profile);
    // Each slot gets an array, null where the profile knows of no station, because DownloadGame
    // tells the towns by position alone. With stations 0 and 2, the stream holds the profile,
    // station 0, null, station 2, then nulls for the slots left.
    for (int stage = 0; stage < SaveSlotCount; ++stage)
        BinarySerializer::WriteByteArray(
            output, Contains(stages, stage) ? ReadToSend(SaveFiles::OfStage(stage)) : nullptr);
    const Text code = StoredFiles::UploadStoredFile(StoredFiles::PackIfSmaller(output.ToByteArray()));
    if (code.IsNullOrEmpty() || code.Length() > LongestCode)
        throw vorel::FormatError("transfer: no code has come");
    return code;
}

ForeignSaves DownloadGame(const Text& code) {
    vorel::ByteArrayInputStream input(StoredFiles::DownloadStoredFile(code));
    const Bytes profile = BinarySerializer::ReadByteArray(input);
    const std::vector<int> stages = ListStations(profile);

    ForeignSaves moved;
    for (int stage = 0; stage < SaveSlotCount && input.Available() > 0; ++stage) {
        const Bytes station = BinarySerializer::ReadByteArray(input);
        // The array has been read by now, so a skipped one still moves the stream on and the next
        // array belongs to the next slot.
        if (station.IsNull() || !Contains(stages, stage)) continue;
        const SaveFiles files = SaveFiles::OfStage(stage);
        moved[files.GetMainFile()] = moved[files.GetSecondFile()] = station;
    }
    // Tested before the profile goes in, since the map could not be empty afterwards.
    if (moved.empty()) throw vorel::FormatError("transfer: no station has come");
    moved[SaveFiles::OfProfile().GetMainFile()] = profile;
    return moved;
}

/// Nobody waits for it.
void TellServer(std::function<void()> request) {
    // The job owns the request, which both callers build from texts captured by value, so it does
    // not depend on the screen.
    vorel::ThreadJob::Start([request = std::move(request)](const vorel::ThreadJob&) {
        Acknowledge(request);
        return 0;
    });
}

void DrawItemSign(Graphics2D& g, int x, int y, int32_t item) {
    const auto& signs = *AnchoredImageDrawing::GetPattern(vorel::CommonPattern::TransferSigns);
    // Brings the sign to a height of 16: a frame 32 high gets the scale 0.5. The bound of 1 keeps
    // an empty frame from dividing by zero.
    const float scale = 16.0f / std::max(signs.GetFrameBounds(item).height, 1);
    const DrawingGuard size = g.PushTransform(vorel::Matrix3x3::ScalingAbout(scale, scale));
    signs.DrawAtTime(g, x, y, item);
}

void DrawPointer(Graphics2D& g, int x, int y, int32_t frames) {
    const auto& notice = *AnchoredImageDrawing::GetPattern(vorel::CommonPattern::PadNotice);
    const DrawingGuard size = g.PushTransform(vorel::Matrix3x3::ScalingAbout(-0.25f, 0.25f));
    // A step lasts ten updates. With a period of 4, update 37 shows step 3 and update 40 step 0
    // again. The bound of 1 avoids a remainder by zero.
    notice.DrawAtTime(g, x, y, frames / 10 % std::max(notice.GetPeriod(), 1), vorel::AnimationTrack(1));
}

}  // namespace

// The panel belongs to the web client, so a code issued here can still be shown and checked after
// this screen has closed.
CodeTransferScreen::CodeTransferScreen()
    : OnlineScreen(ScreenId::CodeTransfer), panel(GameWebClient::Instance().noticePanel) {}

void CodeTransferScreen::UpdateIdle() {
    MoveCursor(ItemCount);
    if (!device.keys.KeyPressed(vorel::VirtualKey::Confirm)) return CloseOnBack();
    if (cursor == RestoreItem) return AskForCode();
    // Button 0 is the first of the yes and no labels. The weak reference covers the case that the
    // screen is gone when the answer comes.
    OpenChildWithCallback(CreateSimpleMessageWindow(IssueQuestion, YesNoLabels),
                          [weak = WeakSelf(this)](int32_t button) {
                              if (const auto self = weak.lock(); self && button == 0) self->Issue();
                          });
}

/// A station that is being played goes as it is now. The new code takes the place of one that still counts,
/// which the server hears only once the player has the new one.
void CodeTransferScreen::Issue() {
    if (context.game.IsRunning() && !context.saves.SaveGameWithRetry()) return OpenMessageWindow(NotSent);
    // UploadGame reads the files and not the game in memory, so writes under way must be done
    // before it starts.
    context.saves.FinishWriting();
    const auto keep = [this](const Text& code) {
        // Taken before the panel is overwritten. It is null unless the old code still waits, and
        // then there is nothing to withdraw.
        const Text former = panel.state == CodeState::Waiting ? panel.code : nullptr;
        panel.state = CodeState::Waiting;
        panel.code = code;
        context.saves.StoreProfile();
        if (!former.IsNull()) TellServer([former] { StoredFiles::WithdrawStoredFile(former); });
        OpenMessageWindow(panel.Describe());
        CloseChildWindow();
    };
    AskServer(UploadGame, keep, [this](const JobFailure& failure) {
        panel.cancelsUnasked = false;
        OpenMessageWindow(failure.text);
    });
}

void CodeTransferScreen::AskForCode() {
    vorel::MakeRef<vorel::TextEntryValidation>(
        Localize(CodeCaption), Text(u""), LongestCode, CodeEntryMode, Localize(CodeWanted))
        ->Begin(device, [weak = WeakSelf(this)](const Text& code) {
            if (const auto self = weak.lock(); self && !code.IsNull()) self->Restore(code);
        });
}

void CodeTransferScreen::Restore(const Text& code) {
    // Both functions hold a copy of the code, as the reference need not last until the server has
    // answered.
    AskServer([code] { return DownloadGame(code); },
              [this, code](const ForeignSaves& moved) { TakeIn(moved, code); });
}

/// The code counts for as long as the game has not arrived.
void CodeTransferScreen::TakeIn(const ForeignSaves& moved, const Text& code) {
    // This and the town must be noted now, because CanContinue ends the running game whatever it
    // finds, and a failure has to lead back there.
    const bool wasPlaying = context.game.IsRunning();
    if (wasPlaying && !context.saves.SaveGameWithRetry()) return OpenMessageWindow(SavesNotReplaced);
    const int town = context.saves.GetCurrentSlot();
    const Text usedAddress = StoredFiles::GetUsedAddress(code);  // the client is soon the other game's
    // The order matters: ReplaceSaves writes to the disk and runs only after CanContinue has
    // loaded the fetched files without an error. A null text stands for success.
    const Text problem = !CanContinue(context, moved)    ? Damaged
                         : !ReplaceSaves(context, moved) ? SavesNotReplaced
                                                         : Text();
    if (!problem.IsNull()) {
        // The player's own files are still in place, but no game runs any more, so the town is
        // entered again from its save. If that fails, or none was played, the title screen opens.
        if (wasPlaying && Succeeded(context.saves.EnterStage(town)))
            manager.PushFieldScreen();
        else
            manager.PushTitleScreen();
        return TellPlayer(RestoredTitle, problem);
    }
    TellServer([usedAddress] { vorel::ServerRequest::ExecuteFirst(usedAddress, nullptr); });
    context.sounds.PlayExclusiveSound(std::nullopt);
    manager.PushBootScreen();
    TellPlayer(RestoredTitle, Restored);
}

// Drawing

void CodeTransferScreen::DrawContent(Graphics2D& g) {
    if (IsBusy())
        BusyScreen::DrawOverlay(g, *this, updateCount);
    else
        DrawMenu(g);
}

void CodeTransferScreen::DrawMenu(Graphics2D& g) {
    const CaptionLayout::Area area =
        DrawCaptionBox(g, {{222, 220}, CodeTransferTitle, {6, 8, 50}, InnerArea::Sunk}).inner;
    {
        const DrawingGuard font = g.PushFontSize(11);
        DrawTextInBoxColoured(
            g, Explanation, {22, area.top + 4, 196, area.GetHeight() - 8}, Anchor::Center, Palette::Ink, 3);
    }
    for (int32_t item = 0; item < ItemCount; ++item) DrawItem(g, item, area.bottom + 5 + 21 * item);
}

void CodeTransferScreen::DrawItem(Graphics2D& g, int32_t item, int y) const {
    if (item == cursor) DrawLayeredFrame(g, {30, y, 188, 18}, Palette::ChosenRow);
    DrawItemSign(g, 42, y + 9, item);
    DrawTextColoured(g, ItemNames[item], 57, y + 3, Anchor::Left, Palette::Ink);
    // The area starts 1 above the row and is 20 high. As rows lie 21 apart, neighbouring areas
    // leave a gap of 1 and don't overlap.
    OfferChoice(g, {10, y - 1, 220, 20}, item);
    if (item == cursor && IsTopScreen()) DrawPointer(g, 21, y + 9, updateCount);
}

}  // namespace game
