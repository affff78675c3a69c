/*
 * Runs a list of load requests on several threads and waits until they have ended. Entries are
 * added first, one for each key; RunAll marks those not done as running, and workers take them by
 * a shared counter. The outcome goes into each entry's atomic state, which the waiting thread
 * polls. Failed entries stay in the list, so another RunAll tries them again.
 */
#include "library/services/requests/ParallelLoadBatch.h"

#include <algorithm>
#include <thread>
#include <utility>

#include "engine/program/Thread.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"

namespace vorel {

void ParallelLoadBatch::AddCallback(ImagePackLoadRequest::Callback callback, const Text& name) {
    AddEntry(name, ImagePackLoadRequest::CreateCallback({std::move(callback)}, name));
}

void ParallelLoadBatch::AddImagePack(const Field& field, const Text& fileName, const Ref<ImagePack>& pack) {
    AddEntry(field, ImagePackLoadRequest::CreateForFile(field, fileName, pack));
}

void ParallelLoadBatch::AddImagePack(const Field& field, int32_t dataIndex, const Ref<ImagePack>& pack) {
    AddEntry(field, ImagePackLoadRequest::CreateForSaveFile(field, dataIndex, pack));
}

void ParallelLoadBatch::AddEntry(const Key& key, ImagePackLoadRequest request) {
    // A replacement starts as New, so it is loaded even if the one before was done.
    const auto entry = MakeRef<Entry>(key, std::move(request));
    const auto same = std::ranges::find(entries, key, &Entry::key);
    if (same == entries.end())
        entries.push_back(entry);
    else
        *same = entry;
}

void ParallelLoadBatch::Entry::Run() {
    State end = State::Done;
    try {
        engine::Thread::Sleep(0);  // once the program ends, nothing more is begun
        request.Run();
    } catch (...) {
        error = std::current_exception();  // for the thread that waits
        end = State::Failed;
    }
    // Comes last: the waiting thread reads the error once the state is no longer Running.
    state = end;
}

void ParallelLoadBatch::RunAll() {
    const auto waiting = MakeRef<std::vector<Ref<Entry>>>();
    for (const Ref<Entry>& entry : entries) {
        if (entry->state == State::Done) continue;
        // Set before any worker starts, because the wait below takes every other state for ended.
        entry->state = State::Running;
        entry->error = nullptr;
        waiting->push_back(entry);
    }

    // Shared, since a worker still looks for a next place after the last entry has ended, when
    // this method may have returned.
    const auto next = MakeRef<std::atomic<size_t>>(0);
    // The processor count can be reported as 0, hence at least 1. Three entries on eight cores get
    // three workers, and no entries get none.
    const size_t workers =
        std::min<size_t>(waiting->size(), std::max(std::thread::hardware_concurrency(), 1u));
    for (size_t i = 0; i < workers; ++i) {
        ThreadWrapper([waiting, next] {
            for (size_t place = (*next)++; place < waiting->size(); place = (*next)++)
                (*waiting)[place]->Run();
        }).Start();
    }

    constexpr int64_t PollMs = 10;
    const auto hasEnded = [](const auto& entry) { return entry->state != State::Running; };
    MainThreadInvoker::WaitUntil([&] { return std::ranges::all_of(*waiting, hasEnded); }, PollMs, 0);
    // The first is by place in the list, not by time.
    for (const Ref<Entry>& entry : *waiting)
        if (entry->error) std::rethrow_exception(entry->error);
}

int32_t ParallelLoadBatch::GetProgressPercent() const {
    if (entries.empty()) return 100;
    // Failed entries don't count: with one of four failed, it stays at 75.
    const auto isDone = [](const auto& entry) { return entry->state == State::Done; };
    return static_cast<int32_t>(std::ranges::count_if(entries, isDone) * 100 /
                                static_cast<int64_t>(entries.size()));
}

}  // namespace vorel
