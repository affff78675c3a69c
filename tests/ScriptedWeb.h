#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "engine/web/Web.h"

/// What a `ScriptedWeb` lets come back.
struct ScriptedReply {
    std::string payload;     // with its status
    std::string error = "";  // in place of a reply
    bool isNever = false;
};

/// Stands in for the web as long as it lives, and keeps what was asked. The script is called on any thread.
class ScriptedWeb : public engine::Web {
public:
    using Script = std::function<ScriptedReply(const engine::WebMessage&)>;

    explicit ScriptedWeb(Script script) : script(std::move(script)) { Replace(this); }
    ~ScriptedWeb() override { Replace(nullptr); }

    std::unique_ptr<engine::WebRequest> Start(engine::WebMessage message) override {
        {
            const std::lock_guard lock(mutex);
            messages.push_back(message);
        }
        return std::make_unique<Request>(script(message), openRequests);
    }
    bool IsReachable() override { return isReachable; }

    std::vector<engine::WebMessage> GetMessages() const {
        const std::lock_guard lock(mutex);
        return messages;
    }
    /// Counts the requests that their owners still hold.
    int GetOpenRequests() const { return *openRequests; }

    std::atomic<bool> isReachable = true;

private:
    class Request : public engine::WebRequest {
    public:
        Request(ScriptedReply reply, std::shared_ptr<std::atomic<int>> open)
            : reply(std::move(reply)), open(std::move(open)) {
            ++*this->open;
        }
        ~Request() override { --*open; }

        bool IsDone() const override { return !reply.isNever || isAborted; }
        void Abort() override { isAborted = true; }
        std::string GetError() const override { return isAborted ? "aborted" : reply.error; }
        std::vector<uint8_t> TakeBytes() override { return {reply.payload.begin(), reply.payload.end()}; }

    private:
        ScriptedReply reply;
        std::shared_ptr<std::atomic<int>> open;
        std::atomic<bool> isAborted = false;
    };

    Script script;
    mutable std::mutex mutex;
    std::vector<engine::WebMessage> messages;  // guarded by the mutex
    std::shared_ptr<std::atomic<int>> openRequests = std::make_shared<std::atomic<int>>(0);
};
