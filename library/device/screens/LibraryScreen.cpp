/*
 * Passes a screen's requests on to the stack that owns it; without an owner, opening, closing and
 * labelling do nothing.
 */
#include "library/device/screens/LibraryScreen.h"

#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"

namespace vorel {

bool LibraryScreen::DrawWhenCovered() const {
    return !GameConfig::DrawOnlyVisibleScreens;
}

void LibraryScreen::SetCommandLabels(const Text& first, const Text& second, const Text& third,
                                     const Text& fourth) {
    if (!IsOpen()) return;
    // The lambda refers to the caller's arguments, so this call has to wait until it has run.
    MainThreadInvoker::Run([&] {
        commandLabels = {first, second, third, fourth};
        owner->OnLabelsSet(*this);
    });
}

void LibraryScreen::OpenChild(const Ref<LibraryScreen>& child) {
    if (owner) owner->PostOpenChild(this, child);
}
void LibraryScreen::Close() {
    if (owner) owner->PostClose(shared_from_this());
}

bool LibraryScreen::IsLive() const {
    // Read once: another thread may ask while the state moves on, and three separate reads could
    // miss every live state.
    const State now = state;
    return now == State::Ready || now == State::Running || now == State::Stepped;
}

void LibraryScreen::SetRates(int32_t newFrameRate, int32_t newStepRate, bool newCatchUp) {
    frameRate = newFrameRate;
    // `SetRates(30, -1, false)` gives 30 for both, which is one step a frame.
    stepRate = newStepRate == -1 ? newFrameRate : newStepRate;
    catchUp = newCatchUp;
}

}  // namespace vorel
