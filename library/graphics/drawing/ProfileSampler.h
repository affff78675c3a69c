#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "library/foundation/maths/Rect.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"

namespace vorel {

class Graphics2D;

/// The last report's line on one sample: what it took in a frame, on average.
struct ProfileReportRow {
    Text indent;  // empty: begun inside no other sample
    Text label;   // indented, with the number of calls
    Text time;    // with its unit
    Text name;
    Text milliseconds;
};

/// The report as it is to be drawn: first the bars, then the lines.
struct ProfileOverlay {
    struct Bar {
        FloatRect area;
        ColorArgb color;
    };
    struct Line {
        Text text;
        float x, y;
        int32_t anchor;
        ColorArgb color;
    };

    int32_t fontSize = 0;
    std::vector<Bar> bars;
    std::vector<Line> lines;
};

/// Measures where the time of a frame goes, for developers. Samples that begin inside others become their
/// children. Main thread only.
class ProfileSampler {
public:
    enum Mode : int32_t { InclusiveTree, ExclusiveTree, ExclusiveList };

    /// False when nothing is being recorded. `ProfileGuard` ends by itself what it begins.
    static bool Begin(const Text& name);
    static void End();
    /// Ends the innermost sample if the flag, an answer of `Begin`, is set; then clears it.
    static void EndIf(bool& isOpen);

    static void EndFrame();
    /// Makes a new report of the frames since the last one.
    static void BuildDebugReport();

    /// Draws the last report over the area. That is not measured.
    static void BuildReport(Graphics2D& g, const FloatRect& area);
    /// `scale` is the size of the letters that are wanted, 1 the smallest; they shrink until all rows fit.
    /// `measure` tells the width of a text in letters of the given size.
    static ProfileOverlay LayOutReport(const FloatRect& area, float scale,
                                       const std::function<float(const Text&, int32_t fontSize)>& measure);

    // Switches. To turn one on, or to choose a mode, starts afresh.
    static bool IsShown();
    static void SetShown(bool shown);
    static bool IsRecording();
    static void SetRecording(bool recording);
    static Mode GetMode();
    static void SetMode(Mode mode);
    /// What the overlay's key does: each mode in turn, first running, then frozen; then off.
    static void CycleMode();
    static void Reset();

    // Nothing asks for these now

    static const std::vector<ProfileReportRow>& GetReportRows();
    static void SetReportRows(std::vector<ProfileReportRow> rows);
    /// What all samples of that name took in a frame; 0 without any.
    static double GetReportedMs(const Text& name);
};

/// One sample, for as long as it lives.
class ProfileGuard {
public:
    [[nodiscard]] explicit ProfileGuard(const Text& name) : isOpen(ProfileSampler::Begin(name)) {}
    ~ProfileGuard() { ProfileSampler::EndIf(isOpen); }
    ProfileGuard(const ProfileGuard&) = delete;
    ProfileGuard& operator=(const ProfileGuard&) = delete;

private:
    bool isOpen;
};

/// Nothing is measured as long as it lives: for drawing the report itself.
class ProfilePause {
public:
    [[nodiscard]] ProfilePause();
    ~ProfilePause();
    ProfilePause(const ProfilePause&) = delete;
    ProfilePause& operator=(const ProfilePause&) = delete;

private:
    bool wasRunning;  // the innermost sample
};

}  // namespace vorel
