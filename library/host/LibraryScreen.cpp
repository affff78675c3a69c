/*
 * Holds the few parts of a screen that aren't inline: its defaults for drawing, the test for being
 * live and its rates.
 */
#include "library/host/LibraryScreen.h"

#include "library/foundation/GameConfig.h"

namespace vorel {

LibraryScreen::LibraryScreen(int32_t id) : id(id) {}
LibraryScreen::~LibraryScreen() = default;

bool LibraryScreen::DrawWhenCovered() const {
    return !GameConfig::DrawPassOption;
}

bool LibraryScreen::IsLive() const {
    return state == State::Ready || state == State::Running || state == State::Stepped;
}

void LibraryScreen::SetRates(int32_t newFrameRate, int32_t newStepRate, bool newCatchUp) {
    frameRate = newFrameRate;
    // Rates of 30 and -1 become 30 and 30; -1 and -1 leave both to the stack.
    stepRate = newStepRate == -1 ? newFrameRate : newStepRate;
    catchUp = newCatchUp;
}

}  // namespace vorel
