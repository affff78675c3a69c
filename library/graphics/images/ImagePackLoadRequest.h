#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class ImagePack;

/// The loading of an image pack, put off until somebody runs it: into a field that has none yet, or by
/// functions that know what to do.
class ImagePackLoadRequest {
public:
    /// Names a field and keeps alive what it belongs to: `Field(owner, &owner->pack)`.
    using Field = Ref<Ref<ImagePack>>;
    using Callback = std::function<void(const Text& argument)>;

    // Null: a new pack
    static ImagePackLoadRequest CreateCallback(std::vector<Callback> callbacks, const Text& argument);

    /// On any thread. When loading fails, the error is raised and the field stays empty.
    void Run();

    // Nothing asks for these now

    // Null: a new pack
    static ImagePackLoadRequest CreateForFile(Field field, const Text& fileName,
                                              const Ref<ImagePack>& pack = nullptr);
    /// From the data file with this index.
    static ImagePackLoadRequest CreateForSaveFile(Field field, int32_t index,
                                                  const Ref<ImagePack>& pack = nullptr);

    bool IsDone() const { return isDone; }

private:
    void Load() const;

    Field field;
    Ref<ImagePack> pack;
    Text fileName;
    int32_t saveFileIndex = -1;  // -1: the pack lies in the file of that name
    std::vector<Callback> callbacks;
    Text argument;
    bool isDone = false;
};

}  // namespace vorel
