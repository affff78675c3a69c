/*
 * Prepares the texts of a report and hands them to `HostBridge`, with or without a picture. With
 * one, the path is longer: the stack is asked for a screenshot, its callback passes the file's
 * name to `StartSend`, a thread waits for the file, and the main thread hands everything over.
 */
#include "library/host/ReportSender.h"

#include <utility>

#include "engine/files/Files.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pointer/InputEvents.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/HostBridge.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/host/AppHost.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

Text PrepareText(const Text& text) {
    if (text.IsNullOrEmpty()) return u"";
    // Translated first, so that a "\n" written in the translation becomes a line break too.
    return TextResources::TranslateWithArgs(text, u"").Replace(u"\\n", u"\n");
}
Text PrepareUrl(const Text& url) {
    return url.IsNull() ? u"" : url;
}

}  // namespace

void ReportSender::SendText(const Text& text, const Text& url) {
    StartSend(PrepareText(text), PrepareUrl(url), nullptr);
}

void ReportSender::SendWithCapture(const Text& text, const Text& url, std::function<void()> onCaptured) {
    PlatformFacade::DeleteReportFolder();
    // The texts are prepared now and held by value, because the callback may run after this call
    // has returned.
    const auto send = [text = PrepareText(text), url = PrepareUrl(url), onCaptured = std::move(onCaptured)](
                          const Array<Text>& files) {
        if (onCaptured) onCaptured();
        if (files.Length() == 0) return;
        DebugLog::Write(u"a picture for a report: " + files[0]);
        // One view is asked for, and the first file is the one sent.
        StartSend(text, url, files[0]);
    };
    const DeviceCanvas* const device = DeviceCanvas::GetInstance();
    const InputLayer* const layer = device ? device->GetInputLayer() : nullptr;
    ScreenStack* const stack = ScreenStack::GetInstance();
    if (stack && layer && !layer->GetViews().empty())
        stack->RequestScreenshots(layer->GetViews().front(), GetCaptureArguments(), send);
    else
        send(Array<Text>(0));
}

Array<Text> ReportSender::GetCaptureArguments() {
    // On a device of 1280 by 720 the result is "1280:720,report".
    const DeviceCanvas* const device = DeviceCanvas::GetInstance();
    if (!device) return {u""};
    return {BoxedInt::ToText(device->GetWidth()) + u":" + BoxedInt::ToText(device->GetHeight()) + u",report"};
}

void ReportSender::StartSend(const Text& text, const Text& url, const Text& image) {
    // Copies the texts, since the thread below can outlive this call.
    const auto handOver = [=] { HostBridge::Get().OnReportSent(text, url, image); };
    if (image.IsNull()) {
        handOver();
        return;
    }
    // Polls on its own thread so that waiting for the file doesn't stop the main thread, to which
    // the hand-over then returns.
    ThreadWrapper([=] {
        constexpr int32_t PollMs = 20;
        while (!engine::Files::IsFile(image.ToUtf8())) ThreadWrapper::Sleep(PollMs);
        MainThreadInvoker::Run(handOver, Wait::No);
    }).Start();
}

void ReportSender::RunLaterOnMainThread(std::function<void()> action) {
    constexpr int64_t DelayMs = 2000;
    AppHost* const host = AppHost::GetInstance();
    // Without a host, or with an empty function, nothing is scheduled.
    if (host && action) host->GetTimer().ScheduleAfter(std::move(action), DelayMs);
}

}  // namespace vorel
