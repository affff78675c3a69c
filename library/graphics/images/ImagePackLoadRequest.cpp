/*
 * Describes a pack loading that runs later, set up either with a field to fill or with callbacks.
 * Run fills the field if it is still empty, from a named file or a save file, then hands the
 * argument to each callback.
 */
#include "library/graphics/images/ImagePackLoadRequest.h"

#include <utility>

#include "library/graphics/images/ImagePack.h"
#include "library/storage/files/SaveDataFile.h"

namespace vorel {

ImagePackLoadRequest ImagePackLoadRequest::CreateForFile(Field field, const Text& fileName,
                                                         const Ref<ImagePack>& pack) {
    ImagePackLoadRequest request;
    request.field = std::move(field);
    request.fileName = fileName;
    request.pack = pack;
    return request;
}

ImagePackLoadRequest ImagePackLoadRequest::CreateForSaveFile(Field field, int32_t index,
                                                             const Ref<ImagePack>& pack) {
    // The name stays null, since the index set below decides where Load reads from.
    ImagePackLoadRequest request = CreateForFile(std::move(field), nullptr, pack);
    request.saveFileIndex = index;
    return request;
}

ImagePackLoadRequest ImagePackLoadRequest::CreateCallback(std::vector<Callback> callbacks,
                                                          const Text& argument) {
    ImagePackLoadRequest request;
    request.callbacks = std::move(callbacks);
    request.argument = argument;
    return request;
}

void ImagePackLoadRequest::Run() {
    if (field && !*field) Load();
    for (const Callback& callback : callbacks) callback(argument);
    // Reached only if nothing above has thrown, so a failed request does not count as done.
    isDone = true;
}

void ImagePackLoadRequest::Load() const {
    constexpr int32_t GameData = 1;
    const Ref<ImagePack> loading = pack ? pack : ImagePack::Create();
    // Index 0 and above select a save file; -1 is the default.
    if (saveFileIndex == -1)
        loading->LoadFromFile(fileName);
    else
        loading->LoadFromResourcePack(SaveDataFile::LoadData(GameData, saveFileIndex));
    *field = loading;
}

}  // namespace vorel
