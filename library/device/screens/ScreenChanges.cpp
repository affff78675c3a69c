#include <algorithm>
#include <typeinfo>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/ScopedValue.h"

namespace vorel {

using State = LibraryScreen::State;

namespace {

Text Describe(const LibraryScreen& screen) {
    return u"the screen " + DebugLog::GetShortTypeName(typeid(screen));
}

/// The next screen must not see what was pressed for the last one.
void ForgetInput() {
    DeviceCanvas* device = DeviceCanvas::GetInstance();
    if (!device) return;
    if (InputLayer* layer = device->GetInputLayer()) {
        for (const Ref<InputEvents>& view : layer->GetViews())
            if (view->AcceptsActiveRegion()) view->ClearActiveRegions();
    }
    device->ReleaseInput();
}

}  // namespace

bool ScreenStack::HasPendingChanges() const {
    return std::ranges::any_of(screens, [](const auto& screen) {
        return screen->state == State::Closed || screen->state == State::Pending;
    });
}

void ScreenStack::ProcessChanges() {
    if (changing || IsWorking()) return;
    if (worker) {
        worker.Join();
        worker = {};
        ShowLabels(GetTop().get());
        if (workerFailure) std::rethrow_exception(std::exchange(workerFailure, nullptr));
    }
    const bool useWorker = std::exchange(changesOnWorker, false);
    if (!HasPendingChanges()) return;
    if (!useWorker) {
        const ScopedValue mark(changing, true);
        ApplyChanges();
        return;
    }

    loadingStart = 0;
    worker = ThreadWrapper([this] {
        try {
            ApplyChanges();
        } catch (const std::exception&) {
            workerFailure = std::current_exception();
        }
    });
    worker.Start();
}

void ScreenStack::StopWorker() {
    if (IsWorking()) worker.Interrupt();
}

/// Runs on the main thread or on the worker. Only the screens' own hooks run there: the stack itself belongs
/// to the main thread.
void ScreenStack::ApplyChanges() {
    for (const State from : {State::Closed, State::Pending}) {
        Screens asked;
        bool hasChanged = false;
        const auto findNext = [&] {
            const Ref<LibraryScreen> next = FindChanged(from, asked);
            if (next) asked.push_back(next);
            return next != nullptr;
        };
        while (MainThreadInvoker::RunWithResult(findNext))
            if (Change(asked.back(), from == State::Closed ? Phase::Leave : Phase::Enter)) hasChanged = true;
        MainThreadInvoker::Run([&] {
            asked.clear();  // may end those that have left
            if (hasChanged) ForgetInput();
        });
    }
}

/// The next screen that was not yet asked: closed ones from the top down, new ones from the bottom up. Hooks
/// change the list between two calls.
Ref<LibraryScreen> ScreenStack::FindChanged(State from, const Screens& asked) const {
    const auto isNext = [&](const Ref<LibraryScreen>& screen) {
        return screen->state == from && std::ranges::find(asked, screen) == asked.end();
    };
    if (from == State::Closed) {
        const auto next = std::find_if(screens.rbegin(), screens.rend(), isNext);
        return next == screens.rend() ? nullptr : *next;
    }
    const auto next = std::ranges::find_if(screens, isNext);
    return next == screens.end() ? nullptr : *next;
}

/// False: the screen wants to be asked again.
bool ScreenStack::Change(const Ref<LibraryScreen>& screen, Phase phase) {
    Ref<LibraryScreen> outer;
    MainThreadInvoker::Run([&] { outer = std::exchange(current, screen); });
    bool answer = false;
    std::exception_ptr failure;
    try {
        answer = CallScreen(*screen, phase);
    } catch (const std::exception& error) {
        answer = phase == Phase::Leave;  // or it would never go
        if (!answer) failure = std::current_exception();
        PlatformFacade::LogOnMainThread(Describe(*screen) + u" failed: " + Text::FromUtf8(error.what()));
    }

    MainThreadInvoker::Run([&] {
        current = std::move(outer);
        if (!answer && !failure) {
            ReportRefusal(*screen, phase);
        } else if (phase == Phase::Leave) {
            if (screen->state == State::Closed) std::erase(screens, screen);
        } else if (screen->state == State::Pending) {
            screen->state = failure ? State::Closed : State::Ready;
        }
        // Without any other screen the player would look at nothing.
        const bool othersGoOn =
            std::ranges::any_of(screens, [](const auto& other) { return other->state != State::Closed; });
        if (othersGoOn) failure = nullptr;
    });
    if (failure) std::rethrow_exception(failure);
    return answer;
}

void ScreenStack::ReportRefusal(const LibraryScreen& screen, Phase phase) {
    if (std::exchange(refusalReported, true)) return;
    const bool isLeaving = phase == Phase::Leave;
    PlatformFacade::LogOnMainThread(Describe(screen) +
                                    Text(isLeaving ? u" doesn't want to leave yet" : u" isn't ready yet"));
}

/// True: the host ends the program, and no screen is left.
bool ScreenStack::DropScreensAtExit() {
    if (!RunningProgram::IsExiting()) return false;
    StopWorker();
    const Screens dropped = std::exchange(screens, {});  // their ends see an empty stack
    return true;
}

}  // namespace vorel
