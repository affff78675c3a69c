#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <mutex>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class LibraryScreen;
class TypedRecord;

/// Runs its steps on the main thread for whoever asks, one after another, and makes a consistent image of
/// live data on a worker while the game goes on. The game's context is one.
///
/// A class whose `Start` is used calls `StopAndWait` first of all in its destructor.
class BackgroundWorkerJob {
public:
    /// What an image is made of. The functions are called on the worker.
    struct Image {
        Ref<TypedRecord> record;  // its byte arrays are the sections
        /// Makes a section from live data, which may change meanwhile.
        std::function<Bytes(int32_t section)> produceSection;

        // These may be missing
        std::function<void()> onRunStart = nullptr;   // before everything, also when it starts over
        std::function<void()> onPassStart = nullptr;  // while the screens stand still
        /// Gets the sections each time that all were produced.
        std::function<void(const Array<Bytes>&)> onSections = nullptr;
        std::function<void(const Bytes&)> onResult = nullptr;  // gets the finished record

        bool reportsTimes = false;
    };
    enum class Task { First, Second };
    enum class When { Now, AtFrameEnd };

    BackgroundWorkerJob();
    virtual ~BackgroundWorkerJob();
    BackgroundWorkerJob(const BackgroundWorkerJob&) = delete;
    BackgroundWorkerJob& operator=(const BackgroundWorkerJob&) = delete;

    /// The newest job, or null.
    static BackgroundWorkerJob* GetCurrent();

    // Work on the main thread. Whoever asks waits until it's done, and gets its errors.

    /// The job's `RunLocked`.
    static void RunOnMainThread(BackgroundWorkerJob& job);
    static void RunOnMainThread(const std::function<void()>& work);
    /// The job's `MainThreadRun`. Nobody waits for the end of the frame: that is only noted. The first task
    /// makes a running worker give up.
    static void PostMainThreadRun(BackgroundWorkerJob& job, Task task, When when);

    // Every frame begins with the first and ends with the second, and every run on the main thread too.

    virtual void OnMainThreadRunBegin() { Acquire(); }
    virtual void OnMainThreadRunEnd(bool isFrameEnd) { Release(isFrameEnd); }

    /// Takes the job's lock, which its holder can take again. The frames and the tasks need it too: a worker
    /// that holds it must not wait for them.
    void Acquire();
    /// At the end of a frame the lock is free however often it was taken, and what was noted for it runs.
    void Release(bool isFrameEnd);

    // The worker

    /// Keeps its work on the thread that starts it: for looking for faults.
    static inline bool SingleThreadSwitch = false;

    /// Makes the worker give up. Main thread only.
    void StopAndWait();
    bool IsWorkerFinished() const { return !isWorking; }

    // Nothing asks for these now

    static void SetCurrent(BackgroundWorkerJob* job);

    // Work on the main thread

    /// The job's `LockedStep`, on the calling thread.
    void RunLocked();

    // The worker

    /// Makes the image on a worker, or at once: also where the host wants no threads. A start while the
    /// worker runs makes it start over, with the image of its first start. Main thread only.
    void Start(bool useThread, Image image);
    bool IsBusy() const { return stopRequested || restartRequested; }
    bool IsDelivering() const { return isWorking && isProducing && IsOwnScreenOnTop(); }
    /// Whether the screen on top was open at the `Start`.
    bool IsOwnScreenOnTop() const;
    /// For the worker. Raises an error when no such screen can come back.
    void WaitForOwnScreen() const;
    /// The numbers and texts, also of the records inside; no byte arrays. Arrays of the right length stay the
    /// same arrays.
    static void CopyValuesFrom(TypedRecord& destination, const TypedRecord& source);
    static TypedRecord& CopySectionsInto(TypedRecord& destination, const Array<Bytes>& sections);

protected:
    /// What `RunOnMainThread` asks for: nothing else of this kind runs meanwhile on another thread.
    virtual void LockedStep() = 0;
    virtual void MainThreadRun(Task task) = 0;
    // Around the making of each image, and around `MainThreadRun`
    virtual void OnRunBegin() {}
    virtual void OnRunEnd() {}

    std::array<int64_t, 2> spareStamps = {};  // for the derived class alone

private:
    struct Statistics;
    struct Section;
    struct Pass;

    bool TryAcquire();
    void RunTask(Task task);

    static void MakeImageAtOnce(const Image& request);
    void ThreadMain();
    void MakeImage();
    Ref<TypedRecord> RunPasses(Statistics& statistics);
    Pass RunPass(std::vector<Section>& sections, Statistics& statistics);
    bool MustGiveUp() const { return stopRequested || restartRequested; }
    bool MustStartOver();

    std::recursive_mutex monitor;                 // held while the job runs something on the main thread
    std::array<std::atomic<bool>, 2> isWanted{};  // by task: at the end of the frame

    std::mutex mutex;  // guards the lock's owner and count, and the beginning and end of the worker
    ThreadWrapper lockOwner;
    int32_t lockCount = 0;

    Image image;
    std::vector<Weak<LibraryScreen>> ownScreens;  // those that were open at the start
    ThreadWrapper worker;
    std::atomic<bool> isWorking = false;
    std::atomic<bool> isProducing = false;  // not yet delivering
    std::atomic<bool> stopRequested = false;
    std::atomic<bool> restartRequested = false;
};

}  // namespace vorel
