/*
 * Lists what can be sent to the server or fetched from it, gets the player's consent or a code,
 * runs the exchange and puts fetched saves into place. A chosen row leads to BeginUpload or
 * BeginDownload, which set `transfer` and `isFetching` together and hand over to RunTransfer. The
 * outcome comes back in FinishUpload, FinishDownload or OfferRetry. While `transfer` is set, the
 * progress is drawn instead of the menu and the menu takes no keys, so a way back to the menu has
 * to clear it.
 */
#include "game/online/transfer/SaveTransferScreen.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/packs/DataFile.h"
#include "game/context/packs/Sheets.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/values/Formatting.h"
#include "game/drawing/TextDrawing.h"
#include "game/online/BusyScreen.h"
#include "game/online/server/ServerProtocol.h"
#include "game/online/transfer/ForeignSaves.h"
#include "game/online/transfer/SaveTransfer.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/dialogs/PlayerMessages.h"
#include "game/windows/messages/MessageWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/GamepadTextEntry.h"
#include "library/device/dialogs/TextEntryValidation.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/time/DateCalendar.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/SaveDataFile.h"

using vorel::Bytes;
using vorel::GameConfig;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::MakeRef;
using vorel::SaveDataFile;
using vorel::Text;
namespace Anchor = vorel::Anchor;

namespace game {
namespace {

constexpr Text SaveTransferTitle = u"Send your saves";
constexpr Text Hint = u"They help us to find faults.";
constexpr Text AllFilesRow = u"All saves", PlatformRow = u"Platform data";
constexpr Text ReportRow = u"Read the error report", FetchRow = u"Fetch saves by a code";
constexpr Text AllFilesQuestion = u"Send all your saves to the server?";
constexpr Text PlatformQuestion = u"Send the platform's data to the server?";
constexpr Text StationQuestion = u"Send station {0} to the server?";
constexpr Text RetryQuestion = u"Try again?";
// Translators: "a code" goes into "Please enter {0}."
constexpr Text SaveTransferCodeCaption = u"Transfer code", SaveTransferCodeWanted = u"a code";
constexpr Text Sending = u"Sending", Fetching = u"Fetching", PleaseWait = u"Please wait.";

constexpr Text ReportTitle = u"Error report", DoneTitle = u"Transfer", ProblemTitle = u"Nothing was fetched";
constexpr Text Sent = u"Your saves have been sent. Thank you!";
constexpr Text Fetched = u"The saves have arrived.";
constexpr Text MustRestart = u"The game will close now. Start it again to play on.";
constexpr Text NoSuchCode = u"The server has nothing under this code.";
constexpr Text NothingReceived = u"The server has sent nothing.";
constexpr Text NoSaves = u"The server has sent something else. Your own saves are unchanged.";

constexpr int32_t SaveTransferLongestCode = 12;
constexpr int RowGap = 3;

// Adds up the bytes of the files on the disk. A negative size counts as 0 so that it can't shrink
// the sum: 3000, -1 and 500 give 3500.
int64_t MeasureAllFiles() {
    const SaveDataFile files(SaveFileKind);
    int64_t size = 0;
    for (int32_t file = 0, count = files.GetCount(); file < count; ++file)
        size += std::max(files.GetSize(file), 0);
    return size;
}

// Loads the first station's main file into a record of its own, apart from the one in the context.
// A file that can't be loaded or parsed gives "?", so a broken save doesn't stop the upload that
// may help to explain it.
Text DescribeFirstStation() {
    try {
        GameRecord game;
        game.Install(
            GameRecord::Parse(SaveDataFile::LoadData(SaveFileKind, SaveFiles::OfStage(0).GetMainFile())));
        return FormatNumber(game[GameInt::WasSaved]);
    } catch (const vorel::Error&) {
        return u"?";
    }
}

}  // namespace

SaveTransferScreen::SaveTransferScreen(const std::exception_ptr& error)
    : OnlineScreen(ScreenId::SaveTransfer), errorReport(ComposeErrorReport(error)) {
    // Comes before the rows, because AddRow takes sizes from the files on the disk and a pending
    // write could still change them.
    context.saves.FinishWriting();
    AddRow(TransferMode::AllFiles, AllFilesRow);
    if (GameConfig::BuildKind == 0) AddRow(TransferMode::PlatformData, PlatformRow);
    if (error) AddRow(TransferMode::ErrorReport, ReportRow);
    if (GameConfig::DevelopmentMode && !GameConfig::SteamEnabled) AddRow(TransferMode::Fetch, FetchRow);
}

// Every row gets its mode and label; what else it shows depends on the mode. Stations look
// themselves up in the profile by the last digit of the mode, so 2 and 12 both show the state of
// stage 2.
void SaveTransferScreen::AddRow(int32_t mode, const Text& label) {
    Row& row = rows.emplace_back(Row{mode, label});
    // A size of 0 is still a size and is drawn as 0 KB. Only rows without a value, such as the
    // error report, show nothing there.
    if (mode == TransferMode::AllFiles) row.size = GameConfig::BuildKind == 0 ? 0 : MeasureAllFiles();
    if (mode == TransferMode::PlatformData) row.size = 0;
    // Negative modes have no station. GetStage would give them a negative stage, since -3 % 10 is
    // -3.
    if (mode < 0) return;

    const int stage = TransferMode::GetStage(mode);
    const StageSummary summary = context.profile.GetStage(stage);
    row.isAvailable = summary[StageInt::SaveDate] != StageSummary::NeverSaved;
    // A station that was never saved stays in the list, greyed, without size or name, and
    // UpdateIdle won't choose it.
    if (!row.isAvailable) return;
    row.size = SaveDataFile(SaveFileKind).GetSize(SaveFiles::OfStage(stage).GetMainFile());
    row.stationName = summary[StageText::StationName];
}

// The menu

OnlineScreen::Labels SaveTransferScreen::GetIdleLabels() const {
    // No key labels during a transfer, to match UpdateIdle, which ignores the keys then.
    return transfer ? Labels() : OnlineScreen::GetIdleLabels();
}

void SaveTransferScreen::UpdateIdle() {
    if (transfer) return;  // the answer to a question is on its way
    MoveCursor(static_cast<int32_t>(rows.size()));
    // Back counts only in a frame without Confirm. Confirm on an unavailable row does nothing.
    if (!device.keys.KeyPressed(vorel::VirtualKey::Confirm))
        CloseOnBack();
    else if (rows.at(cursor).isAvailable)
        Choose(rows[cursor]);
}

void SaveTransferScreen::Choose(const Row& row) {
    // The mode is copied because the answer comes after this method has returned. The plain `this`
    // relies on AskConfirmation, which calls back only while the screen exists.
    const auto send = [this, mode = row.mode](bool yes) {
        if (yes) BeginUpload(mode);
    };
    switch (row.mode) {
        case TransferMode::AllFiles:
            return AskConfirmation(AllFilesQuestion, send);
        case TransferMode::PlatformData:
            return AskConfirmation(PlatformQuestion, send);
        case TransferMode::ErrorReport:
            // The message shows the text that the entry returns, not `errorReport` itself.
            return TellPlayer(ReportTitle, WithoutMarkup(vorel::GamepadTextEntry::InputNative(errorReport)));
        case TransferMode::Fetch:
            return AskForCode();
        default:
            // Stations count from 1 for the player: mode 2 asks about station 3, and so does its
            // backup, mode 12.
            AskConfirmation(FormatLocalizedNumber(StationQuestion, TransferMode::GetStage(row.mode) + 1),
                            send);
    }
}

/// After a failed boot there are no pictures for the game's own windows.
void SaveTransferScreen::AskConfirmation(const Text& question, std::function<void(bool)> onAnswer) {
    // The window may outlive this screen, so the answer holds only a weak reference. Once locked,
    // it keeps the screen alive until `onAnswer` is done.
    const auto answer = [weak = WeakSelf(this), onAnswer = std::move(onAnswer)](bool yes) {
        if (const auto self = weak.lock()) onAnswer(yes);
    };
    if (!context.sheets.GetPackSlot(Sheet::Interface)) return AskPlayer(SaveTransferTitle, question, answer);
    // Button 0 is yes; whatever else the window reports counts as no.
    OpenChildWithCallback(CreateSimpleMessageWindow(question, YesNoLabels),
                          [answer](int32_t button) { answer(button == 0); });
}

void SaveTransferScreen::AskForCode() {
    using Entry = vorel::TextEntryValidation;
    // `transfer` is not set until a code comes back, so a null code simply leaves the menu as it
    // was.
    const Text proposed = GameConfig::DevelopmentMode ? TransferDataPart : Text(u"");
    MakeRef<Entry>(Localize(SaveTransferCodeCaption),
                   proposed,
                   SaveTransferLongestCode,
                   Entry::CodeMode,
                   Localize(SaveTransferCodeWanted))
        ->Begin(device, [weak = WeakSelf(this)](const Text& code) {
            if (const auto self = weak.lock(); self && !code.IsNull()) self->BeginDownload(code);
        });
}

// The transfer

Text SaveTransferScreen::DescribeSender() const {
    const Profile& profile = context.profile;
    // One `key: value` line each, but `version` carries two values: DataVersion and, after the
    // separator, the result of DescribeFirstStation. `log` and `failed save` are the texts that
    // FinishUpload empties after they have been sent.
    return u"device: " + GameConfig::GetSystemPropertyObject() + u"\nhost: " +
           vorel::PlatformFacade::GetCachedHostValue() + u"\nfirst version: " +
           FormatNumber(profile[ProfileInt::FirstSavedVersion]) + u"\nversion: " + FormatNumber(DataVersion) +
           vorel::Protocol::ListSeparator + DescribeFirstStation() + u"\nlog: " + profile[ProfileText::Log] +
           u"\nfailed save: " + profile[ProfileText::LastSaveFailure] + u"\n";
}

void SaveTransferScreen::BeginUpload(int32_t mode) {
    const Text stamp = vorel::DateCalendar().ToText(u"{yyyy}-{MM}-{dd}_{HH}-{mm}-{ss}");
    // The description and the stamp are fixed here. A retry runs the same object again, so it
    // keeps the stamp of the first attempt.
    transfer = MakeRef<SaveUpload>(mode, DescribeSender(), stamp);
    isFetching = false;
    RunTransfer();
}

void SaveTransferScreen::BeginDownload(const Text& code) {
    transfer = MakeRef<SaveDownload>(code);
    // Has to agree with the type created above, because RunTransfer casts `transfer` on the
    // strength of this flag.
    isFetching = true;
    RunTransfer();
}

void SaveTransferScreen::RunTransfer() {
    const auto finish = [this] {
        if (!isFetching) return FinishUpload();
        FinishDownload(static_cast<const SaveDownload&>(*transfer).GetReceived());
    };
    // The job holds its own reference, so the transfer object lives until the job is done with it,
    // even if `transfer` is cleared meanwhile.
    AskServer([running = transfer] { running->Run(); },
              finish,
              [this](const JobFailure& failure) { OfferRetry(failure); });
}

// An unknown code ends the fetch at once, as the same code would only be refused again. After
// other failures the player decides: yes runs the same transfer once more, no clears it and brings
// the menu back. Until then `transfer` stays set and the menu stays blocked.
void SaveTransferScreen::OfferRetry(const JobFailure& failure) {
    if (isFetching && failure.refusal == vorel::Protocol::NothingStored) return ReturnToMenu(NoSuchCode);
    AskConfirmation(failure.text + u" " + Localize(RetryQuestion), [this](bool yes) {
        if (yes)
            RunTransfer();
        else
            transfer = nullptr;
    });
}

// For fetches only, as the title says that nothing was fetched.
void SaveTransferScreen::ReturnToMenu(const Text& problem) {
    transfer = nullptr;
    TellPlayer(ProblemTitle, problem);
}

void SaveTransferScreen::FinishUpload() {
    // Emptied only after a successful upload, so a failed one keeps both texts for the next
    // attempt, and a later upload doesn't send them twice. StoreProfile must follow, or they would
    // be back after a restart.
    context.profile[ProfileText::Log] = context.profile[ProfileText::LastSaveFailure] = u"";
    context.saves.StoreProfile();
    CloseChildWindow();
    TellPlayer(DoneTitle, Sent);
}

// Checks come before changes: an empty answer or an unreadable block returns to the menu before
// any save is touched. After that, the block's mode decides what is replaced.
void SaveTransferScreen::FinishDownload(const Bytes& received) {
    if (received.Length() == 0) return ReturnToMenu(NothingReceived);
    SaveTransferBlock block;
    try {
        block = SaveTransferBlock::Read(received, SaveDataFile(SaveFileKind).GetCount());
    } catch (const vorel::Error&) {
        return ReturnToMenu(NoSaves);
    }

    // A single station goes into the first place, whichever number it had: a block of mode 2 or 12
    // replaces the first station too.
    if (block.mode >= 0 && !ReplaceFirstStation(context, block.files.front()))
        return ReturnToMenu(SavesNotReplaced);
    // A block for all files may hold none. It then replaces nothing and ends like a single
    // station, without a restart.
    const bool replacesAll = block.mode == TransferMode::AllFiles && !block.files.empty();
    if (replacesAll) {
        ForeignSaves files;
        // The size is taken before the entry goes in, so the files get the numbers 0, 1, 2 in the
        // order of the block.
        for (const Bytes& bytes : block.files) files.emplace(files.size(), bytes);
        if (!ReplaceSaves(context, std::move(files))) return ReturnToMenu(SavesNotReplaced);
    }
    if (replacesAll || block.mode == TransferMode::PlatformData) {
        // All screens go, this one included, and the player is told to start again. A single
        // station needs no restart, so there only the child window closes.
        manager.CloseAll();
        TellPlayer(DoneTitle, Localize(Fetched) + u" " + Localize(MustRestart));
    } else {
        CloseChildWindow();
        TellPlayer(DoneTitle, Fetched);
    }
}

// Drawing

void SaveTransferScreen::DrawContent(Graphics2D& g) {
    // Fixed space plus the rows with their gaps, but at least 84: one plain row makes 54 + 19 = 73
    // and is raised to 84, while a plain row and a station make 54 + 19 + 35 = 108.
    int height = 54;
    for (const Row& row : rows) height += row.GetHeight() + RowGap;
    const CaptionLayout layout =
        DrawCaptionBox(g, {{220, std::max(height, 84)}, SaveTransferTitle, {6, 6, 21}, InnerArea::Sunk});
    if (transfer)
        DrawProgress(g, layout.inner);
    else
        DrawMenu(g, layout.inner);
}

void SaveTransferScreen::DrawMenu(Graphics2D& g, const CaptionLayout::Area& area) const {
    int y = area.top + 4;
    for (int32_t i = 0; i < static_cast<int32_t>(rows.size()); ++i) {
        // The line lies in the middle of the gap of 3. A first row of height 16 starts at top + 4
        // and leaves 20 to 22 free; the next starts at 23, and the line is at 21.
        if (i > 0) FillRectColor(g, {area.left + 2, y - 2, area.GetWidth() - 5, 1}, Palette::Parchment);
        DrawRow(g, i, {area.left + 4, y, area.GetWidth() - 9, rows[i].GetHeight()});
        y += rows[i].GetHeight() + RowGap;
    }
    DrawTextInBoxColoured(
        g, Hint, {area.left, area.bottom + 3, area.GetWidth(), 14}, Anchor::Center, Palette::Blue);
}

void SaveTransferScreen::DrawRow(Graphics2D& g, int32_t index, const IntRect& box) const {
    const Row& row = rows[index];
    if (index == cursor) DrawLayeredFrame(g, box, Palette::ChosenRow);
    OfferChoice(g, box, index, {0, 0, 1, 2});

    g.SetColor(row.isAvailable ? Palette::Ink : Palette::Disabled);
    g.DrawString(row.label, box.x + 6, box.y + 2);
    // Asks whether there is a size, not whether it is above 0. Kilobytes are rounded up: 1 byte
    // shows as 1 KB and 1025 bytes as 2 KB.
    if (row.size)
        g.DrawString(
            FormatGrouped((*row.size + 1023) / 1024) + u" KB", box.Right() - 6, box.y + 2, Anchor::Right);
    // The second line of text, for which station rows are 32 high instead of 16.
    if (!row.stationName.IsNull()) g.DrawString(row.stationName, box.Center().x, box.y + 17, Anchor::HCenter);
}

// Needs `transfer` to be set, since it reads the percentage from it.
void SaveTransferScreen::DrawProgress(Graphics2D& g, const CaptionLayout::Area& area) const {
    const Text& caption = isFetching ? Fetching : Sending;
    const int y = area.top + (area.GetHeight() - 28) / 2;
    g.SetColor(Palette::Ink);
    BusyScreen::DrawCaption(g, caption, 105, y, updateCount);
    // Moves with half the caption's width, so that either caption leaves it room: a width of 60
    // puts it at 154.
    g.DrawString(FormatNumber(transfer->GetPercent()) + u"%", 124 + g.StringWidth(caption) / 2, y);
    g.DrawString(PleaseWait, Middle, y + 16, Anchor::HCenter);
}

}  // namespace game
