#include "library/services/PlatformFacade.h"

#include <algorithm>
#include <atomic>
#include <filesystem>

#include "engine/Application.h"
#include "engine/Files.h"
#include "engine/Folders.h"
#include "engine/Log.h"
#include "engine/PlatformClient.h"
#include "library/foundation/DateCalendar.h"
#include "library/foundation/DebugLog.h"
#include "library/foundation/GameConfig.h"
#include "library/host/AppHost.h"
#include "library/host/MainThreadInvoker.h"
#include "library/services/TextDialog.h"
#include "library/text/TextResources.h"

namespace vorel {
namespace {

std::filesystem::path ScreenshotFolder() {
    return engine::Folders::Data() / "screenshots";
}

Text SaveScreenshotIn(const std::filesystem::path& folder, const Text& fileName, const Bytes& bytes) {
    constexpr Text Separator = u" - ";
    const Text time = DateCalendar().ToText(u"{yyyy}-{MM}-{dd} {HH}.{mm}.{ss}");
    const Text name = fileName.Contains(Separator) ? fileName : time + Separator + fileName;
    const auto file = folder / name.Replace(u"{time}", time).Replace(u"/", u"-").ToUtf8();
    engine::Files::Write(file, bytes.Span());
    return DebugLog::Log(Text::FromUtf8(file.string()));
}

}  // namespace

void PlatformFacade::LogOnMainThread(const Text& line) {
    engine::Log(line.ToUtf8());
}

Text PlatformFacade::GetClientLanguage() {
    const std::string language = engine::PlatformClient::Get().GetLanguage();
    return language.empty() ? nullptr : Text::FromUtf8(language);
}
uint64_t PlatformFacade::GetUserId() {
    return engine::PlatformClient::Get().GetUserId();
}

IntPair PlatformFacade::GetScreenSize() {
    static std::atomic<engine::Size> known = engine::Window::Options().size;
    engine::Application* const application = engine::Application::Get();
    if (application && MainThreadInvoker::IsMainThread()) known = application->GetWindow().GetSize();
    const engine::Size size = known;
    return {size.width, size.height};
}

IntPair PlatformFacade::GetCanvasSize() {
    const IntPair screen = GetScreenSize();
    const int32_t widest = screen.y * 250 / 100;
    if (screen.x > widest && AppHost::GetCapCanvasWidth()) return {widest, screen.y};
    if (screen.x < screen.y * 100 / 75) return {screen.x, screen.x * 75 / 100};
    return screen;
}

float PlatformFacade::GetLayoutScale(int32_t width, int32_t height) {
    const IntPair canvas = GetCanvasSize();
    const float byWidth = static_cast<float>(canvas.x) * 100 / static_cast<float>(width);
    const float byHeight = static_cast<float>(canvas.y) * 100 / static_cast<float>(height);
    const float byShape = byWidth * 180 / 100 * 100 / static_cast<float>(height);
    return std::min({byWidth, byShape, byHeight});
}

bool PlatformFacade::IsFullScreen() {
    engine::Application* const application = engine::Application::Get();
    return application && application->GetWindow().IsFullScreen();
}

void PlatformFacade::WritePlatformFile(const Text& name, const Bytes&) {
    DebugLog::Write(u"this platform has no storage of its own for " + name);
}

Text PlatformFacade::SaveScreenshot(const Text& fileName, const Bytes& bytes) {
    if (TextResources::IsBaseLanguage()) return SaveScreenshotPlain(fileName, bytes);
    const Text language = TextResources::CurrentLanguageCode().Replace(u"/", u"-");
    return SaveScreenshotIn(ScreenshotFolder() / language.ToUtf8(), fileName, bytes);
}
Text PlatformFacade::SaveScreenshotPlain(const Text& fileName, const Bytes& bytes) {
    return SaveScreenshotIn(ScreenshotFolder(), fileName, bytes);
}
void PlatformFacade::DeleteReportFolder() {
    engine::Files::DeleteTree(engine::Folders::Data() / "reports");
}

void PlatformFacade::BeginGamepadTextInput(const Text& title, const Text& text, const Text& confirmLabel,
                                           const Text& cancelLabel) {
    if (GameConfig::PlatformSwitchA && textDialog)
        textDialog->OpenTextDialog(title, text, confirmLabel, cancelLabel);
}
bool PlatformFacade::IsGamepadTextInputDone() {
    return GameConfig::PlatformSwitchA && (!textDialog || textDialog->PollDialog());
}
Text PlatformFacade::GetGamepadTextInputResult() {
    const bool confirmed = textDialog && textDialog->GetDialogResult() == TextDialog::Confirmed;
    return confirmed ? textDialog->GetDialogText() : nullptr;
}
void PlatformFacade::CancelGamepadTextInput() {
    if (GameConfig::PlatformSwitchA && textDialog) textDialog->CancelDialog();
}

}  // namespace vorel
