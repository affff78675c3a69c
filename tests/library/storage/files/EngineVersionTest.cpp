/*
 * Checks how version numbers are compared, and that a screenshot request saves exactly one drawn
 * frame. The second test runs a real application with an invisible window and steps it frame by
 * frame.
 */
#include <gtest/gtest.h>

#include <vector>

#include "engine/drawing/Renderer.h"
#include "engine/files/Files.h"
#include "engine/pictures/ImageFile.h"
#include "engine/program/Application.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/EngineVersion.h"
#include "tests/TemporaryFolder.h"

namespace vorel {
namespace {

TEST(EngineVersion, ComparesNumbersFromTheLeft) {
    // Spaces and the ending b1 do no harm. Parts count as numbers, so 19 is more than 9, and the
    // first difference decides: 19.3.50 is met because 4 is more than 3, whatever follows.
    const Text version = u" 19.4.40b1 ";
    for (const Text& wanted : {Text(u"19.4"), Text(u"19.3.50"), Text(u"9"), Text(u"19.4.40.2")})
        EXPECT_TRUE(EngineVersion::IsAtLeast(version, wanted)) << wanted;
    for (const Text& wanted : {Text(u"19.4.41"), Text(u"20.1"), Text(u"100")})
        EXPECT_FALSE(EngineVersion::IsAtLeast(version, wanted)) << wanted;
    EXPECT_THROW(EngineVersion::IsAtLeast(u"latest"), FormatError);
}

TEST(EngineVersion, CapturesTheFrameThatIsDrawnNext) {
    struct : engine::Host {
        bool OnRepaint() override {
            if (draws) engine::Application::Get()->GetWindow().GetRenderer().Clear({1, 2, 3, 255});
            return draws;
        }
        bool draws = false;
    } host;
    const TemporaryFolder folder;
    const std::filesystem::path file = folder / "frame.png";
    engine::Application application({.size = {640, 480}, .visible = false});
    application.SetFrameRate(0);
    application.Start(host);

    // The request outlasts a frame in which the host draws nothing, and is met by the first one
    // that is drawn.
    EngineVersion::CaptureScreenshot(Text::FromUtf8(file.string()));
    application.StepFrame();
    EXPECT_FALSE(engine::Files::IsFile(file));
    host.draws = true;
    application.StepFrame();
    const engine::Image image = engine::DecodeImage(engine::Files::Read(file).value());
    EXPECT_EQ(image.size, (engine::Size{640, 480}));
    // The last four bytes are the last pixel, which must have the colour the host cleared the
    // window with.
    EXPECT_EQ(std::vector(image.pixels.end() - 4, image.pixels.end()), (std::vector<uint8_t>{1, 2, 3, 255}));

    // With the file gone, a second capture would show as a new file.
    engine::Files::DeleteFile(file);
    application.StepFrame();
    EXPECT_FALSE(engine::Files::IsFile(file)) << "only one frame";
    application.End();
}

}  // namespace
}  // namespace vorel
