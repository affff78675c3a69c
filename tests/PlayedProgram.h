#pragma once

#include <SDL.h>

#include <cstdint>
#include <filesystem>
#include <functional>

#include "engine/program/Application.h"
#include "engine/program/Clock.h"
#include "library/device/pointer/InputEvent.h"
#include "library/foundation/maths/Vectors.h"
#include "tests/SystemEvents.h"

/// A program that is played from outside, by the system's events, on a clock that moves only with its frames.
/// Places are pixels of the window.
///
/// A derived class holds the application itself: it calls `Start` when that is made, and `End` before it
/// goes.
class PlayedProgram : public SystemEvents {
public:
    /// `Recorded` frames need no OpenGL and are much faster, but have no pixels.
    enum class Frames { Recorded, Painted };

    /// Gives the threads of a program that ends as long as tests wait, which is more than a player would.
    static void EndPatiently();

    void Frame(int count = 1);
    /// False: it doesn't hold within so many frames.
    bool FrameUntil(const std::function<bool()>& condition, int mostFrames);

    // Each leaves the program a few frames to act on it
    void Tap(SDL_Keycode key);
    void TapPad(uint8_t button);
    void Click(vorel::IntPair place, uint8_t button = SDL_BUTTON_LEFT);
    void Drag(vorel::IntPair from, vorel::IntPair to, int frames = 4);
    void Touch(vorel::IntPair place);
    void Resize(engine::Size size);

    /// Of any view, as the last frame has left them. Null: there is none.
    static vorel::Ref<vorel::InputEventRecord> FindRegion(int32_t type, int32_t value);
    /// The middle of that region; raises an error when there is none.
    static vorel::IntPair PlaceOf(int32_t type, int32_t value);

    /// Runs a frame, and writes it as a PNG.
    void SavePicture(const std::filesystem::path& file);

protected:
    PlayedProgram(engine::Size size, Frames frames);
    ~PlayedProgram() = default;

    void Start(engine::Host& host);
    void End();

    engine::ManualClock clock;
    engine::Application application;
};
