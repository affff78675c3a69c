/*
 * Decodes a list of images before they are needed. The constructor copies each image's source and
 * options into an order, and workers and Finish take orders from one shared counter until none is
 * left. The finished texture travels to the main thread, which alone touches the image and gives
 * it the pixels if it still lacks them.
 */
#include "library/graphics/images/ImagePreload.h"

#include <algorithm>
#include <atomic>
#include <thread>
#include <unordered_set>

#include "engine/drawing/Renderer.h"
#include "engine/program/Application.h"
#include "engine/program/Thread.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadJob.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/images/ImageTexture.h"

namespace vorel {

/// What the workers share with the main thread. They never touch an image.
struct ImagePreload::Work {
    struct Order {
        Weak<ImageTexture> image;
        ImageTexture::Source source;
        ImageOptions options;
    };

    /// False: none is left.
    bool DecodeNext() {
        // The atomic step gives each order to one taker only. The counter may run past the end,
        // which merely means that nothing is left.
        const size_t index = next++;
        if (index >= orders.size()) return false;
        try {
            Decode(orders[index]);
        } catch (const Error&) {  // will be logged where the image is needed
        }
        return true;
    }

    static void Decode(const Order& order) {
        const auto pixels = ImageTexture::DecodePixels(order.source.GetEncoded(), order.options);
        pixels->GetHalf().GetHalf();
        while (pixels->Pack()) {
        }
        // The weak reference lets the image die in the meantime, and the worker goes on without
        // waiting.
        MainThreadInvoker::Run([waiting = order.image, pixels] { HandOver(waiting.lock(), pixels); },
                               Wait::No);
    }

    static void HandOver(const Ref<ImageTexture>& image, const std::shared_ptr<engine::Texture>& pixels) {
        // Checked again because the image may have been drawn, changed or freed since it was
        // ordered.
        if (!image || !image->source || image->HasPixels()) return;
        image->SetTexture(pixels);
        image->BecomeResident();
    }

    std::vector<Order> orders;
    std::atomic<size_t> next = 0;
};

void ImagePreload::ReserveCardSpace(int32_t pages) {
    if (engine::Application* application = engine::Application::Get())
        application->GetWindow().GetRenderer().ReserveAtlas(pages);
}

ImagePreload::ImagePreload(const std::vector<Ref<ImageTexture>>& images) : work(MakeRef<Work>()) {
    std::unordered_set<const ImageTexture*> ordered;
    for (const Ref<ImageTexture>& image : images) {
        if (!image || !image->source || !image->source->IsEncoded()) continue;
        // The frame before this one, so that MarkDrawn still reports the first draw of the current
        // frame.
        if (image->HasPixels())
            image->lastUsedFrame = std::max(image->lastUsedFrame, GameConfig::FrameCounter - 1);
        else if (ordered.insert(image.get()).second)
            work->orders.push_back({image, *image->source, image->options});
    }

    constexpr size_t MostWorkers = 4;
    // The number of cores may be reported as 0, which gives one worker. 4 cores give 2, and 8 or
    // more give the full 4 if there are enough orders.
    const size_t spareCores = std::max(std::thread::hardware_concurrency() / 2, 1u);
    while (workers.size() < std::min({MostWorkers, spareCores, work->orders.size()}))
        workers.push_back(ThreadJob::Start([shared = work](const ThreadJob& job) {
            // The sleep ends the thread when the program does
            while (!job.IsCancelled() && shared->DecodeNext()) engine::Thread::Sleep(0);
            return 0;
        }));
}

ImagePreload::~ImagePreload() {
    for (const Ref<ThreadJob>& worker : workers) worker->Cancel();
}

void ImagePreload::Finish() {
    while (work->DecodeNext()) {
    }
    // Waits for decodes under way, so that Drain then finds all their textures queued.
    for (const Ref<ThreadJob>& worker : workers) worker->CancelAndWait();
    MainThreadInvoker::Drain();
}

}  // namespace vorel
