#include "engine/web/Web.h"

#include <curl/curl.h>
#include <ifaddrs.h>
#include <net/if.h>

#include <algorithm>
#include <atomic>
#include <mutex>
#include <string_view>
#include <thread>
#include <unordered_map>
#include <utility>

#include "engine/program/Error.h"

namespace engine {
namespace {

std::atomic<Web*> replacement = nullptr;

constexpr size_t MostHeadBytes = 256 << 10;
constexpr const char* TooLarge = "The reply is larger than can be taken";

/// What the thread of the web and the owner of a request both hold. The results belong to the thread until it
/// has changed the state, and then to the owner.
struct Transfer {
    enum class State { Running, Done, Aborted };

    WebMessage message;
    std::atomic<State> state = State::Running;
    std::string error;
    std::vector<uint8_t> bytes;
    size_t headBytes = 0;  // with the trailers, and the heads of redirects
    bool hasWholeHead = false;

    bool Leave(State next) {
        State expected = State::Running;
        return state.compare_exchange_strong(expected, next);
    }
};

/// Libcurl takes a reply that breaks off within its head for an empty one.
size_t ReceiveHead(const char* data, size_t /*one*/, size_t size, void* target) {
    const std::string_view line(data, size);
    auto& transfer = *static_cast<Transfer*>(target);
    transfer.headBytes += size;
    if (transfer.headBytes > MostHeadBytes) {
        transfer.error = TooLarge;
        return 0;
    }
    if (line.starts_with("HTTP/")) transfer.hasWholeHead = false;  // another one, after a redirect
    if (line == "\r\n" || line == "\n") transfer.hasWholeHead = true;
    return size;
}

/// The body of a redirect is read and dropped without ever reaching `Receive`.
int WatchProgress(void* target, curl_off_t /*announced*/, curl_off_t received, curl_off_t, curl_off_t) {
    auto& transfer = *static_cast<Transfer*>(target);
    if (static_cast<size_t>(received) <= std::max<size_t>(transfer.message.sizeLimit, MostHeadBytes))
        return 0;
    transfer.error = TooLarge;
    return 1;
}

size_t Receive(const char* data, size_t /*one*/, size_t size, void* target) {
    auto& transfer = *static_cast<Transfer*>(target);
    if (size > transfer.message.sizeLimit - transfer.bytes.size()) {
        transfer.error = TooLarge;
        return 0;
    }
    transfer.bytes.insert(transfer.bytes.end(), data, data + size);
    return size;
}

template <auto Free>
struct FreeWith {
    void operator()(auto* pointer) const { Free(pointer); }
};
using EasyHandle = std::unique_ptr<CURL, FreeWith<curl_easy_cleanup>>;
using MultiHandle = std::unique_ptr<CURLM, FreeWith<curl_multi_cleanup>>;
using HeaderList = std::unique_ptr<curl_slist, FreeWith<curl_slist_free_all>>;

/// A transfer in the hands of libcurl.
struct Exchange {
    std::shared_ptr<Transfer> transfer;
    HeaderList headers;
    EasyHandle handle;  // goes first: it uses the others
};

Exchange Prepare(std::shared_ptr<Transfer> transfer) {
    constexpr long MostRedirects = 10;
    const WebMessage& message = transfer->message;
    Exchange exchange{std::move(transfer), nullptr, EasyHandle(curl_easy_init())};
    CURL* const handle = exchange.handle.get();
    if (!handle) return exchange;

    curl_easy_setopt(handle, CURLOPT_URL, message.address.c_str());
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
    // What was meant to be secret isn't sent on in the clear.
    const bool isSecret = curl_strnequal(message.address.c_str(), "https:", 6) != 0;
    curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, isSecret ? "https" : "http,https");
    curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(handle, CURLOPT_MAXREDIRS, MostRedirects);
    curl_easy_setopt(handle, CURLOPT_SSL_VERIFYPEER, 1L);
    curl_easy_setopt(handle, CURLOPT_SSL_VERIFYHOST, 2L);
    curl_easy_setopt(handle, CURLOPT_FAILONERROR, 1L);
    curl_easy_setopt(handle, CURLOPT_TIMEOUT_MS, static_cast<long>(message.timeLimitMs));
    curl_easy_setopt(handle, CURLOPT_MAXFILESIZE_LARGE, static_cast<curl_off_t>(message.sizeLimit));
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);  // an abort doesn't wait for the name to be found
    curl_easy_setopt(handle, CURLOPT_HEADERFUNCTION, &ReceiveHead);
    curl_easy_setopt(handle, CURLOPT_HEADERDATA, exchange.transfer.get());
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, &Receive);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, exchange.transfer.get());
    curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, &WatchProgress);
    curl_easy_setopt(handle, CURLOPT_XFERINFODATA, exchange.transfer.get());
    curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
    if (message.body) {
        // Without "Expect:" a large body would wait a second for leave to be sent.
        exchange.headers.reset(curl_slist_append(nullptr, "Expect:"));
        curl_slist_append(exchange.headers.get(), ("Content-Type: " + message.bodyType).c_str());
        curl_easy_setopt(handle, CURLOPT_HTTPHEADER, exchange.headers.get());
        curl_easy_setopt(handle, CURLOPT_POST, 1L);
        curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(message.body->size()));
        curl_easy_setopt(handle,
                         CURLOPT_POSTFIELDS,
                         message.body->empty() ? "" : reinterpret_cast<const char*>(message.body->data()));
    }
    return exchange;
}

/// Libcurl's own words for a code: its longer messages can hold parts of the address.
std::string Describe(CURLcode code, const Exchange& exchange) {
    constexpr long FirstRedirect = 300;  // one that is left at the end has led nowhere
    if (code != CURLE_OK && code != CURLE_HTTP_RETURNED_ERROR) return curl_easy_strerror(code);
    if (code == CURLE_OK && !exchange.transfer->hasWholeHead) return "The reply broke off";
    long status = 0;
    curl_easy_getinfo(exchange.handle.get(), CURLINFO_RESPONSE_CODE, &status);
    if (status < FirstRedirect) return "";
    return "The server answered with the error " + std::to_string(status);
}

void Finish(Transfer& transfer, std::string error) {
    if (transfer.error.empty()) transfer.error = std::move(error);
    if (!transfer.error.empty()) transfer.bytes = {};
    transfer.Leave(Transfer::State::Done);
}

/// Carries out all transfers on one thread.
class Carrier {
public:
    Carrier() : multi(curl_multi_init()) {
        if (!multi) throw Error("The web can't be used: no memory for it");
    }

    void Add(std::shared_ptr<Transfer> transfer) {
        {
            const std::lock_guard lock(mutex);
            arrived.push_back(std::move(transfer));
        }
        Wake();
    }
    void Wake() { curl_multi_wakeup(multi.get()); }
    void Stop() {
        stopping = true;
        Wake();
    }

    void Run() {
        constexpr int LongestWait = 60'000;  // milliseconds; every change wakes the thread anyway
        while (!stopping) {
            TakeArrived();
            DropAborted();
            int running = 0;
            curl_multi_perform(multi.get(), &running);
            TakeFinished();
            curl_multi_poll(multi.get(), nullptr, 0, LongestWait, nullptr);
        }
        TakeArrived();
        for (const auto& [handle, exchange] : exchanges) {
            curl_multi_remove_handle(multi.get(), handle);
            Finish(*exchange.transfer, "The program ends");
        }
        exchanges.clear();
    }

private:
    void TakeArrived() {
        std::vector<std::shared_ptr<Transfer>> batch;
        {
            const std::lock_guard lock(mutex);
            batch.swap(arrived);
        }
        for (std::shared_ptr<Transfer>& transfer : batch) {
            Exchange exchange = Prepare(std::move(transfer));
            CURL* const handle = exchange.handle.get();
            if (handle && curl_multi_add_handle(multi.get(), handle) == CURLM_OK)
                exchanges.emplace(handle, std::move(exchange));
            else
                Finish(*exchange.transfer, "The request can't be started");
        }
    }

    void DropAborted() {
        std::erase_if(exchanges, [&](const auto& entry) {
            if (entry.second.transfer->state != Transfer::State::Aborted) return false;
            curl_multi_remove_handle(multi.get(), entry.first);
            return true;
        });
    }

    void TakeFinished() {
        int left = 0;
        while (const CURLMsg* const message = curl_multi_info_read(multi.get(), &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            CURL* const handle = message->easy_handle;
            const CURLcode code = message->data.result;  // the message goes with the handle
            const auto found = exchanges.find(handle);
            curl_multi_remove_handle(multi.get(), handle);
            Finish(*found->second.transfer, Describe(code, found->second));
            exchanges.erase(found);
        }
    }

    MultiHandle multi;
    std::unordered_map<CURL*, Exchange> exchanges;  // the thread's own
    std::atomic<bool> stopping = false;
    std::mutex mutex;
    std::vector<std::shared_ptr<Transfer>> arrived;  // guarded by the mutex
};

class CurlRequest : public WebRequest {
public:
    CurlRequest(std::shared_ptr<Carrier> carrier, std::shared_ptr<Transfer> transfer)
        : carrier(std::move(carrier)), transfer(std::move(transfer)) {}
    ~CurlRequest() override { CurlRequest::Abort(); }

    bool IsDone() const override { return transfer->state != Transfer::State::Running; }
    void Abort() override {
        if (transfer->Leave(Transfer::State::Aborted)) carrier->Wake();
    }

    std::string GetError() const override {
        if (transfer->state == Transfer::State::Aborted) return "The request was aborted";
        return transfer->state == Transfer::State::Done ? transfer->error : "";
    }
    std::vector<uint8_t> TakeBytes() override {
        if (transfer->state != Transfer::State::Done) return {};
        return std::exchange(transfer->bytes, {});
    }

private:
    std::shared_ptr<Carrier> carrier;
    std::shared_ptr<Transfer> transfer;
};

/// The program's own way into the web. Its thread starts with the first request and ends with the program.
class CurlWeb : public Web {
public:
    ~CurlWeb() override {
        if (!thread.joinable()) return;
        carrier->Stop();
        thread.join();
    }

    std::unique_ptr<WebRequest> Start(WebMessage message) override {
        std::call_once(started, [this] {
            if (curl_global_init(CURL_GLOBAL_DEFAULT) != CURLE_OK) throw Error("The web can't be used");
            carrier = std::make_shared<Carrier>();
            thread = std::thread([carrier = carrier] { carrier->Run(); });
        });
        const auto transfer = std::make_shared<Transfer>();
        transfer->message = std::move(message);
        carrier->Add(transfer);
        return std::make_unique<CurlRequest>(carrier, transfer);
    }

    bool IsReachable() override {
        ifaddrs* all = nullptr;
        if (getifaddrs(&all) != 0) return false;
        const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(all, &freeifaddrs);
        for (const ifaddrs* each = all; each; each = each->ifa_next) {
            const bool isOnline = (each->ifa_flags & IFF_RUNNING) && !(each->ifa_flags & IFF_LOOPBACK);
            const int family = each->ifa_addr ? each->ifa_addr->sa_family : AF_UNSPEC;
            if (isOnline && (family == AF_INET || family == AF_INET6)) return true;
        }
        return false;
    }

private:
    std::once_flag started;
    std::shared_ptr<Carrier> carrier;
    std::thread thread;
};

}  // namespace

Web& Web::Get() {
    if (Web* const other = replacement) return *other;
    static CurlWeb own;
    return own;
}

void Web::Replace(Web* other) {
    replacement = other;
}

}  // namespace engine
