#pragma once

#include <cstdint>
#include <functional>
#include <span>

#include "library/foundation/text/Text.h"

namespace game {

/// Sends short reports to the server, and keeps the last one that could not be sent. No error leaves it.
class ReportUploader {
public:
    enum class Topic { Problem, Crash, Saving, Loading, Network, Display, Sound, Other };

    // These start a worker
    static void StartSendThread(const vorel::Text& text);
    /// The handler, which may be missing, is told there what `SendPendingReport` answers.
    static void StartPendingThread(std::function<void(bool isSent)> onDone);

    // On a worker. False: it didn't arrive.
    static bool SendPendingReport();
    static bool SendReport(const vorel::Text& text);
    static bool SubmitForm(Topic topic, const vorel::Text& kind, const vorel::Text& moreFields);

    /// With its value escaped; empty for a null value.
    static vorel::Text Field(const vorel::Text& name, const vorel::Text& value);

    // Nothing asks for these now

    static void LogEvent(int32_t number, std::span<const vorel::Text> parts,
                         const vorel::Text& category = u"game");
};

}  // namespace game
