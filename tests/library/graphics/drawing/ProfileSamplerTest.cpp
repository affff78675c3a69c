/*
 * Checks how ProfileSampler turns nested samples into a report and lays that out as an overlay. A
 * ProfileGuard measures from its creation to the end of its scope, EndFrame closes a frame, and
 * BuildDebugReport makes rows from the frames since the last report. Time comes from a manual
 * clock, so the figures are exact. Recording and mode are static, and the fixture sets them back
 * after each test.
 */
#include <gtest/gtest.h>

#include <vector>

#include "engine/program/Clock.h"
#include "library/graphics/drawing/ProfileSampler.h"

namespace vorel {
namespace {

class ProfileSamplerTest : public testing::Test {
protected:
    ProfileSamplerTest() { ProfileSampler::SetRecording(true); }
    ~ProfileSamplerTest() override {
        // The sampler is static, so recording and mode would otherwise carry over into the next
        // test. This runs before the clock is destroyed.
        ProfileSampler::SetRecording(false);
        ProfileSampler::SetMode(ProfileSampler::InclusiveTree);
    }

    /// "draw" takes 4 ms, and "text" inside it 3 ms in each of two calls.
    void PlayFrame() {
        {
            const ProfileGuard draw(u"draw");
            clock.Advance(4);
            for (int i = 0; i < 2; ++i) {
                const ProfileGuard text(u"text");
                clock.Advance(3);
            }
        }
        // This time lies outside any sample and must not turn up in a row.
        clock.Advance(6);
        ProfileSampler::EndFrame();
    }

    engine::ManualClock clock{0};
};

TEST_F(ProfileSamplerTest, ReportsTheAverageFrameInEveryMode) {
    const struct {
        ProfileSampler::Mode mode;
        // With what is inside it, "draw" takes 4 + 2 * 3 = 10 ms; on its own, 4. "text" has
        // nothing inside and takes 6 in each mode.
        double drawMs;
        const char16_t* textIndent;
    } cases[] = {
        {ProfileSampler::InclusiveTree, 10, u"  "},
        {ProfileSampler::ExclusiveTree, 4, u"  "},
        {ProfileSampler::ExclusiveList, 4, u""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.mode);
        ProfileSampler::SetMode(c.mode);
        for (int second = 0; second < 2; ++second) {
            // Five equal frames must report the figures of one; a sum would give 50 ms for "draw".
            for (int i = 0; i < 5; ++i) PlayFrame();
            ProfileSampler::BuildDebugReport();
            ASSERT_EQ(ProfileSampler::GetReportRows().size(), 2u);
            EXPECT_EQ(ProfileSampler::GetReportedMs(u"draw"), c.drawMs);
            EXPECT_EQ(ProfileSampler::GetReportedMs(u"text"), 6);
            // "text" is second in the list too, although it takes longer there than "draw".
            const ProfileReportRow& row = ProfileSampler::GetReportRows()[1];
            EXPECT_EQ(row.indent, Text(std::u16string_view(c.textIndent)));
            EXPECT_EQ(row.label, row.indent + u"text (2)");
            EXPECT_EQ(row.time, u"  6.00 ms");
        }
    }
    // The report starts anew after each build, so a frame without samples leaves no rows.
    ProfileSampler::EndFrame();
    ProfileSampler::BuildDebugReport();
    EXPECT_TRUE(ProfileSampler::GetReportRows().empty());
}

TEST_F(ProfileSamplerTest, SurvivesAResetInsideASampleAndMeasuresNothingWhilePaused) {
    {
        const ProfileGuard outer(u"outer");
        // Drops the sample that is still open. The guard of "outer" ends later and must cope with
        // that, leaving no row.
        ProfileSampler::Reset();
        const ProfileGuard inner(u"inner");
        clock.Advance(2);
        // The pause ends before "inner" does, yet its 50 ms must not count for "inner", and
        // "overlay" gets no row.
        const ProfilePause pause;
        const ProfileGuard overlay(u"overlay");
        clock.Advance(50);
    }
    ProfileSampler::EndFrame();
    ProfileSampler::BuildDebugReport();
    ASSERT_EQ(ProfileSampler::GetReportRows().size(), 1u);
    EXPECT_EQ(ProfileSampler::GetReportedMs(u"inner"), 2);
}

TEST_F(ProfileSamplerTest, FitsTheReportIntoTheArea) {
    // Each character is as wide as the font size, which makes the widths easy to work out.
    const auto measure = [](const Text& text, int32_t fontSize) {
        return static_cast<float>(text.Length() * fontSize);
    };
    PlayFrame();
    // Still open when the frame ends, and reported nonetheless.
    const ProfileGuard third(u"third");
    ProfileSampler::EndFrame();
    ProfileSampler::BuildDebugReport();

    const ProfileOverlay overlay = ProfileSampler::LayOutReport({5, 20, 1000, 100}, 4, measure);
    EXPECT_EQ(overlay.fontSize, 22);
    ASSERT_EQ(overlay.bars.size(), 3u);  // behind everything, and behind the first and the third row
    // Rows are 24 high, and the first sample comes one row below the top of the area, so the third
    // starts at 20 + 3 * 24 = 92.
    EXPECT_EQ(overlay.bars[2].area, (FloatRect{5, 92, 1000, 24}));
    ASSERT_EQ(overlay.lines.size(), 8u);
    EXPECT_EQ(overlay.lines[6].text, u"third (1)");
    EXPECT_EQ(overlay.lines[6].y, 21 + 3 * 24);
    // The longest label is "  text (2)" with its indent: 10 characters at 22 each.
    EXPECT_EQ(overlay.lines[7].x, 10 * 22 + 30);  // right of the longest label
}

TEST_F(ProfileSamplerTest, TheKeyGoesThroughEveryMode) {
    ProfileSampler::SetRecording(false);
    // Each press builds on the one before, so the order matters. Every mode is first recorded and
    // then held still on the screen; the seventh press hides the report and returns to the first
    // mode.
    const struct {
        bool shown, recording;
        ProfileSampler::Mode mode;
    } steps[] = {
        {true, true, ProfileSampler::InclusiveTree},
        {true, false, ProfileSampler::InclusiveTree},
        {true, true, ProfileSampler::ExclusiveTree},
        {true, false, ProfileSampler::ExclusiveTree},
        {true, true, ProfileSampler::ExclusiveList},
        {true, false, ProfileSampler::ExclusiveList},
        {false, false, ProfileSampler::InclusiveTree},
    };
    for (const auto& step : steps) {
        ProfileSampler::CycleMode();
        EXPECT_EQ(ProfileSampler::IsShown(), step.shown);
        EXPECT_EQ(ProfileSampler::IsRecording(), step.recording);
        EXPECT_EQ(ProfileSampler::GetMode(), step.mode);
    }
}

}  // namespace
}  // namespace vorel
