#pragma once

#include <cstdint>
#include <optional>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// What some platforms run beside the program. It brings messages, carries out requests, takes reports, and
/// shows a strip with notices of its own. A desktop has none, and answers as this class does.
///
/// Main thread only.
class HostBridge {
public:
    static HostBridge& Get() {
        static HostBridge absent;
        return current ? *current : absent;
    }
    /// Before anything asks it, and null before its end.
    static void Set(HostBridge* bridge) { current = bridge; }

    virtual ~HostBridge() = default;

    // Messages
    virtual int32_t GetListValue() { return 0; }  // the mode in which they are brought
    virtual void SetListValue(int32_t /*mode*/) {}
    virtual Array<Text> TakeDeliveredEntries() { return nullptr; }  // null or empty: there is nothing new
    virtual void AcknowledgeDeliveredEntries() {}
    virtual void PostListEntry(int32_t /*a*/, int32_t /*b*/, int32_t /*c*/, const Text& /*message*/) {}
    /// Whether the game's client is on, and whether the server knows the player.
    virtual void SwitchMessages(bool /*on*/, bool /*isLoggedIn*/) {}
    /// How the server names this device when it sends a message; null: it can't.
    virtual Text GetEnvironmentText() { return nullptr; }

    /// What the host wants the server to have with the login; empty: nothing.
    virtual Text GetHostText() { return u""; }
    /// Hands the host a packed record. It answers with a code, a message and a record; null: it takes none.
    virtual Array<Text> Exchange(const Text& /*record*/, int32_t /*number*/) { return nullptr; }

    // The strip for notices
    virtual bool IsBannerShown(int32_t /*banner*/) { return false; }
    virtual bool IsBannerLoaded(int32_t /*banner*/) { return false; }
    virtual void RequestBanner(int32_t /*banner*/) {}
    virtual void ReleaseBanner(int32_t /*banner*/) {}
    virtual int32_t GetBannerHeight() { return 0; }  // in units

    // Requests, for `HostRequestWait`
    virtual void StartRequest(const Text& /*key*/) {}
    virtual int32_t GetRequestStatus() { return -1; }

    virtual Text GetCommandLineText() { return u""; }

    // For `PlatformStartScreen`
    virtual bool IsReady() { return true; }
    /// Whether the platform has a newer version of the program; nothing while it finds out.
    virtual std::optional<bool> HasNewerVersion() { return false; }

    // The services behind `ProgressList` and `ValueList`
    enum class ListService { Progress, Values };
    virtual bool IsListServiceAvailable() { return false; }
    virtual void ShowListService(ListService /*service*/) {}
    virtual void SyncProgress() {}
    virtual bool IsProgressCompleted(int32_t /*index*/) { return false; }  // -1: all of it
    virtual void SubmitToListService(ListService /*service*/, const Text& /*name*/, int64_t /*value*/) {}
    virtual void RequestValues(const Text& /*names*/) {}
    virtual int32_t GetValuesResult() { return -1; }  // of that request; -1: none yet
    virtual Text GetValuesResultText() { return u""; }

    /// `image` is a file; null: there is none.
    virtual void OnReportSent(const Text& /*text*/, const Text& /*url*/, const Text& /*image*/) {}

private:
    static inline HostBridge* current = nullptr;
};

}  // namespace vorel
