/*
 * Stores switches, times and a list of requests as single preferences, each under its own key.
 * Access to `PrefsStore` is handed to the main thread, while requests are packed and unpacked on
 * the caller's. A switch is on when its number is 1, and a key that isn't there gives the default
 * that the getter names. Some changes are saved to the disk at once, others go there with the next
 * save.
 */
#include "library/services/client/WebClientState.h"

#include "engine/web/Web.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/text/Base64Util.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/files/PrefsStore.h"
#include "library/storage/records/BinarySerializer.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

// These keys are the only way to what earlier runs have stored: under a changed one, the getters
// find just their defaults.
constexpr Text SendSwitch = u"web-send";
constexpr Text Discard = u"web-discard";
constexpr Text UploadDue = u"web-upload-due";
constexpr Text LastUpload = u"web-last-upload";
constexpr Text LastCheck = u"web-last-check";
constexpr Text Requests = u"web-requests";

enum class Flush { No, Yes };

int32_t Get(const Text& key, int32_t otherwise) {
    return MainThreadInvoker::RunWithResult([&] { return PrefsStore::GetInt(key, otherwise); });
}

void Set(const Text& key, int32_t value, Flush flush) {
    // The closure refers to the parameters, so `Run` has to be done with it before this method
    // returns.
    MainThreadInvoker::Run([&] {
        PrefsStore::SetInt(key, value);
        if (flush == Flush::Yes) PrefsStore::Save();
    });
}

void Delete(const Text& key, Flush flush) {
    MainThreadInvoker::Run([&] {
        PrefsStore::DeleteKey(key);
        if (flush == Flush::Yes) PrefsStore::Save();
    });
}

// Reads what `SaveRequests` packs: the number of requests, then address, key and body of each. The
// two must change together. A number of 0 gives an empty list.
std::vector<PrefetchEntry> ReadRequests(const Text& stored) {
    const Bytes bytes = Base64Util::Decode(stored);
    if (bytes.IsNull()) throw FormatError("web: the stored requests aren't Base64");
    ByteArrayInputStream input(bytes);
    std::vector<PrefetchEntry> requests;
    for (int32_t rest = BinarySerializer::ReadInt32(input); rest > 0; --rest) {
        PrefetchEntry& request = requests.emplace_back();
        request.address = BinarySerializer::ReadString(input);
        request.key = BinarySerializer::ReadString(input);
        request.body = BinarySerializer::ReadByteArray(input);
    }
    return requests;
}

}  // namespace

bool WebClientState::GetSendSwitch() {
    return Get(SendSwitch, 1) == 1;
}
void WebClientState::SetSendSwitch(bool on) {
    // Comes first because it doesn't save by itself: the save in the next line takes both changes
    // to the disk.
    if (!on) ClearUploadDue();
    Set(SendSwitch, on ? 1 : 0, Flush::Yes);
}

bool WebClientState::IsDiscardRequested() {
    return Get(Discard, 0) == 1;
}
void WebClientState::DiscardStateOnNextStart() {
    Set(Discard, 1, Flush::Yes);
}
void WebClientState::ClearDiscardRequest() {
    // Saved at once, or a program that ends early would find the request again at its next start.
    Delete(Discard, Flush::Yes);
}

bool WebClientState::IsUploadDue() {
    return Get(UploadDue, 0) == 1;
}
void WebClientState::SetUploadDue() {
    Set(UploadDue, 1, Flush::No);
}
void WebClientState::RequestUpload() {
    Set(UploadDue, 1, Flush::Yes);
}
void WebClientState::ClearUploadDue() {
    Delete(UploadDue, Flush::No);
}

void WebClientState::MarkUploaded() {
    // Whole seconds, because a preference holds 32 bits and milliseconds since 1970 don't fit:
    // 1,700,000,000,999 becomes 1,700,000,000. The single save below takes the time and the
    // removal of the due mark to the disk together.
    const auto now = static_cast<int32_t>(SyncedClock::GetTimeMillis() / 1000);
    MainThreadInvoker::Run([&] {
        PrefsStore::SetInt(LastUpload, now);
        PrefsStore::DeleteKey(UploadDue);
        PrefsStore::SetInt(LastCheck, now);
        PrefsStore::Save();
    });
}
int64_t WebClientState::GetLastUploadTime() {
    // The factor has 64 bits so that the product has them too: 1,700,000,000 seconds are far
    // beyond 32 bits as milliseconds.
    return int64_t{1000} * Get(LastUpload, 0);
}

int32_t WebClientState::GetLastUploadCheck() {
    return Get(LastCheck, -1);
}
void WebClientState::SetLastUploadCheck(int32_t seconds) {
    Set(LastCheck, seconds, Flush::Yes);
}

std::vector<PrefetchEntry> WebClientState::LoadRequests() {
    const Text stored = MainThreadInvoker::RunWithResult([] { return PrefsStore::GetString(Requests); });
    if (stored.IsEmpty()) return {};
    const PlainTextScope plain;
    try {
        return ReadRequests(stored);
    } catch (const Error& error) {
        DebugLog::LogObject(error);
        // All or nothing: if the third of five requests can't be read, the first two are dropped
        // as well. The start goes on without them.
        return {};
    }
}

void WebClientState::SaveRequests(std::span<const PrefetchEntry> requests) {
    const PlainTextScope plain;
    ByteArrayOutputStream output;
    // An empty list is stored too, as the number 0, and so replaces the requests of an earlier
    // save.
    BinarySerializer::WriteInt32(output, static_cast<int32_t>(requests.size()));
    for (const PrefetchEntry& request : requests) {
        BinarySerializer::WriteString(output, request.address);
        BinarySerializer::WriteString(output, request.key);
        BinarySerializer::WriteByteArray(output, request.body);
    }
    const Text stored = Base64Util::Encode(output.ToByteArray());
    MainThreadInvoker::Run([&] {
        PrefsStore::SetString(Requests, stored);
        PrefsStore::Save();
    });
}

bool WebClientState::CheckNetwork() {
    if (engine::Web::Get().IsReachable()) return true;
    MainThreadInvoker::Run([] {
        const auto end = [](int32_t) { RunningProgram::BeginExit(); };
        // Without `PostHostActions` the program ends with no dialog. Otherwise the listener ends
        // it, whichever button it is told of.
        if (!GameConfig::PostHostActions) return end(0);
        const bool isBase = TextResources::IsBaseLanguage();
        const auto dialog = MessageDialog::Create(2, isBase ? Text(u"通信エラー") : Text(u"No connection"));
        dialog->SetMessage(isBase ? Text(u"ネットワークに接続できません。")
                                  : Text(u"This computer isn't connected to a network."));
        dialog->ShowWithListener(end);
    });
    return false;
}

}  // namespace vorel
