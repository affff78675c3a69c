/*
 * Runs tasks on the main thread under a lock that the frames share, and builds a byte image of
 * changing data on a worker. `Start` launches `ThreadMain`, which goes through `MakeImage`,
 * `RunPasses` and `RunPass` until the sections have settled, and then hands the finished record
 * on. `stopRequested` and `restartRequested` are the signals to the worker, which looks at them
 * between sections and gives up early. Tasks noted for the end of a frame wait in `isWanted` until
 * `Release` runs them. `mutex` guards short decisions, `monitor` the whole of a main thread run.
 */
#include "library/device/screens/BackgroundWorkerJob.h"

#include <algorithm>
#include <exception>
#include <utility>

#include "engine/program/Clock.h"
#include "library/device/screens/LibraryScreen.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/lists/ArrayTools.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/records/TypedRecord.h"

namespace vorel {
namespace {

constexpr int MostPasses = 5;

BackgroundWorkerJob* currentJob = nullptr;

/// False when the arrays are not of one length.
template <typename T>
bool CopyInPlace(const Array<T>& destination, const Array<T>& source) {
    if (destination.IsNull() || source.IsNull() || destination.Length() != source.Length()) return false;
    std::ranges::copy(source, destination.begin());
    return true;
}

}  // namespace

struct BackgroundWorkerJob::Section {
    int32_t index;
    int32_t changes = 0;  // how often it has changed while it was produced
    Bytes previous = nullptr, bytes = nullptr;

    // Without bytes a section is never stable. Otherwise one read during a standstill is, as
    // `RunPass` gives it the same array twice.
    bool IsStable() const { return !bytes.IsNull() && ArrayTools::ArraysEqual(previous, bytes); }

    /// Counts which have changed. False: none has.
    static bool NoteChanges(std::vector<Section>& sections) {
        bool hasChanged = false;
        for (Section& section : sections) {
            if (section.IsStable()) continue;
            ++section.changes;
            hasChanged = true;
        }
        return hasChanged;
    }
};

/// All sections, each produced once more. Null: the job had to give up.
struct BackgroundWorkerJob::Pass {
    Ref<TypedRecord> record;
    bool isUndisturbed = false;  // no frame has come in between
};

/// How one image came about.
struct BackgroundWorkerJob::Statistics {
    int passes = 0;
    int64_t heldUpMs = 0, lastHeldUpMs = 0;  // how long the frames had to wait
    Text changedSections = u"";

    Text ToText(int64_t passesMs, int64_t allMs) const {
        Text text =
            Number(passes) + u" passes in " + Number(passesMs) + u" ms, " + Number(allMs) + u" ms in all";
        if (!changedSections.IsEmpty()) text += u"; changed:" + changedSections;
        // After passes that held the frames up for 3, 4 and 5 ms this reads 5 of 12.
        if (heldUpMs > 0)
            text += u"; held the frames up for " + Number(lastHeldUpMs) + u" of " + Number(heldUpMs) + u" ms";
        return text;
    }
    static Text Number(int64_t number) { return BoxedLong::ToText(number); }
};

BackgroundWorkerJob::BackgroundWorkerJob() {
    currentJob = this;
}
BackgroundWorkerJob::~BackgroundWorkerJob() {
    // The derived part is gone by now, so a worker still running would no longer reach its
    // overrides of `OnRunBegin` and `OnRunEnd`.
    StopAndWait();
    if (currentJob == this) currentJob = nullptr;
}

BackgroundWorkerJob* BackgroundWorkerJob::GetCurrent() {
    return currentJob;
}

void BackgroundWorkerJob::SetCurrent(BackgroundWorkerJob* job) {
    currentJob = job;
}

void BackgroundWorkerJob::RunLocked() {
    const std::lock_guard lock(monitor);
    LockedStep();
}

void BackgroundWorkerJob::RunOnMainThread(BackgroundWorkerJob& job) {
    MainThreadInvoker::Run([&] { job.RunLocked(); });
}

void BackgroundWorkerJob::RunOnMainThread(const std::function<void()>& work) {
    MainThreadInvoker::Run(work);
}

void BackgroundWorkerJob::PostMainThreadRun(BackgroundWorkerJob& job, Task task, When when) {
    if (when == When::AtFrameEnd) {
        // Several requests for a task within one frame become a single run.
        job.isWanted[static_cast<size_t>(task)] = true;
        return;
    }
    MainThreadInvoker::Run([&] {
        job.RunTask(task);
        WebResourceClient::GetInstance().deferredRequests.StartDeferredWorker();
    });
}

void BackgroundWorkerJob::RunTask(Task task) {
    const std::lock_guard lock(monitor);
    OnMainThreadRunBegin();
    // Gives the lock back after an error too. It is made after `OnMainThreadRunBegin`, so a begin
    // that fails is not ended.
    struct End {
        BackgroundWorkerJob& job;
        ~End() { job.OnMainThreadRunEnd(false); }
    } const end{*this};

    if (task == Task::First) StopAndWait();
    WebResourceClient& client = WebResourceClient::GetInstance();
    client.BeforeMainThreadRun();
    OnRunBegin();
    MainThreadRun(task);
    OnRunEnd();
    client.AfterMainThreadRun();
}

bool BackgroundWorkerJob::TryAcquire() {
    const std::lock_guard lock(mutex);
    // The owner gets in again and raises the count: taken twice, the lock needs two releases, or
    // one at the end of a frame.
    if (lockCount > 0 && !lockOwner.IsCurrentThread()) return false;
    lockOwner = ThreadWrapper::GetCurrent();
    ++lockCount;
    return true;
}

void BackgroundWorkerJob::Acquire() {
    for (;;) {
        try {
            // An interruption does not end the wait: it starts again, and `Acquire` returns only
            // with the lock held.
            MainThreadInvoker::WaitUntil([this] { return TryAcquire(); }, 10, 0);
            return;
        } catch (const InterruptedError&) {
        }
    }
}

void BackgroundWorkerJob::Release(bool isFrameEnd) {
    {
        const std::lock_guard lock(mutex);
        if (lockOwner.IsCurrentThread() && (--lockCount < 1 || isFrameEnd)) {
            lockCount = 0;
            lockOwner = {};
        }
    }
    if (!isFrameEnd) return;
    for (const Task task : {Task::First, Task::Second}) {
        // `mutex` must be free again by now, as the task takes the job's lock through it. The note
        // is cleared before the run, so a request for the same task made during the run stays for
        // the next frame end.
        if (isWanted[static_cast<size_t>(task)].exchange(false)) PostMainThreadRun(*this, task, When::Now);
    }
}

void BackgroundWorkerJob::Start(bool useThread, Image newImage) {
    if (!newImage.record) return;
    if (!useThread || SingleThreadSwitch) {
        StopAndWait();
        MakeImageAtOnce(newImage);
        return;
    }

    // Also renewed when the worker is running already. `IsOwnScreenOnTop` reads the list on the
    // main thread, which writes it here, so it needs no lock.
    ownScreens.clear();
    const ScreenStack* const stack = ScreenStack::GetInstance();
    for (int32_t i = 0; stack && i < stack->GetCount(); ++i) {
        if (stack->GetAt(i)->IsLive()) ownScreens.push_back(stack->GetAt(i));
    }

    const std::lock_guard lock(mutex);
    if (isWorking) {
        restartRequested = true;
        return;
    }
    image = std::move(newImage);
    worker = ThreadWrapper([this] { ThreadMain(); });
    worker.Start();
    // The worker can report its end only under `mutex`, which is still held, so this cannot
    // overwrite its `false`.
    isWorking = true;
}

void BackgroundWorkerJob::StopAndWait() {
    // Takes the flag back after an error as well; left set, it would make the next worker give up.
    struct Request {
        std::atomic<bool>& flag;
        explicit Request(std::atomic<bool>& flag) : flag(flag) { flag = true; }
        ~Request() { flag = false; }
    } const request(stopRequested);

    // The worker may itself be waiting for an answer from the main thread, as in
    // `IsOwnScreenOnTop`. A `Join` alone would then leave both waiting for each other.
    MainThreadInvoker::WaitUntil([this] { return IsWorkerFinished(); }, 1, 0);
    worker.Join();  // its last moments need nobody
}

void BackgroundWorkerJob::MakeImageAtOnce(const Image& request) {
    const Array<Bytes>& sections = request.record->ByteArrays();
    if (sections.IsNull()) return;
    // The sections are written into the caller's own record, not into a clone, so its former
    // arrays go back when this ends, also by an error.
    struct Restore {
        const Array<Bytes> sections, before = sections.Copy();
        ~Restore() { std::ranges::copy(before, sections.begin()); }
    } const restore{sections};

    if (request.onRunStart) request.onRunStart();
    if (request.onPassStart) request.onPassStart();
    for (int32_t i = 0; i < sections.Length(); ++i) sections[i] = request.produceSection(i);
    if (request.onSections) request.onSections(sections);
    if (request.onResult) request.onResult(request.record->ToBytes());
}

void BackgroundWorkerJob::ThreadMain() {
    try {
        do {
            try {
                MakeImage();
            } catch (const std::exception& error) {
                // An error ends only this image: a restart asked for meanwhile still gets its turn
                // through `MustStartOver`.
                DebugLog::LogObject(error);
                if (image.reportsTimes) PlatformFacade::LogOnMainThread(Text::FromUtf8(error.what()));
            }
        } while (MustStartOver());
    } catch (...) {  // the program ends
        const std::lock_guard lock(mutex);
        isWorking = false;
        throw;
    }
}

/// Decides under the lock, so that a start is either seen here or finds no worker.
bool BackgroundWorkerJob::MustStartOver() {
    const std::lock_guard lock(mutex);
    // A stop outweighs a restart. The pending restart is dropped below, so that `IsBusy` does not
    // go on reporting it.
    if (restartRequested && !stopRequested) return true;
    restartRequested = false;
    isWorking = false;
    return false;
}

void BackgroundWorkerJob::MakeImage() {
    const int64_t start = engine::Clock::SteadyMilliseconds();
    isProducing = true;
    OnRunBegin();
    if (image.onRunStart) image.onRunStart();
    restartRequested = false;  // the image will hold whatever called for it until now

    Statistics statistics;
    const int64_t passesStart = engine::Clock::SteadyMilliseconds();
    const Ref<TypedRecord> record = RunPasses(statistics);
    const int64_t passesMs = engine::Clock::SteadyMilliseconds() - passesStart;
    // Nothing is delivered, and `OnRunEnd` is not called, after a stop, a restart or once another
    // screen lies on top.
    if (MustGiveUp() || !IsOwnScreenOnTop()) return;

    isProducing = false;
    if (record && image.onResult) image.onResult(record->ToBytes());
    OnRunEnd();
    if (image.reportsTimes && !MustGiveUp())
        PlatformFacade::LogOnMainThread(
            statistics.ToText(passesMs, engine::Clock::SteadyMilliseconds() - start));
}

/// Produces every section until it comes out the same twice. What has changed is produced again while the
/// screens stand still. Null: it had to give up.
Ref<TypedRecord> BackgroundWorkerJob::RunPasses(Statistics& statistics) {
    const int32_t count = image.record->GetCount(TypedRecordFieldType::ByteArrays);
    Array<Bytes> results(count);
    std::vector<Section> sections;
    for (int32_t i = 0; i < count; ++i) sections.push_back({i});

    // Round 0 gives the first pass something to compare with.
    for (int round = 0; round <= MostPasses; ++round) {
        statistics.passes = std::max(round, 1);
        // In the last round every section counts as changed, so all are read in one standstill and
        // need no comparison with an earlier pass.
        if (round == MostPasses)
            for (Section& section : sections) ++section.changes;

        const auto [record, isUndisturbed] = RunPass(sections, statistics);
        if (!record) return nullptr;
        for (const Section& section : sections) results[section.index] = section.bytes;
        if (image.onSections) image.onSections(results);
        // An undisturbed pass is enough at once, even round 0. After a disturbed round 0 nothing
        // is compared, as there are no earlier bytes yet. If section 2 differs between rounds 0
        // and 1, its count becomes 1 and round 2 reads it during the standstill.
        if (!isUndisturbed && (round == 0 || Section::NoteChanges(sections))) continue;

        for (const Section& section : sections)
            if (section.changes > 0) statistics.changedSections += u" " + Statistics::Number(section.index);
        CopySectionsInto(*record, results);
        return record;
    }
    throw Error("background job: the data changes faster than it can be read");
}

BackgroundWorkerJob::Pass BackgroundWorkerJob::RunPass(std::vector<Section>& sections,
                                                       Statistics& statistics) {
    struct StandStill {
        ScreenStack& stack;
        Statistics& statistics;
        StandStill(ScreenStack& stack, Statistics& statistics) : stack(stack), statistics(statistics) {
            stack.BeginBackgroundWork();
        }
        ~StandStill() {
            statistics.lastHeldUpMs = stack.EndBackgroundWork();
            statistics.heldUpMs += statistics.lastHeldUpMs;
        }
    };

    WaitForOwnScreen();
    if (MustGiveUp()) return {};
    // Only after the check above: a wait cut short by a stop says nothing about whether there is a
    // stack.
    ScreenStack& stack = *ScreenStack::GetInstance();
    Ref<TypedRecord> record;
    int64_t frame = 0;
    {
        const StandStill standStill(stack, statistics);
        if (!stack.WaitForPassEnd()) return {};
        frame = stack.GetFrameClock();
        if (image.onPassStart) image.onPassStart();
        record = image.record->Clone();  // with the byte arrays of the records inside
        for (Section& section : sections) {
            if (MustGiveUp()) return {};
            // Read while the screens stand still, it needs no second reading; equal `previous` and
            // `bytes` make it stable.
            if (section.changes > 0) section.previous = section.bytes = image.produceSection(section.index);
        }
    }
    for (Section& section : sections) {
        if (MustGiveUp()) return {};
        // Read after the standstill. The bytes of the last pass were read before it, so if both
        // are equal, the section held them during it too, unless it changed and changed back. It
        // then fits the sections and values taken there.
        if (section.changes == 0)
            section.previous = std::exchange(section.bytes, image.produceSection(section.index));
    }
    return {record, stack.GetFrameClock() == frame};
}

void BackgroundWorkerJob::CopyValuesFrom(TypedRecord& destination, const TypedRecord& source) {
    if (!CopyInPlace(destination.Ints(), source.Ints())) destination.SetInts(source.Ints());
    if (!CopyInPlace(destination.Longs(), source.Longs())) destination.SetLongs(source.Longs());
    if (!CopyInPlace(destination.Texts(), source.Texts())) destination.SetTexts(source.Texts());

    const Array<Ref<TypedRecord>>& records = source.Records();
    if (records.IsNull()) return destination.SetRecords(nullptr);
    // With 3 records here and 2 in the source, a new array of 2 takes their place and its records
    // are made anew below.
    if (destination.Records().IsNull() || destination.Records().Length() != records.Length())
        destination.SetRecords(Array<Ref<TypedRecord>>(records.Length()));
    for (int32_t i = 0; i < records.Length(); ++i) {
        Ref<TypedRecord>& copy = destination.Records()[i];
        if (!records[i]) {
            copy = nullptr;
            continue;
        }
        if (!copy) copy = MakeRef<TypedRecord>();
        CopyValuesFrom(*copy, *records[i]);
    }
}

TypedRecord& BackgroundWorkerJob::CopySectionsInto(TypedRecord& destination, const Array<Bytes>& sections) {
    for (int32_t i = 0; i < sections.Length(); ++i) destination.ByteArrays()[i] = sections[i];
    return destination;
}

bool BackgroundWorkerJob::IsOwnScreenOnTop() const {
    return MainThreadInvoker::RunWithResult([this] {
        const ScreenStack* const stack = ScreenStack::GetInstance();
        const Ref<LibraryScreen> top = stack ? stack->GetTop() : nullptr;
        // `top` is tested first: a screen that no longer exists locks to null and would equal a
        // missing top.
        return top && std::ranges::any_of(ownScreens, [&](const auto& own) { return own.lock() == top; });
    });
}

void BackgroundWorkerJob::WaitForOwnScreen() const {
    while (!stopRequested && !IsOwnScreenOnTop()) {
        const bool isAlone = MainThreadInvoker::RunWithResult([] {
            const ScreenStack* const stack = ScreenStack::GetInstance();
            // With a single screen, the one on top has just proved not to be an own one, and none
            // can lie beneath it.
            return !stack || stack->GetCount() < 2;
        });
        if (isAlone) throw Error("background job: the screens that it belongs to are closed");
        ThreadWrapper::Sleep(100);
    }
}

}  // namespace vorel
