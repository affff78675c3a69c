#pragma once

#include <cstdint>
#include <initializer_list>

#include "library/foundation/text/Text.h"

namespace vorel {

/// Addresses that the server must be asked for sooner or later, kept over restarts. A worker asks for one
/// after the other until one fails; then it waits for the next start. A desktop never sends them.
class PersistedEntryList {
public:
    /// Reads what is stored, once, and starts the worker.
    static void Load();
    /// Nothing when the worker runs already, or there is nothing to send.
    static void StartWorker();
    /// Forgets that it was loaded, at the end of the program.
    static void Unload();

    /// Main thread only.
    static void Save();
    static void SaveOnMainThread();

    /// Nobody collects events here.
    static void RecordEvent(int32_t /*kind*/, const Text& /*name*/, std::initializer_list<Text> /*pairs*/) {}

    /// The text as part of an address: all but letters, digits, '-', '.', '_' and '~' as the bytes of its
    /// UTF-8 form.
    static Text EscapeText(const Text& text);
    /// A new one every time, such as "3f0c1d5e-9a44-4c6b-8f21-6f1b7d0e2a95".
    static Text NewIdText();
    /// The last part of what the platform's host calls this program.
    static Text HostValueTail();

private:
    static void WorkerLoop();
};

}  // namespace vorel
