/*
 * Measures named, nested stretches of the program and turns them into rows for an overlay. Begin
 * and End push and pop samples on a stack and run their stopwatches; EndFrame gathers the times of
 * the frame and closes what is still open. BuildDebugReport averages over the frames since the
 * last report and starts counting anew, and the overlay is laid out from those rows alone.
 * Everything shares one static state without a lock, and the mode decides whether samples nest and
 * whether an outer one runs on during an inner one.
 */
#include "library/graphics/drawing/ProfileSampler.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "engine/program/Clock.h"
#include "library/foundation/maths/Anchor.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/RuntimeInfo.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/storage/files/NumberText.h"

namespace vorel {
namespace {

/// Adds up the time between its starts and stops.
class Stopwatch {
public:
    void Start() {
        // Starting a running watch must not move its beginning, or the time so far would be lost.
        if (!running) since = engine::Clock::SteadyNanoseconds();
        running = true;
    }
    void Stop() {
        // Counting has to come before the flag is cleared, since a stopped watch counts nothing.
        Count();
        running = false;
    }
    bool IsRunning() const { return running; }
    /// What was measured since the last call; it goes on as it was.
    int64_t Take() {
        Count();
        return std::exchange(nanoseconds, 0);
    }

private:
    void Count() {
        if (!running) return;
        const int64_t now = engine::Clock::SteadyNanoseconds();
        nanoseconds += now - since;
        // Moves the beginning along, so that a watch read while it runs doesn't count the same
        // time twice.
        since = now;
    }

    int64_t nanoseconds = 0;
    int64_t since = 0;
    bool running = false;
};

struct ProfileSample;
using Samples = std::vector<std::unique_ptr<ProfileSample>>;  // few: in the order of their first calls

// Lives behind a unique_ptr, so its address stays the same when the list around it grows; the open
// stack relies on that.
struct ProfileSample {
    Text name;
    int32_t depth = 0;
    Samples children;

    // Since the last report
    Stopwatch stopwatch;
    int64_t totalNanoseconds = 0;
    int32_t calls = 0;
    int32_t frames = 0;
};

struct SamplerState {
    Samples rootSamples;
    // Points into the tree of `rootSamples` without owning anything, so it must be emptied
    // whenever the samples are destroyed.
    std::vector<ProfileSample*> openStack;  // the innermost last
    std::vector<ProfileReportRow> reportRows;
    bool shown = false;
    bool recording = false;
    bool paused = false;
    ProfileSampler::Mode mode = ProfileSampler::InclusiveTree;
};

SamplerState& GetState() {
    static SamplerState state;
    return state;
}

// Names are unique only within one list, so the same name under two parents gives two samples,
// each with its own times.
ProfileSample& FindOrAdd(Samples& samples, const Text& name, int32_t depth) {
    const auto found = std::find_if(
        samples.begin(), samples.end(), [&](const auto& sample) { return sample->name == name; });
    if (found != samples.end()) return **found;

    samples.push_back(std::make_unique<ProfileSample>());
    samples.back()->name = name;
    samples.back()->depth = depth;
    return *samples.back();
}

void Collect(const Samples& samples) {
    for (const auto& sample : samples) {
        sample->stopwatch.Stop();
        sample->totalNanoseconds += sample->stopwatch.Take();
        // Also counts frames in which the sample wasn't called, so that the averages are per frame
        // and not per frame with a call.
        ++sample->frames;
        Collect(sample->children);
    }
}

ProfileReportRow MakeRow(const ProfileSample& sample, int64_t callsPerFrame, double milliseconds) {
    ProfileReportRow row;
    row.indent = u"";
    // Two blanks for each level: a sample at depth 2 with 3 calls gets the label "    name (3)".
    for (int32_t i = 0; i < sample.depth; ++i) row.indent += u"  ";
    row.name = sample.name;
    row.label = row.indent + sample.name + u" (" + BoxedLong::ToText(callsPerFrame) + u")";
    row.milliseconds = NumberText::FormatFixed(milliseconds, 3, 2);
    row.time = row.milliseconds + u" ms";
    return row;
}

/// Adds what is worth a row, and starts to count anew.
void Report(const Samples& samples, bool parentWasCalled, std::vector<ProfileReportRow>& rows) {
    for (const auto& sample : samples) {
        // A sample below one that had no calls gets no row, whatever it measured itself.
        const bool wasCalled = parentWasCalled && sample->calls > 0;
        sample->totalNanoseconds += sample->stopwatch.Take();
        // The frame count is 0 until `EndFrame` has run once, and the divisions below need it.
        if (wasCalled && sample->frames > 0) {
            // Rounds down: 25 calls in 10 frames give 2, and 5 calls give 0. A sample with 0 here
            // still gets a row if it takes at least 1 ms per frame, such as 30,000,000 ns in 10
            // frames, which is 3 ms.
            const int32_t callsPerFrame = sample->calls / sample->frames;
            const double milliseconds = static_cast<double>(sample->totalNanoseconds / sample->frames) / 1e6;
            if (callsPerFrame > 0 || milliseconds >= 1)
                rows.push_back(MakeRow(*sample, callsPerFrame, milliseconds));
        }
        // Done for samples without a row too; otherwise their old counts would run into the next
        // report.
        sample->totalNanoseconds = 0;
        sample->calls = sample->frames = 0;
        Report(sample->children, wasCalled, rows);
    }
}

Text InKilobytes(int64_t bytes) {
    return BoxedLong::ToText(bytes / 1024) + u" KB";
}

}  // namespace

// Returns true only if a sample was opened, and only then is there one for the caller to end.
bool ProfileSampler::Begin(const Text& name) {
    SamplerState& state = GetState();
    if (!state.recording || state.paused) return false;

    ProfileSample* const outer = state.openStack.empty() ? nullptr : state.openStack.back();
    // The exclusive list ignores nesting and keeps one sample per name at the root, wherever it is
    // called from.
    const bool isChild = outer && state.mode != ExclusiveList;
    ProfileSample& sample =
        isChild ? FindOrAdd(outer->children, name, outer->depth + 1) : FindOrAdd(state.rootSamples, name, 0);
    // The outer watch must stop before the inner one starts. In the exclusive list a function that
    // calls itself finds the same sample again, and the other order would leave it stopped.
    if (outer && state.mode != InclusiveTree) outer->stopwatch.Stop();
    sample.stopwatch.Start();
    ++sample.calls;
    state.openStack.push_back(&sample);
    return true;
}

void ProfileSampler::End() {
    SamplerState& state = GetState();
    // The stack can be empty although something was begun, because `EndFrame` and `Reset` clear it
    // in between.
    if (!state.recording || state.paused || state.openStack.empty()) return;

    state.openStack.back()->stopwatch.Stop();
    state.openStack.pop_back();
    // The counterpart of the stop in `Begin`: the outer sample goes on from here, without the time
    // of the inner one.
    if (state.mode != InclusiveTree && !state.openStack.empty()) state.openStack.back()->stopwatch.Start();
}

void ProfileSampler::EndIf(bool& isOpen) {
    // Clears the flag first, so a second call with the same flag ends nothing more.
    if (std::exchange(isOpen, false)) End();
}

void ProfileSampler::EndFrame() {
    SamplerState& state = GetState();
    if (!state.recording) return;
    // Stops the watches of samples that are still open, which is why the stack is emptied
    // afterwards. Their time up to now belongs to this frame.
    Collect(state.rootSamples);
    state.openStack.clear();
}

void ProfileSampler::BuildDebugReport() {
    SamplerState& state = GetState();
    if (!state.recording) return;
    state.reportRows.clear();
    Report(state.rootSamples, true, state.reportRows);
}

const std::vector<ProfileReportRow>& ProfileSampler::GetReportRows() {
    return GetState().reportRows;
}

void ProfileSampler::SetReportRows(std::vector<ProfileReportRow> rows) {
    GetState().reportRows = std::move(rows);
}

// Adds up rows because a tree can show one name under several parents. It reads the formatted
// text, so the sum has only the precision of the display, and it is 0 if no row has the name.
double ProfileSampler::GetReportedMs(const Text& name) {
    double sum = 0;
    for (const ProfileReportRow& row : GetState().reportRows) {
        if (row.name == name) sum += BoxedDouble::Parse(row.milliseconds);
    }
    return sum;
}

void ProfileSampler::BuildReport(Graphics2D& g, const FloatRect& area) {
    // Keeps the measuring and drawing of the overlay out of the samples it shows.
    const ProfilePause pause;
    const ProfileOverlay overlay =
        LayOutReport(area, Display::GetLayoutScale() / 100, [&](const Text& text, int32_t size) {
            const DrawingGuard font = g.PushFontSize(size);
            return g.StringWidthFloat(text);
        });
    // Bars come before the lines, or they would cover the text.
    for (const ProfileOverlay::Bar& bar : overlay.bars)
        g.FillRectColored(bar.area.x, bar.area.y, bar.area.width, bar.area.height, bar.color);
    const DrawingGuard font = g.PushFontSize(overlay.fontSize);
    for (const ProfileOverlay::Line& line : overlay.lines)
        g.DrawStringColored(line.text, line.x, line.y, line.anchor, line.color);
}

ProfileOverlay ProfileSampler::LayOutReport(
    const FloatRect& area, float scale, const std::function<float(const Text&, int32_t fontSize)>& measure) {
    constexpr float Margin = 10, ValueMargin = 30;
    const SamplerState& state = GetState();
    const std::vector<ProfileReportRow>& rows = state.reportRows;

    // Each line takes up to 10 units, 9 for the font and 1 for the gap, and one line is added for
    // the head, which also keeps the divisor above 0. With scale 2, height 300 and 19 rows, 300 /
    // 200 = 1.5 wins: font size 13, gap 1, and 20 lines of 14 fit.
    const float fitting = std::min(scale, area.height / (static_cast<float>(rows.size() + 1) * 10));
    ProfileOverlay overlay;
    overlay.fontSize = static_cast<int32_t>(fitting * 9);
    const int32_t gap = static_cast<int32_t>(fitting);
    const float lineStep = static_cast<float>(overlay.fontSize + gap);

    float labelWidth = 0;
    for (const ProfileReportRow& row : rows)
        labelWidth = std::max(labelWidth, measure(row.label, overlay.fontSize));
    const float valueRoom = measure(u"000.00 ms", overlay.fontSize);
    // The times stand to the right of the widest label, but never so far that they leave the
    // width. With width 400 and room 60, labels of 200 give 230, while labels of 350 are held to
    // 310 + 30 = 340.
    const float valueX = std::min(area.width - valueRoom - ValueMargin, labelWidth) + ValueMargin;

    overlay.bars.push_back({area, ColorArgb(0, 0, 0, 128)});
    float y = area.y + 1;
    const Text mode = BoxedInt::ToText(state.mode);
    overlay.lines.push_back(
        {state.recording ? mode : mode + u" (paused)", Margin, y, Anchor::LeftTop, ColorArgb(255, 128, 255)});
    overlay.lines.push_back(
        {InKilobytes(RuntimeInfo::GetFreeMemory()) + u" / " + InKilobytes(RuntimeInfo::GetTotalMemory()),
         area.Right(),
         y,
         Anchor::Right | Anchor::Top,
         ColorArgb(255, 255, 255)});

    const ColorArgb grey = state.recording ? ColorArgb(255, 255, 255) : ColorArgb(230, 230, 230);
    // The mode is the index, so a further mode needs a further colour here.
    const ColorArgb rootColors[] = {ColorArgb(0, 255, 255), ColorArgb(255, 255, 0), grey};
    // Whole-number division keeps the bars on whole steps: a gap of 3 gives 1 above and 1 below.
    const float halfGap = static_cast<float>(gap / 2);
    for (size_t i = 0; i < rows.size(); ++i) {
        y += lineStep;
        if (i % 2 == 0) {
            const float height = static_cast<float>(overlay.fontSize) + 2 * halfGap;
            overlay.bars.push_back({{area.x, y - halfGap, area.width, height}, ColorArgb(0, 0, 0, 64)});
        }
        const ColorArgb color = rows[i].indent.IsEmpty() ? rootColors[state.mode] : grey;
        overlay.lines.push_back({rows[i].label, Margin, y, Anchor::LeftTop, color});
        overlay.lines.push_back({rows[i].time, valueX, y, Anchor::LeftTop, color});
    }
    return overlay;
}

bool ProfileSampler::IsShown() {
    return GetState().shown;
}
void ProfileSampler::SetShown(bool shown) {
    GetState().shown = shown;
    if (shown) Reset();
}

bool ProfileSampler::IsRecording() {
    return GetState().recording;
}
void ProfileSampler::SetRecording(bool recording) {
    GetState().recording = recording;
    // Only starting clears the data. After a stop the last rows remain, so they can be read at
    // leisure.
    if (recording) Reset();
}

ProfileSampler::Mode ProfileSampler::GetMode() {
    return GetState().mode;
}
void ProfileSampler::SetMode(Mode mode) {
    GetState().mode = mode;
    // Samples gathered in one mode mean something else in another, in nesting as well as in time,
    // so they can't be carried over.
    Reset();
}

// Each call goes one step on: inclusive tree, stopped, exclusive tree, stopped, exclusive list,
// stopped, hidden. Every mode is thus followed by a halt with its rows still shown, and the
// seventh call is back at the start.
void ProfileSampler::CycleMode() {
    if (!IsShown()) {
        SetShown(true);
        SetRecording(true);
        SetMode(InclusiveTree);
    } else if (IsRecording()) {
        SetRecording(false);
    } else if (GetMode() == ExclusiveList) {
        SetShown(false);
        SetMode(InclusiveTree);
    } else {
        SetRecording(true);
        SetMode(GetMode() == InclusiveTree ? ExclusiveTree : ExclusiveList);
    }
}

void ProfileSampler::Reset() {
    SamplerState& state = GetState();
    // The stack goes together with the samples it points to; a later `End` then finds it empty and
    // does nothing.
    state.openStack.clear();
    state.rootSamples.clear();
    state.reportRows.clear();
}

ProfilePause::ProfilePause() {
    SamplerState& state = GetState();
    // Remembers whether the innermost watch was running, so that the destructor doesn't start one
    // that had been stopped before.
    wasRunning = !state.openStack.empty() && state.openStack.back()->stopwatch.IsRunning();
    if (wasRunning) state.openStack.back()->stopwatch.Stop();
    state.paused = true;
}
ProfilePause::~ProfilePause() {
    SamplerState& state = GetState();
    state.paused = false;
    // The stack is looked at again because a reset or the end of a frame during the pause may have
    // emptied it.
    if (wasRunning && !state.openStack.empty()) state.openStack.back()->stopwatch.Start();
}

}  // namespace vorel
