/*
 * Shows the state of an issued transfer code, asks the server about it and keeps it in the
 * profile. Update runs in each step and starts a check at most once per interval, and just while
 * the code waits. Answers pass through TakeState, which tells the web client of a change. The
 * button opens the transfer screen, which writes a new code and state straight into the panel's
 * fields.
 */
#include "game/online/transfer/NoticePanel.h"

#include "game/context/saving/RecordSlots.h"
#include "game/context/values/Formatting.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/TextDrawing.h"
#include "game/online/RoundButton.h"
#include "game/online/server/ServiceRecords.h"
#include "game/online/transfer/CodeTransferScreen.h"
#include "game/screens/GameScreenManager.h"
#include "library/device/pointer/InputEvent.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/CommonPictures.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/questions/StoredFiles.h"
#include "library/services/requests/Protocol.h"

using vorel::Text;

namespace game {
namespace {

constexpr Text WaitingText = u"Your transfer code is {0}. Enter it on the other computer.";
constexpr Text UsedText = u"Your game has moved to another computer with the code {0}.";

// DrawButton and HandleEvent must use the same value, by which an event is matched to the button.
constexpr int32_t PanelValue = 20180622;
constexpr int64_t CheckIntervalMs = 10'000;

// The order is the layout of the stored block: moving a slot would make blocks already saved read
// wrongly.
enum { VersionSlot, StateSlot, ModeSlot, IntSlots };

}  // namespace

void NoticePanel::Update() {
    check->Poll();
    const int64_t now = vorel::SystemUtil::CurrentTimeMillis();
    // The first check starts at once, as lastCheck is still empty. The interval counts from the
    // start of a check: after 10,000 ms it still waits, after 10,001 it asks again.
    if (state != CodeState::Waiting || check->IsRunning() ||
        (lastCheck && now - *lastCheck <= CheckIntervalMs))
        return;
    lastCheck = now;
    // Another code may be issued while the question is on its way, and an answer about the former
    // one must not change its state.
    const auto take = [this, asked = code](int32_t answer) {
        if (code == asked) TakeState(answer);
    };
    check->Start([code = code] { return vorel::StoredFiles::GetStoredFileState(code); },
                 take,
                 [take](const JobFailure& failure) {
                     // Other failures say nothing about the code, so its state stays and the next
                     // interval brings another try.
                     if (failure.refusal == vorel::Protocol::NothingStored) take(CodeState::None);
                 });
}

void NoticePanel::TakeState(int32_t newState) {
    if (newState == state) return;
    state = newState;
    if (state != CodeState::Waiting) cancelsUnasked = false;
    vorel::WebResourceClient::GetInstance().OnStateChanged();
}

void NoticePanel::Draw(vorel::Graphics2D& g, const vorel::IntRect& box) const {
    DrawLayeredFrame(g, box, Palette::Notice);
    DrawTextInBoxColoured(g, Describe(), Inset(box, 5), vorel::Anchor::Center, Palette::White, 6);
}

Text NoticePanel::Describe() const {
    return FormatLocalized(state == CodeState::Used ? UsedText : WaitingText, AsShownName(code));
}

void NoticePanel::DrawButton(vorel::Graphics2D& g, vorel::IntPair middle) {
    DrawRoundButton(g, vorel::CommonPattern::Transfer, middle, PanelValue);
}

bool NoticePanel::HandleEvent(const vorel::InputEvent& event) {
    if (!IsOnRoundButton(event, PanelValue)) return true;
    // A press on the button is kept from the caller as well, but only the release opens the
    // screen.
    if (event.kind == vorel::InputEvent::Kind::Release)
        GameScreenManager::GetInstance().PostOpen(vorel::MakeRef<CodeTransferScreen>());
    return false;
}

vorel::Bytes NoticePanel::SaveProfileBlock() {
    const vorel::TypedRecord record = MakeServiceRecord(IntSlots, 0);
    record.Ints()[VersionSlot] = DataVersion;
    record.Ints()[StateSlot] = state;
    record.Ints()[ModeSlot] = cancelsUnasked ? 1 : 0;
    record.Texts()[0] = code + u"";
    return record.ToBytes();
}

void NoticePanel::LoadProfileBlock(const vorel::Bytes& block) {
    vorel::TypedRecord record = MakeServiceRecord(IntSlots, 0);
    record.Ints()[StateSlot] = CodeState::None;
    record.ReadFromBytes(block);
    state = record.Ints()[StateSlot];
    cancelsUnasked = record.Ints()[ModeSlot] == 1;
    code = record.Texts()[0];
}

}  // namespace game
