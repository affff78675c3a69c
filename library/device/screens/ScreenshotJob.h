#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

#include "library/device/screens/ScreenStack.h"
#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class ImageTexture;

/// Takes pictures of the running program, one after another. As long as it lives the screens stand still, and
/// the window is without the bar of buttons, and usually full screen.
class ScreenshotJob {
public:
    ScreenshotJob(ScreenStack& stack, Ref<InputEvents> area, const Array<Text>& steps,
                  ScreenshotReport report, ScreenshotOptions options);
    ~ScreenshotJob();
    ScreenshotJob(const ScreenshotJob&) = delete;
    ScreenshotJob& operator=(const ScreenshotJob&) = delete;

    /// Once a frame. False: it is over, perhaps too early, which is logged.
    bool Advance();
    const ScreenshotReport& GetReport() const { return report; }
    Array<Text> GetFiles() const { return Array<Text>::Of(files); }

    // Files for the player. Any thread.

    /// Keeps an encoded picture in the folder for screenshots, where each language but the base language has
    /// a folder of its own, and returns the file. A name without " - " gets the time before it; "{time}"
    /// stands for the time too. Null: this is no desktop, and nothing is kept.
    static Text Save(const Text& fileName, const Bytes& bytes);
    static Text SavePlain(const Text& fileName, const Bytes& bytes);  // the same for all languages

private:
    struct Picture {
        int32_t width = 0, height = 0;  // 0: that of the view, in its units
        Text addition = u"";            // to the name
    };
    static Picture Parse(const Text& step);

    void Begin(const Picture& wanted);
    bool HasFrame() const;
    void Keep(const Picture& wanted);
    Ref<ImageTexture> Fit(const Ref<ImageTexture>& window, const Picture& wanted) const;

    ScreenStack& stack;
    const Ref<InputEvents> area;
    const Array<Text> steps;
    const ScreenshotReport report;
    const ScreenshotOptions options;
    std::vector<Text> files;

    const std::filesystem::path frameFile;  // where the engine writes what the window shows
    int32_t step = 0;
    int32_t frame = 0;         // of this step
    int64_t captureStart = 0;  // steady milliseconds

    const bool wasSuspended, wasFullScreen, hadButtonBar;
};

}  // namespace vorel
