/*
 * Keeps the ordered list of screens, with the top one last, and changes it on request. Opening and
 * closing mostly set states here: a pending screen is entered and a closed one leaves when
 * `ProcessChanges` runs later, so a closed screen can stay listed for a while. Requests that may
 * come from other threads go through `MainThreadInvoker`, as the list belongs to the main thread.
 * The button labels follow the list and are set anew when the top changes.
 */
#include "library/device/screens/ScreenStack.h"

#include <algorithm>
#include <string>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenshotJob.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/files/InputRecordReplay.h"

namespace vorel {

using State = LibraryScreen::State;

namespace {

ScreenStack* runningStack = nullptr;

void CheckScreen(const Ref<LibraryScreen>& screen) {
    if (!screen) throw NullError("screen stack: there is no screen to open");
}

}  // namespace

ScreenStack::ScreenStack() {
    // The newest stack becomes the running one, even if another still lives.
    runningStack = this;
}
ScreenStack::~ScreenStack() {
    StopWorker();
    // The worker hands steps to the main thread and waits for their results. A bare join here
    // could leave both waiting for each other, so it comes only after the work has ended.
    MainThreadInvoker::WaitUntil([this] { return !IsWorking(); }, 1, 0);
    if (worker) worker.Join();
    // Others may hold a screen longer than the stack lives, so none may keep a pointer to it.
    for (const Ref<LibraryScreen>& screen : screens) screen->owner = nullptr;
    // An older stack that ends late must not take away the newer one.
    if (runningStack != this) return;
    MessageDialog::Drop();
    runningStack = nullptr;
}

ScreenStack* ScreenStack::GetInstance() {
    return runningStack;
}

void ScreenStack::Push(const Ref<LibraryScreen>& screen, ChangeOn thread) {
    CheckScreen(screen);
    MainThreadInvoker::Run([&] {
        if (exiting) return;
        const LibraryScreen& pushed = *screen;
        InputRecordReplay::OnScreenPushed(typeid(pushed));
        changesOnWorker = thread == ChangeOn::Worker;

        // Must be known before the screen is erased below. A kept screen retains its state and
        // isn't entered again. The one whose hook is running isn't kept, so pushing itself makes
        // it begin anew.
        const bool isKept =
            IndexOf(screen.get()) >= 0 && screen != GetCurrent() && screen->state != State::Closed;
        std::erase(screens, screen);
        // The others are only marked, and stay listed until they have agreed to leave.
        for (const Ref<LibraryScreen>& other : screens) other->state = State::Closed;
        if (isKept) {
            screens.push_back(screen);
            repaintAll = true;
            ShowLabels(screen.get());
        } else {
            Open(nullptr, screen, false);
        }
        RestoreClientSwitch(screen);
    });
}

void ScreenStack::RestoreClientSwitch(const Ref<LibraryScreen>& screen) {
    WebResourceClient& client = WebResourceClient::GetInstance();
    // The entries hold their screens weakly, so those of ended screens are dropped here.
    std::erase_if(clientSwitches, [](const ClientSwitch& each) { return each.screen.expired(); });
    const auto known = std::ranges::find_if(
        clientSwitches, [&](const ClientSwitch& each) { return each.screen.lock() == screen; });
    // The first push notes whether the client is on, and later ones bring that back. If it was on
    // then and has been turned off since, pushing the same screen again turns it on.
    if (known == clientSwitches.end())
        clientSwitches.push_back({screen, client.IsEnabled()});
    else
        client.SetEnabled(known->enabled);
}

void ScreenStack::PostOpenChild(const LibraryScreen* parent, const Ref<LibraryScreen>& screen) {
    PostOpenRelative(parent, screen, false);
}
void ScreenStack::PostOpenRelative(const LibraryScreen* parent, const Ref<LibraryScreen>& screen,
                                   bool below) {
    CheckScreen(screen);
    MainThreadInvoker::Run([&] {
        if (!exiting) Open(parent, screen, below);
    });
}

void ScreenStack::Open(const LibraryScreen* parent, const Ref<LibraryScreen>& screen, bool below) {
    // One that is about to leave begins anew, or it would be gone at the next change.
    if (IndexOf(screen.get()) < 0 || screen->state == State::Closed) screen->state = State::Pending;
    std::erase(screens, screen);

    // Looked up after the erasing, so the index fits the list as it is now. In A, B, C with B as
    // parent, a new X gives A, B, X, C, or A, X, B, C if it goes below. Without a live, listed
    // parent it goes to the very top or bottom.
    const int32_t parentIndex = parent && parent->IsLive() ? IndexOf(parent) : -1;
    auto place = below ? screens.begin() : screens.end();
    if (parentIndex >= 0) place = screens.begin() + parentIndex + (below ? 0 : 1);
    screens.insert(place, screen);

    screen->owner = this;
    repaintAll = true;
    ShowLabels(GetTop().get());
}

void ScreenStack::PostClose(const Ref<LibraryScreen>& screen) {
    MainThreadInvoker::Run([&] {
        // A null screen stands for the top one, and on an empty stack nothing happens.
        if (!screens.empty()) Close(screen ? screen : GetTop());
    });
}

void ScreenStack::Close(const Ref<LibraryScreen>& screen) {
    screen->state = State::Closed;
    repaintAll = true;
    // The search skips the screen just marked. If no other is open, the labels stay as they are.
    LibraryScreen* next = FindTopOpen();
    if (!next) return;

    ShowLabels(next);
    // What comes to light by this takes its step still in this frame.
    const bool wasCovered = IndexOf(screen.get()) > IndexOf(next);
    if (wasCovered && next->state == State::Stepped) next->state = State::Ready;
}

LibraryScreen* ScreenStack::FindTopOpen() const {
    const auto found = std::find_if(
        screens.rbegin(), screens.rend(), [](const auto& other) { return other->state != State::Closed; });
    return found == screens.rend() ? nullptr : found->get();
}

// Taken by value: a reference into `screens` would dangle once the entry is erased. The screen
// goes at once, without being asked to leave.
void ScreenStack::Unlist(Ref<LibraryScreen> screen) {
    if (IndexOf(screen.get()) < 0) return;
    Close(screen);
    std::erase(screens, screen);
}

void ScreenStack::CloseAll() {
    for (const Ref<LibraryScreen>& screen : screens)
        if (!screen->OutlivesCloseAll()) screen->state = State::Closed;
}

void ScreenStack::CloseDownToBase() {
    const Screens open = screens;
    // Goes from the top down to index 1, so the lowest screen is never closed. The first one that
    // draws when covered ends the loop and stays, with all below it.
    for (size_t i = open.size(); i-- > 1;) {
        if (open[i]->DrawWhenCovered()) return;
        open[i]->Close();
    }
}

void ScreenStack::BringToTop(const Ref<LibraryScreen>& screen) {
    // This moves or adds the screen without touching its state, so it isn't made pending as in
    // `Open`.
    std::erase(screens, screen);
    screens.push_back(screen);
    screen->owner = this;
    ShowLabels(screen.get());
    repaintAll = true;
    labelsSettled = false;
}

void ScreenStack::SendToBottom(const Ref<LibraryScreen>& screen) {
    std::erase(screens, screen);
    screens.insert(screens.begin(), screen);
    screen->owner = this;
    ShowLabels(GetTop().get());
    repaintAll = true;
    labelsSettled = false;
}

void ScreenStack::RestartTop() {
    resumePending = true;
    DeviceCanvas* device = DeviceCanvas::GetInstance();
    if (!device) return;
    if (InputLayer* layer = device->GetInputLayer()) layer->ClearAllRegions();
    device->ReleaseInput();
}

Ref<LibraryScreen> ScreenStack::GetAt(int32_t index) const {
    if (index < 0 || index >= GetCount())
        throw IndexError("screen stack: no screen " + std::to_string(index));
    return screens[static_cast<size_t>(index)];
}

// Gives -1 for a screen that isn't listed, which callers use as a test.
int32_t ScreenStack::IndexOf(const LibraryScreen* screen) const {
    const auto found =
        std::ranges::find_if(screens, [=](const auto& listed) { return listed.get() == screen; });
    return found == screens.end() ? -1 : static_cast<int32_t>(found - screens.begin());
}

void ScreenStack::OnLabelsSet(const LibraryScreen& screen) const {
    // Closed screens still on top don't count, so the labels of the highest open one are shown.
    if (FindTopOpen() == &screen) ShowLabels(&screen);
}

void ScreenStack::ShowLabels(const LibraryScreen* screen) {
    DeviceCanvas* device = DeviceCanvas::GetInstance();
    if (!device) return;
    if (screen) {
        const auto& [first, second, third, fourth] = screen->GetCommandLabels();
        device->labels.SetCommandLabels(first, second, third, fourth);
    } else {
        device->labels.SetCommandLabels(u"", u"", nullptr, nullptr);
    }
}

}  // namespace vorel
