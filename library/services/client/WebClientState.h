#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "library/foundation/text/Text.h"

namespace vorel {

struct PrefetchEntry;

/// What the `WebResourceClient` keeps between runs, in the preferences. Any thread.
class WebClientState {
public:
    /// Whether the player lets snapshots be sent; on at first.
    static bool GetSendSwitch();

    // Snapshots

    static bool IsUploadDue();
    static void SetUploadDue();    // written to the disk with what is saved next
    static void ClearUploadDue();  // also with what is saved next
    /// Notes the time, also as that of the last check.
    static void MarkUploaded();

    // The time of the last check in seconds; -1: there was none
    static int32_t GetLastUploadCheck();
    static void SetLastUploadCheck(int32_t seconds);

    /// Requests that the next start makes all at once. None when they are damaged.
    static std::vector<PrefetchEntry> LoadRequests();
    static void SaveRequests(std::span<const PrefetchEntry> requests);

    /// Whether this machine is part of any network. If not, the player is told, and the program ends.
    static bool CheckNetwork();

    // Nothing asks for these now

    static void SetSendSwitch(bool on);
    /// Whether the next start begins a new session, whatever was saved.
    static bool IsDiscardRequested();
    static void DiscardStateOnNextStart();
    static void ClearDiscardRequest();
    static void RequestUpload();         // at once
    static int64_t GetLastUploadTime();  // milliseconds since the start of 1970; 0: never
};

}  // namespace vorel
