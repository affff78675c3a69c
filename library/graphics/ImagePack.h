#pragma once

#include <cstdint>

#include "library/foundation/Ref.h"
#include "library/storage/ResourcePack.h"

namespace vorel {

/// The images, animations and sounds of one resource pack. So far only the packs in data files stand.
class ImagePack {
public:
    /// The resource pack inside a numbered save file or data file; opened once.
    static Ref<const ResourcePack> OpenDataFilePack(int32_t kind, int32_t index);
    static void CloseDataFilePacks();
};

}  // namespace vorel
