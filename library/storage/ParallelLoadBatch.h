#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <functional>
#include <vector>

#include "library/foundation/Ref.h"
#include "library/foundation/Text.h"

namespace vorel {

/// Loads several things at once, on workers.
class ParallelLoadBatch {
public:
    using Load = std::function<void()>;

    /// Takes the place of the entry with the same name, if there is one.
    void AddCallback(const Text& name, Load load);

    /// Runs what has not succeeded yet, and returns when all of it has ended. Raises the error of the first
    /// entry that failed. On the main thread, what others post there goes on meanwhile.
    void RunAll();

    /// How many of the entries are done. Any thread, once all are added.
    int32_t GetProgressPercent() const;

private:
    enum class State { New, Running, Done, Failed };
    struct Entry {
        Text name;
        Load load;
        std::atomic<State> state = State::New;
        std::exception_ptr error = nullptr;  // of the last run; read once it has ended

        void Run();
    };

    std::vector<Ref<Entry>> entries;  // shared with the workers
};

}  // namespace vorel
