/*
 * Turns the stack's phases and the program's events into calls on single screens. Events and the
 * back key go from the top screen down until a live one takes them. If none takes the back key, it
 * can become a request that is only noted here. Leaving for good goes through a question and then
 * `Exit`, which tells the screens before it marks them closed.
 */
#include <optional>
#include <typeinfo>
#include <utility>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/device/dialogs/WebPageView.h"
#include "library/device/pad/PadLayoutNoticeScreen.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/graphics/drawing/ProfileSampler.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

// Hooks without an answer of their own count as agreed, so `Draw` and `Pause` return true. `g` is
// read in `Draw` alone and must not be null there.
bool ScreenStack::CallScreen(LibraryScreen& screen, Phase phase, Graphics2D* g) {
    std::optional<ProfileGuard> sample;
    if ((phase == Phase::Step || phase == Phase::Draw) && ProfileSampler::IsRecording()) {
        const Text name = DebugLog::GetShortTypeName(typeid(screen));
        sample.emplace(phase == Phase::Step ? name + u" step" : name + u" draw");
    }
    switch (phase) {
        case Phase::Enter:
            return screen.OnEnter();
        case Phase::Step:
            screen.hasStepped = true;
            return screen.OnStep();
        case Phase::Draw:
            screen.OnDraw(*g);
            break;
        case Phase::Resume:
            return screen.OnResume();
        case Phase::Pause:
            screen.OnPause();
            break;
        case Phase::Leave:
            return screen.OnLeave();
    }
    return true;
}

void ScreenStack::PostAppEvent(const AppEvent& event) {
    if (ScreenStack* stack = GetInstance()) stack->DeliverAppEvent(event);
}

void ScreenStack::DeliverAppEvent(const AppEvent& event) {
    // The flag is touched for exit events alone, so other codes pass as often as they come.
    if (event.code == AppEvent::Code::Exit && std::exchange(exitTold, true)) return;
    OnAppEvent(event);
    // The copy keeps the order and the screens alive while their handlers open or close others.
    const Screens open = screens;
    for (size_t i = open.size(); i-- > 0;)
        if (open[i]->IsLive() && open[i]->OnAppEvent(event)) return;
}

void ScreenStack::HandleBackKey(bool quit) {
    if (WebPageView* const page = WebPageView::FindBackKeyTaker()) return page->HandleBack();
    const Screens open = screens;
    for (size_t i = open.size(); i-- > 0;)
        if (open[i]->IsLive() && open[i]->OnBackKey()) return;
    if (quit) RequestBack();
}

void ScreenStack::RequestBack() {
    backRequested = true;
    ClearCatchUp();
}

bool ScreenStack::ShouldExitOnBack() {
    AskToExit();
    return false;
}

Text ScreenStack::GetExitQuestion() const {
    return TextResources::Translate(LibraryMessageWindow::ExitQuestion);
}

void ScreenStack::AskToExit() {
    const Ref<MessageDialog> dialog = MessageDialog::Create(LibraryMessageWindow::YesOrNo, u"Quit");
    dialog->SetMessage(GetExitQuestion());
    dialog->ShowWithListener([](int32_t choice) {
        // The answer comes later, when the stack may be gone, so it is looked up again instead of
        // captured.
        if (ScreenStack* stack = GetInstance(); stack && choice == LibraryMessageWindow::Yes) stack->Exit();
    });
}

void ScreenStack::Exit() {
    if (!RunningProgram::MayEnd()) return;
    // Screens hear of the exit while `exiting` is still false. From the next line on, `Push` and
    // `PostOpenRelative` ignore new screens.
    DeliverAppEvent({AppEvent::Code::Exit, nullptr});
    exiting = true;
    CloseAll();
}

void ScreenStack::OnCursorShown() {
    if (!std::exchange(cursorExplained, true)) PostOpen(MakeRef<PadLayoutNoticeScreen>());
}

void ScreenStack::OnPreUpdate() {
    if (DeviceCanvas* device = DeviceCanvas::GetInstance()) device->PollPadButtons();
}

void ScreenStack::SetFocus(const Ref<LibraryScreen>& screen) {
    // The old screen leaves while `focused` still names it, and its answer is ignored: it can't
    // refuse.
    if (const Ref<LibraryScreen> before = focused) CallScreen(*before, Phase::Leave);
    focused = screen;
    if (screen) CallScreen(*screen, Phase::Enter);
}

}  // namespace vorel
