/*
 * Turns gestures of a player into system events and steps the application frame by frame, so that
 * a test decides when time passes. Each gesture sends its press, runs frames, sends its release
 * and lets some more frames settle. Frame is the one place where the clock moves, and the other
 * methods reach it to let the program react. Regions are looked up in the views of the running
 * canvas, which gives tests places to click.
 */
#include "tests/PlayedProgram.h"

#include <chrono>
#include <string>

#include "engine/program/Error.h"
#include "engine/program/Thread.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/device/pointer/InputLayer.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/host/AppHost.h"
#include "library/sound/SoundChannelManager.h"
#include "tests/Patience.h"

using vorel::IntPair;

namespace {

constexpr int64_t StartTime = 1'718'150'400'000;  // a Wednesday in June 2024
constexpr int FrameMs = 50, SettlingFrames = 5;

}  // namespace

PlayedProgram::PlayedProgram(engine::Size size, Frames frames)
    : clock(StartTime), application({.size = size, .visible = frames == Frames::Painted}) {
    EndPatiently();
}

// These limits are static, so they stay in force after this program is gone.
void PlayedProgram::EndPatiently() {
    using vorel::AppHost;
    AppHost::threadsPatience = AppHost::lastPatience = std::chrono::milliseconds(Patience);
}

void PlayedProgram::Start(engine::Host& host) {
    vorel::MessageDialog::Drop();  // what another test left to be shown
    application.Start(host);
}

void PlayedProgram::End() {
    // The program may have ended by itself already. What follows is state outside the application,
    // which would otherwise pass to the next test.
    if (application.IsRunning()) application.End();
    vorel::SoundChannelManager::Shutdown();
    vorel::MainThreadInvoker::Restore();
    engine::Thread::Restore();
}

void PlayedProgram::Frame(int count) {
    while (count-- > 0) {
        // The clock moves first, so the frame already sees the new time.
        clock.Advance(FrameMs);
        application.StepFrame();
    }
}

bool PlayedProgram::FrameUntil(const std::function<bool()>& condition, int mostFrames) {
    while (!condition()) {
        // The condition is checked before each frame and once after the last: a limit of 2 means
        // up to three checks, and 0 a single one without a frame. The limit must not be negative,
        // as only 0 ends the loop.
        if (mostFrames-- == 0) return false;
        Frame();
    }
    return true;
}

void PlayedProgram::Tap(SDL_Keycode key) {
    Key(key, true);
    // Press and release fall into different frames. With the settling frames a tap takes 6 frames,
    // or 300 ms of the program's time.
    Frame();
    Key(key, false);
    Frame(SettlingFrames);
}

void PlayedProgram::TapPad(uint8_t button) {
    Pad(button, true);
    Frame();
    Pad(button, false);
    Frame(SettlingFrames);
}

void PlayedProgram::Click(IntPair place, uint8_t button) {
    Mouse(button, true, place.x, place.y);
    Frame(2);
    Mouse(button, false, place.x, place.y);
    Frame(SettlingFrames);
}

void PlayedProgram::Drag(IntPair from, IntPair to, int frames) {
    Mouse(SDL_BUTTON_LEFT, true, from.x, from.y);
    Frame(2);
    for (int frame = 1; frame <= frames; ++frame) {
        // Multiplying before dividing makes the last step land exactly on the target: from 10 to
        // 20 in 4 frames gives 12, 15, 17, 20. With 0 frames the pointer isn't moved before the
        // release.
        MoveMouse(from.x + (to.x - from.x) * frame / frames, from.y + (to.y - from.y) * frame / frames);
        Frame();
    }
    Mouse(SDL_BUTTON_LEFT, false, to.x, to.y);
    Frame(SettlingFrames);
}

void PlayedProgram::Touch(IntPair place) {
    const auto [width, height] = application.GetWindow().GetSize();
    // Finger events take fractions of the window, not pixels: 120 of 240 is 0.5.
    const float x = static_cast<float>(place.x) / static_cast<float>(width);
    const float y = static_cast<float>(place.y) / static_cast<float>(height);
    Finger(SDL_FINGERDOWN, 1, x, y);
    Frame(2);
    Finger(SDL_FINGERUP, 1, x, y);
    Frame(SettlingFrames);
}

void PlayedProgram::Resize(engine::Size size) {
    application.GetWindow().SetSize(size);
    Frame(SettlingFrames);
}

vorel::Ref<vorel::InputEventRecord> PlayedProgram::FindRegion(int32_t type, int32_t value) {
    for (const auto& view : vorel::DeviceCanvas::GetInstance()->GetInputLayer()->GetViews())
        if (auto region = view->FindActiveRegion(type, value)) return region;
    return nullptr;
}

IntPair PlayedProgram::PlaceOf(int32_t type, int32_t value) {
    const auto region = FindRegion(type, value);
    if (!region) throw engine::Error("no region " + std::to_string(type) + ":" + std::to_string(value));
    // A region is measured in its owner's layout, so its middle must be converted before it can
    // serve as a place to click.
    return region->owner->LayoutToScreen(region->x + region->w / 2, region->y + region->h / 2);
}

void PlayedProgram::SavePicture(const std::filesystem::path& file) {
    // The request applies to the next frame, so it must come before that frame runs.
    application.SaveNextFrame(file);
    Frame();
}
