/*
 * Keeps the resource packs read from save and data files in one map for the whole process, keyed
 * by kind and index, so that repeated requests share a pack until the map is emptied.
 */
#include "library/graphics/ImagePack.h"

#include <map>
#include <mutex>
#include <utility>

#include "library/storage/SaveDataFile.h"

namespace vorel {
namespace {

struct DataFilePacks {
    std::mutex mutex;
    std::map<std::pair<int32_t, int32_t>, Ref<const ResourcePack>> opened;
};

DataFilePacks& GetDataFilePacks() {
    static DataFilePacks packs;
    return packs;
}

}  // namespace

Ref<const ResourcePack> ImagePack::OpenDataFilePack(int32_t kind, int32_t index) {
    DataFilePacks& packs = GetDataFilePacks();
    const std::pair key(kind, index);
    {
        const std::lock_guard lock(packs.mutex);
        const auto found = packs.opened.find(key);
        if (found != packs.opened.end()) return found->second;
    }
    const auto pack =
        MakeRef<const ResourcePack>(ResourcePack::OpenFromBytes(SaveDataFile::LoadData(kind, index)));
    // The lock is not held while the file loads, so two threads may both load the same pack.
    // try_emplace keeps the one stored first, and the later thread gets that instead of its own.
    const std::lock_guard lock(packs.mutex);
    return packs.opened.try_emplace(key, pack).first->second;
}

void ImagePack::CloseDataFilePacks() {
    DataFilePacks& packs = GetDataFilePacks();
    const std::lock_guard lock(packs.mutex);
    packs.opened.clear();
}

}  // namespace vorel
