#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <optional>
#include <type_traits>
#include <utility>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class ThreadJob;
}

namespace game {

/// Why a job came to nothing.
struct JobFailure {
    std::exception_ptr error;
    vorel::Text text;                // a plain sentence for the player
    std::optional<int32_t> refusal;  // the server's code; with it, the text is in the server's words
};

/// Work on a thread of its own, whose outcome is acted on between two frames. The work may outlive the job,
/// so it takes copies of what it needs, and it may run twice: the second time under a new account. The
/// handlers are called by `Poll` alone, and may name the job's owner.
class ServerJob {
public:
    using OnFailure = std::function<void(const JobFailure&)>;

    ServerJob() = default;
    ~ServerJob() { Cancel(); }
    ServerJob(const ServerJob&) = delete;
    ServerJob& operator=(const ServerJob&) = delete;

    /// In place of the one that runs. `then` gets what the work returns; its own errors are failures too.
    template <typename Work, typename Then>
    void Start(Work work, Then then, OnFailure failed) {
        using Result = std::invoke_result_t<Work&>;
        if constexpr (std::is_void_v<Result>) {
            Launch(std::move(work), std::move(then), std::move(failed));
        } else {
            const auto result = vorel::MakeRef<std::optional<Result>>();
            Launch([=] { result->emplace(work()); }, [=] { then(std::move(**result)); }, std::move(failed));
        }
    }

    bool IsRunning() const { return worker != nullptr; }  // until its outcome was handed over
    void Poll();
    /// No handler is called after it.
    void Cancel();

private:
    void Launch(std::function<void()> work, std::function<void()> then, OnFailure failed);

    vorel::Ref<vorel::ThreadJob> worker;
    std::function<void()> onDone;
    OnFailure onFailure;
};

}  // namespace game
