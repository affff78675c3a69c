/*
 * Takes a series of pictures of the window, spread over many frames. The stack owns at most one
 * job: a request creates it, `TakeScreenshots` advances it, and once `Advance` answers false the
 * job is destroyed and its files are reported. Each step sets the proportions, lets the screens
 * settle, has the engine write the window into a frame file, and looks for that file in the frames
 * that follow. The picture is then fitted to the wanted size, encoded and written to the folder
 * for the player. The constructor changes the state of stack and display, and the destructor puts
 * it back.
 */
#include "library/device/screens/ScreenshotJob.h"

#include <utility>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/program/Application.h"
#include "engine/program/Clock.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pointer/InputEvents.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/time/DateCalendar.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/images/EncodedImage.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/storage/files/EngineVersion.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

void SetFullScreen(bool full) {
    if (engine::Application* application = engine::Application::Get())
        application->GetWindow().SetFullScreen(full);
}

std::filesystem::path ScreenshotFolder() {
    return engine::Folders::Data() / "screenshots";
}

// "shot.png" gets the time and " - " before it, while "shot - {time}.png" keeps its order and only
// has the time filled in.
Text SaveScreenshotIn(const std::filesystem::path& folder, const Text& fileName, const Bytes& bytes) {
    if (!GameConfig::DesktopMode) return nullptr;
    constexpr Text Separator = u" - ";
    const Text time = DateCalendar().ToText(u"{yyyy}-{MM}-{dd} {HH}.{mm}.{ss}");
    const Text name = fileName.Contains(Separator) ? fileName : time + Separator + fileName;
    // A slash in the name would lead into a subfolder, so it is replaced before the name joins the
    // path.
    const auto file = folder / name.Replace(u"{time}", time).Replace(u"/", u"-").ToUtf8();
    engine::Files::Write(file, bytes.Span());
    return DebugLog::Log(Text::FromUtf8(file.string()));
}

Array<Text> GetUsualSteps() {
    if (GameConfig::LargeScreenshots) return {u"1920:1080", u"1920:900", u""};
    return {u"1280:720", u"1280:600", u""};
}

}  // namespace

// Only null asks for the usual steps. An empty list makes a job that ends at its first `Advance`,
// without a file. A request during a running job leaves that job alone, and its own steps are
// dropped.
void ScreenStack::RequestScreenshots(const Ref<InputEvents>& area, const Array<Text>& steps,
                                     ScreenshotReport report, ScreenshotOptions options) {
    if (!screenshots)
        screenshots = std::make_unique<ScreenshotJob>(
            *this, area, steps.IsNull() ? GetUsualSteps() : steps, std::move(report), options);
    else if (report)
        report(Array<Text>(0));
}

void ScreenStack::TakeScreenshots() {
    if (!screenshots || screenshots->Advance()) return;
    // Report and files are copied out because the job is gone before the report is called. By then
    // the window is restored, and the report may itself request new pictures.
    const ScreenshotReport report = screenshots->GetReport();
    const Array<Text> files = screenshots->GetFiles();
    screenshots = nullptr;
    if (report) report(files);
}

// The earlier states are read in the initializers, before the body changes them. The exchange
// hides the bar of buttons and remembers in one go whether it was shown.
ScreenshotJob::ScreenshotJob(ScreenStack& stack, Ref<InputEvents> area, const Array<Text>& steps,
                             ScreenshotReport report, ScreenshotOptions options)
    : stack(stack),
      area(std::move(area)),
      steps(steps),
      report(std::move(report)),
      options(options),
      frameFile(engine::Folders::Cache() / "screenshot.png"),
      wasSuspended(stack.IsSuspended()),
      wasFullScreen(Display::IsFullScreen()),
      hadButtonBar(std::exchange(GameConfig::ButtonBarShown, false)) {
    Display::hidesCutout = true;
    stack.SetSuspended(true);
    if (options.fullScreen) SetFullScreen(true);
}

ScreenshotJob::~ScreenshotJob() {
    Display::hidesCutout = false;
    stack.SetSuspended(wasSuspended);
    SetFullScreen(wasFullScreen);
    GameConfig::ButtonBarShown = hadButtonBar;
    // The proportions of the last step with a size would otherwise stay in force after the job.
    if (DeviceCanvas* device = DeviceCanvas::GetInstance()) device->ClearHeightScale();
}

// "1280:720,title" gives 1280 by 720 and the addition "title". With nothing before the comma, the
// size stays 0 by 0, which `Fit` takes as the size of the view.
ScreenshotJob::Picture ScreenshotJob::Parse(const Text& step) {
    const Array<Text> parts = TextTools::Split(step, u",", {.trim = true});
    Picture picture;
    if (parts.Length() > 1) picture.addition = parts[1];
    if (parts.Length() == 0 || parts[0].IsNullOrEmpty()) return picture;

    const Array<int32_t> size = TextTools::SplitInts(parts[0], u":");
    // Zero must not get through as a given size: `Fit` divides by the width, and a width of 0
    // already means the view.
    if (size.Length() != 2 || size[0] <= 0 || size[1] <= 0)
        throw FormatError("no size for a picture: " + parts[0].ToUtf8());
    picture.width = size[0];
    picture.height = size[1];
    return picture;
}

// `frame` counts the calls within a step: the first one prepares, the tenth asks for the picture,
// and each later one looks for the file until it is there. After the last step one more call is
// needed, which finds no step left and answers false.
bool ScreenshotJob::Advance() {
    constexpr int32_t SettlingFrames = 10;  // until everything is laid out anew and drawn
    try {
        if (step == steps.Length()) return false;
        const Picture wanted = Parse(steps[step]);
        if (frame == 0) Begin(wanted);
        if (++frame < SettlingFrames) return true;
        if (frame == SettlingFrames) {
            captureStart = engine::Clock::SteadyMilliseconds();
            EngineVersion::CaptureScreenshot(Text::FromUtf8(frameFile.string()));
        } else if (HasFrame()) {
            Keep(wanted);
            // The step moves on only when its picture has been kept; the zero makes the next call
            // begin anew.
            ++step;
            frame = 0;
        }
        return true;
    } catch (const std::exception& error) {
        // An error ends the whole series, not just its step. The pictures kept before it stay in
        // the list and are still reported.
        DebugLog::Log(u"no screenshot: " + Text::FromUtf8(error.what()), *this);
        return false;
    }
}

void ScreenshotJob::Begin(const Picture& wanted) {
    // `HasFrame` goes by the file's existence alone, so one left from an earlier capture would
    // pass for the new picture.
    if (engine::Files::IsFile(frameFile)) engine::Files::DeleteFile(frameFile);
    DeviceCanvas* device = DeviceCanvas::GetInstance();
    if (device && wanted.width > 0) device->SetHeightScale(wanted.width, wanted.height);
}

bool ScreenshotJob::HasFrame() const {
    constexpr int64_t Patience = 10'000;
    // The file is looked for before the time is checked, so a picture that is found late still
    // counts. Otherwise the wait ends ten seconds after the capture was asked for.
    if (engine::Files::IsFile(frameFile)) return true;
    if (engine::Clock::SteadyMilliseconds() - captureStart > Patience)
        throw Error("the window shows nothing new");
    return false;
}

void ScreenshotJob::Keep(const Picture& wanted) {
    const auto file = engine::Files::Read(frameFile);
    if (!file) throw Error("the picture of the window is gone");
    engine::Files::DeleteFile(frameFile);
    const Ref<ImageTexture> image =
        Fit(ImageTexture::LoadFromBytes(Bytes::Of(*file), {.format = ImageFormat::Opaque}), wanted);

    Text name = GameConfig::TitleCode;
    if (wanted.width > 0)
        name += u" " + BoxedInt::ToText(wanted.width) + u"x" + BoxedInt::ToText(wanted.height);
    if (!wanted.addition.IsEmpty()) name += u" " + wanted.addition;
    const auto save = options.plain ? SavePlain : Save;
    const Text kept = save(name + u".png", EncodeAsPng(*image));
    // Null means that nothing was written, so there is no file to report.
    if (!kept.IsNull()) files.push_back(kept);
}

Ref<ImageTexture> ScreenshotJob::Fit(const Ref<ImageTexture>& window, const Picture& wanted) const {
    if (wanted.width == 0) {
        // At a layout scale of 150 a unit is 1.5 pixels, and 1920 pixels become 1280 units. The
        // added 0.1 keeps a quotient that falls just short of a whole number from being cut to the
        // one below.
        const float unit = Display::GetLayoutScale() / 100;
        const auto toUnits = [&](int32_t pixels) {
            return TruncateToInt(static_cast<float>(pixels) / unit + 0.1f);
        };
        window->ResizeRegion(toUnits(area->GetWidth()),
                             toUnits(area->GetHeight()),
                             {area->GetOriginX(), area->GetOriginY(), area->GetWidth(), area->GetHeight()});
        return window;
    }

    const int32_t width = window->GetWidth(), shown = window->GetHeight();
    // The height that the window's width calls for: 1280:720 in a window 1920 wide gives 1080
    // rows. If the window shows only 1000, the rest is filled up beneath; if it shows 1200, the
    // lowest 120 are left out. The product is formed in 64 bits so that it can't overflow.
    const auto height = static_cast<int32_t>(int64_t{wanted.height} * width / wanted.width);
    Ref<ImageTexture> image = window;
    if (height > shown) {  // black beneath
        image = ImageTexture::Create(width, height, window->GetOptions());
        image->SetPixels({0, 0, width, shown}, window->GetPixels({0, 0, width, shown}));
    }
    image->ResizeRegion(wanted.width, wanted.height, {0, 0, width, height});
    return image;
}

Text ScreenshotJob::Save(const Text& fileName, const Bytes& bytes) {
    if (TextResources::IsBaseLanguage()) return SavePlain(fileName, bytes);
    // A slash in the code would nest one folder in another.
    const Text language = TextResources::CurrentLanguageCode().Replace(u"/", u"-");
    return SaveScreenshotIn(ScreenshotFolder() / language.ToUtf8(), fileName, bytes);
}
Text ScreenshotJob::SavePlain(const Text& fileName, const Bytes& bytes) {
    return SaveScreenshotIn(ScreenshotFolder(), fileName, bytes);
}

}  // namespace vorel
