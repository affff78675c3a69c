/*
 * Gives tests a whole device without a player: a window hidden by default, a clock moved by hand,
 * a stack with one screen and a layer with one view. Events of the system are taken up in Frame,
 * which runs the host's callbacks. ShowFrames adds the pointer's pass and the drawing. What
 * arrives is noted by the view and the screen, where the test reads it.
 */
#pragma once

#include <SDL.h>
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/program/Application.h"
#include "engine/program/Clock.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pad/PadInput.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/storage/files/PrefsStore.h"
#include "tests/SystemEvents.h"

namespace vorel {

/// Notes the pointer's changes: "press 10:20, drag 30:20".
class SampleView : public InputEvents {
public:
    void DrawContent(Graphics2D& g) override {
        if (draw) draw(g);
    }
    void HandleEvent(const InputEvent& event) override { events.push_back(event.ToString()); }
    void OnKeyCode(int32_t code, bool /*flag*/) override { keyCodes.push_back(code); }
    WheelUse GetWheelUse() const override { return wheelUse; }
    void ReceivePointerSample(const PointerSample& sample) override {
        // The usual handling comes first, so that noting a sample does not replace it and events
        // still follow from it.
        InputEvents::ReceivePointerSample(sample);
        static const char* const names[] = {"press", "release", "drag", "cancel", "", "added", "removed"};
        if (!samples.empty()) samples += ", ";
        samples += names[sample.kind & 7];
        if (sample.byRightButton) samples += " right";
        for (const PointerTouch& touch : sample.touches)
            samples +=
                " " + std::to_string(std::lround(touch.x)) + ":" + std::to_string(std::lround(touch.y));
    }
    // Empties the notes as well, so the next call returns what came since this one.
    std::string TakeSamples() { return std::exchange(samples, {}); }

    std::function<void(Graphics2D&)> draw;
    std::vector<Text> events;
    std::vector<int32_t> keyCodes;
    WheelUse wheelUse = WheelUse::AsScreensNeed;

private:
    std::string samples;
};

class ListeningScreen : public LibraryScreen {
public:
    ListeningScreen() : LibraryScreen(1) {}
    bool OnBackKey() override {
        ++backKeys;
        return true;
    }
    bool OnAppEvent(const AppEvent& event) override {
        openedPage = event.address;
        return true;
    }
    // Null until a test sets a taker.
    KeyTaker FindKeyTaker(bool /*isOnTop*/) override { return {taker}; }

    int backKeys = 0;
    Text openedPage;
    KeyHistory* taker = nullptr;
};

/// A device with a window, fed with events of the system. Each frame runs as the host and the stack run it.
class Device : public testing::Test, protected SystemEvents, private engine::Host {
protected:
    explicit Device(const engine::Window::Options& window = {.visible = false}) : application(window) {
        // View and screen are in place before the application starts, so the first frame already
        // runs with them.
        layer.AddView(view);
        device.SetInputLayer(&layer);
        stack.Push(screen);
        stack.ProcessChanges();
        application.SetFrameRate(0);
        application.Start(*this);
        Frame();
    }
    ~Device() override {
        // The pad's state is static and stored preferences outlast the fixture, so both are
        // cleared for the next test.
        PadInput::Shutdown();
        application.End();
        PrefsStore::DeleteAll();
    }

    void Frame(int count = 1) {
        while (count-- > 0) {
            // Time passes here alone, 50 to a frame, which makes waiting times and repeats the
            // same in each run.
            clock.Advance(50);
            application.StepFrame();
        }
    }

    /// With the pointer's pass, and with the views drawn. The first two passes of a screen drop all events.
    void ShowFrames(int count) {
        while (count-- > 0) {
            Frame();
            // The pointer is matched with the regions of the previous drawing, so it is polled
            // before they are cleared. Drawing then registers them anew.
            layer.Poll();
            layer.ClearAllRegions();
            layer.BeginDraw();
            const DeviceDrawing g = device.BeginScreenDraw();
            layer.Draw(*g);
            layer.EndDraw(*g);
        }
    }
    void Click(uint8_t button, int x, int y) {
        // Press and release get two passes each, so that they are not seen as one change.
        for (const bool down : {true, false}) {
            Mouse(button, down, x, y);
            ShowFrames(2);
        }
    }

    // It is handed to nobody and works by existing. As the first member it is there before the
    // application is made and goes after it.
    engine::ManualClock clock{1'000'000};
    engine::Application application;
    ScreenStack stack;
    DeviceCanvas device;
    InputLayer layer;
    const Ref<SampleView> view = MakeRef<SampleView>();
    const Ref<ListeningScreen> screen = MakeRef<ListeningScreen>();

private:
    void OnUpdate() override {
        PadInput::Update();
        KeyPoll::Poll();
        device.PollPadButtons();
    }
    void OnTouch() override { device.touches.HandleTouches(); }
};

}  // namespace vorel
