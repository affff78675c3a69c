/*
 * Answers the library's questions about the machine by passing them to the engine, the host
 * bridge, the window or a dialog, with switches in `GameConfig` deciding what there is. Canvas,
 * layout scale, cutout and insets all derive from the one screen size that `GetScreenSize` keeps.
 * Questions to the host go through `MainThreadInvoker`, so that workers may ask them too. The list
 * and the text entry work in steps: open, ask until done, then fetch the result, which the list
 * gives out only once.
 */
#include "library/services/PlatformFacade.h"

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <utility>

#include "engine/Application.h"
#include "engine/Files.h"
#include "engine/Folders.h"
#include "engine/PlatformClient.h"
#include "library/device/PadInput.h"
#include "library/foundation/BoxedPrimitives.h"
#include "library/foundation/ByteArrayInputStream.h"
#include "library/foundation/DateCalendar.h"
#include "library/foundation/DebugLog.h"
#include "library/foundation/Error.h"
#include "library/foundation/GameConfig.h"
#include "library/graphics/ImageTexture.h"
#include "library/host/AppHost.h"
#include "library/host/MainThreadInvoker.h"
#include "library/host/ScreenStack.h"
#include "library/host/SelectionListScreen.h"
#include "library/services/EngineVersion.h"
#include "library/services/HostBridge.h"
#include "library/services/TextDialog.h"
#include "library/storage/BinarySerializer.h"
#include "library/text/TextResources.h"

namespace vorel {
namespace {

std::filesystem::path ScreenshotFolder() {
    return engine::Folders::Data() / "screenshots";
}

Text SaveScreenshotIn(const std::filesystem::path& folder, const Text& fileName, const Bytes& bytes) {
    if (!GameConfig::DesktopMode) return nullptr;
    constexpr Text Separator = u" - ";
    const Text time = DateCalendar().ToText(u"{yyyy}-{MM}-{dd} {HH}.{mm}.{ss}");
    // A name with the separator is taken to say for itself where the time goes, so "menu -
    // {time}.png" gets it once, while "menu.png" becomes the time, " - " and "menu.png".
    const Text name = fileName.Contains(Separator) ? fileName : time + Separator + fileName;
    // Slashes turn into dashes so that a name such as "a/b.png" stays one file in this folder.
    const auto file = folder / name.Replace(u"{time}", time).Replace(u"/", u"-").ToUtf8();
    engine::Files::Write(file, bytes.Span());
    return DebugLog::Log(Text::FromUtf8(file.string()));
}

/// A dialog of the platform takes time that no screen is to catch up on.
void ResetStackTiming() {
    if (AppHost* const host = AppHost::GetInstance()) host->ResetStackTiming();
}

}  // namespace

void PlatformFacade::LogOnMainThread(const Text& line) {
    DebugLog::WriteToConsoleAndViewer(line);
}

bool PlatformFacade::IsDesktop() {
    return GameConfig::DesktopMode;
}

int32_t PlatformFacade::GetEngineVersionNumber() {
    return BoxedInt::Parse(EngineVersion::Current.Replace(u".", u""));
}

Text PlatformFacade::GetClientLanguage() {
    const std::string language = engine::PlatformClient::Get().GetLanguage();
    return language.empty() ? nullptr : Text::FromUtf8(language);
}
uint64_t PlatformFacade::GetUserId() {
    return engine::PlatformClient::Get().GetUserId();
}

Text PlatformFacade::GetHostText() {
    return MainThreadInvoker::RunWithResult([] { return HostBridge::Get().GetHostText(); });
}
Text PlatformFacade::GetEnvironmentText() {
    return MainThreadInvoker::RunWithResult([] { return HostBridge::Get().GetEnvironmentText(); });
}
Array<Text> PlatformFacade::ExchangeWithHost(const Text& record, int32_t number) {
    // The arguments can be captured by reference because this call returns only with the host's
    // answer.
    return MainThreadInvoker::RunWithResult([&] { return HostBridge::Get().Exchange(record, number); });
}

IntPair PlatformFacade::GetScreenSize() {
    // Starts with the size that the window's options name. Width and height sit in one atomic, so
    // that a worker reading during a resize can't get the width of one size with the height of
    // another.
    static std::atomic<engine::Size> known = engine::Window::Options().size;
    engine::Application* const application = engine::Application::Get();
    // Only the main thread touches the window; other threads skip this and use the size stored
    // last.
    if (application && MainThreadInvoker::IsMainThread()) known = application->GetWindow().GetSize();
    const engine::Size size = known;
    return {size.width, size.height};
}

IntPair PlatformFacade::GetCanvasSize() {
    const IntPair screen = GetScreenSize();
    // A screen 1000 high allows a width of 2500, so 3000 x 1000 is cut to 2500 x 1000.
    const int32_t widest = screen.y * 250 / 100;
    if (screen.x > widest && AppHost::GetCapCanvasWidth()) return {widest, screen.y};
    // 1000 x 1000 is narrower than the 1333 that 4:3 needs, so the canvas keeps its width and
    // becomes 750 high.
    if (screen.x < screen.y * 100 / 75) return {screen.x, screen.x * 75 / 100};
    return screen;
}

float PlatformFacade::GetLayoutScale(int32_t width, int32_t height) {
    const IntPair canvas = GetCanvasSize();
    const float byWidth = static_cast<float>(canvas.x) * 100 / static_cast<float>(width);
    const float byHeight = static_cast<float>(canvas.y) * 100 / static_cast<float>(height);
    const float byShape = byWidth * 180 / 100 * 100 / static_cast<float>(height);
    // The smallest wins, so that neither side outgrows the canvas: 320 x 200 on 1600 x 900 gives
    // 500 by width but 450 by height, and the result is 450.
    return std::min({byWidth, byShape, byHeight});
}

bool PlatformFacade::IsFullScreen() {
    engine::Application* const application = engine::Application::Get();
    return application && application->GetWindow().IsFullScreen();
}

bool PlatformFacade::HasDisplayCutout() {
    constexpr int32_t PhonePixels = 2436 * 1125;
    const IntPair screen = GetScreenSize();
    // Comparing the product lets the phone count both upright and on its side.
    if (!GameConfig::DesktopMode || screen.x * screen.y != PhonePixels) return false;
    const ScreenStack* const stack = ScreenStack::GetInstance();
    return !stack || !stack->IsScreenshotRunning();
}

int32_t PlatformFacade::GetCutoutSide() {
    if (!HasDisplayCutout()) return NoCutout;
    const IntPair screen = GetScreenSize();
    return screen.x > screen.y ? cutoutSide : CutoutTop;
}

Array<int32_t> PlatformFacade::GetSafeAreaInsets() {
    const int32_t side = GetCutoutSide();
    if (side == NoCutout) return nullptr;
    // On its side the phone keeps 44 pixels free left and right alike, so turning it round doesn't
    // move the layout.
    return side == CutoutTop ? Array<int32_t>{0, 44, 0, 34} : Array<int32_t>{44, 0, 44, 21};
}

Ref<ImageTexture> PlatformFacade::DecodeTextImage(const Bytes& bytes) {
    if (bytes.IsNull() || bytes.Length() == 0) return nullptr;
    ByteArrayInputStream input(bytes);
    const int32_t width = BinarySerializer::ReadInt32(input);
    const int32_t height = BinarySerializer::ReadInt32(input);
    if (width <= 0 || height <= 0) throw FormatError("text image: it has no size");
    // Checked before the array is made, so that a wrong size can't claim a huge one. A colour
    // takes 4 bytes: 2 x 3 pixels need 24 after the two sizes. The product is taken in 64 bits,
    // since two large sides would overflow 32.
    if (int64_t{width} * height > input.Available() / 4)
        throw EndOfStreamError("text image: it has fewer pixels than its size needs");
    const Array<ColorArgb> pixels(width * height);
    for (ColorArgb& pixel : pixels) pixel.Read(input);
    const Ref<ImageTexture> image = ImageTexture::Create(width, height);
    image->SetPixels({0, 0, width, height}, pixels);
    return image;
}

void PlatformFacade::ShowListDialog(std::vector<Text> items, int32_t selected) {
    ResetStackTiming();
    ScreenStack* const stack = ScreenStack::GetInstance();
    if (!GameConfig::PlatformSwitchC || !stack) throw Error("list: there is nothing to show it with");
    // Kept here as well as handed to the stack, so that the answer can still be read once the list
    // has closed.
    listDialog = MakeRef<SelectionListScreen>(std::move(items), selected);
    stack->PostOpen(listDialog);
    TextResources::SaveLanguageCount();
}
bool PlatformFacade::IsListDialogDone() {
    return GameConfig::PlatformSwitchC;
}
std::optional<int32_t> PlatformFacade::GetListDialogResult() {
    // Emptied before the answer is read, so that a second call finds nothing; the local reference
    // keeps the list alive until the end of this one. A negative answer means that nothing was
    // chosen.
    const Ref<SelectionListScreen> list = std::exchange(listDialog, nullptr);
    if (!list || list->GetAnswer() < 0) return std::nullopt;
    return list->GetAnswer();
}

void PlatformFacade::Vibrate(int64_t milliseconds) {
    // The duration is copied into the task, which thus needs nothing from this call's stack.
    if (!GameConfig::DesktopMode) MainThreadInvoker::Run([=] { PadInput::VibrateFor(milliseconds); });
}

void PlatformFacade::WritePlatformFile(const Text& name, const Bytes&) {
    DebugLog::Write(u"this platform has no storage of its own for " + name);
}

Text PlatformFacade::SaveScreenshot(const Text& fileName, const Bytes& bytes) {
    if (TextResources::IsBaseLanguage()) return SaveScreenshotPlain(fileName, bytes);
    // A slash in the code would make two nested folders out of one.
    const Text language = TextResources::CurrentLanguageCode().Replace(u"/", u"-");
    return SaveScreenshotIn(ScreenshotFolder() / language.ToUtf8(), fileName, bytes);
}
Text PlatformFacade::SaveScreenshotPlain(const Text& fileName, const Bytes& bytes) {
    return SaveScreenshotIn(ScreenshotFolder(), fileName, bytes);
}
void PlatformFacade::DeleteReportFolder() {
    if (GameConfig::DesktopMode) engine::Files::DeleteTree(engine::Folders::Data() / "reports");
}

void PlatformFacade::BeginGamepadTextInput(const Text& title, const Text& text, const Text& confirmLabel,
                                           const Text& cancelLabel) {
    if (GameConfig::PlatformSwitchA && textDialog)
        textDialog->OpenTextDialog(title, text, confirmLabel, cancelLabel);
}
void PlatformFacade::BeginGamepadTextInputModal() {
    ResetStackTiming();
    throw Error(GameConfig::PlatformSwitchA ? "text entry: the program can't wait for its own dialog"
                                            : "text entry: this platform has no dialog to wait for");
}
bool PlatformFacade::IsGamepadTextInputDone() {
    // While the switch is on, an entry without a dialog counts as done and its result is null, so
    // that whoever polls sees it as cancelled instead of waiting on.
    return GameConfig::PlatformSwitchA && (!textDialog || textDialog->PollDialog());
}
Text PlatformFacade::GetGamepadTextInputResult() {
    const bool confirmed = textDialog && textDialog->GetDialogResult() == TextDialog::Confirmed;
    return confirmed ? textDialog->GetDialogText() : nullptr;
}
void PlatformFacade::CancelGamepadTextInput() {
    if (GameConfig::PlatformSwitchA && textDialog) textDialog->CancelDialog();
}

Text PlatformFacade::InputTextNative(const Text& text) {
    ResetStackTiming();
    return text;
}

}  // namespace vorel
