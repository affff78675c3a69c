#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <vector>

#include "game/screens/start/StoredAtlas.h"

namespace vorel {
class ImagePack;
}

namespace game {

/// How far a piece of work has come; one thread counts, another shows it.
struct Progress {
    void Begin(int32_t newTotal) {
        done = 0;
        total = newTotal;
    }
    int32_t GetPercent() const;

    std::atomic<int32_t> done = 0, total = 0;
};

/// Loads the sheets, and puts their small images on the pages of the texture atlas.
class AtlasBuildJob {
public:
    using PackLoader = std::function<vorel::Ref<vorel::ImagePack>(Sheet sheet)>;               // on workers
    using PackSetter = std::function<void(Sheet sheet, const vorel::Ref<vorel::ImagePack>&)>;  // main thread

    /// Rounds sides up to powers of two. Raises an error for one below 256, and for a sheet that comes twice.
    AtlasBuildJob(std::vector<AtlasGroup> groups, PackLoader loader, PackSetter setter);

    /// For a worker, while the main thread runs its frames. Keeps to the index of the last start where that
    /// still fits, and returns the one for the next. Each sheet that is loaded counts one in the progress.
    vorel::Bytes Build(const vorel::Bytes& storedIndex, const vorel::Ref<Progress>& progress);

private:
    using Images = std::vector<vorel::Ref<vorel::ImageTexture>>;

    std::vector<vorel::Ref<vorel::ImagePack>> LoadPacks(const vorel::Ref<Progress>& progress) const;
    std::vector<Images> ChooseImages(const std::vector<vorel::Ref<vorel::ImagePack>>& packs) const;

    std::vector<AtlasGroup> groups;
    PackLoader loader;
    PackSetter setter;
};

}  // namespace game
