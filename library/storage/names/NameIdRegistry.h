#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

namespace vorel {

class InputStream;
class OutputStream;
class ResourcePack;

/// Small numbers that stand for names in stored data. Those below `FirstRuntimeId` are shipped, the others
/// are given out as names come up, and have to be stored beside the data. Main thread only.
class NameIdRegistry {
public:
    static constexpr int32_t FirstRuntimeId = 1'000'000;

    /// The same number for the same name in the same context; a new name gets the next that is free.
    static int32_t GetId(const Text& name);
    static Text GetName(int32_t id);  // null: none has the number

    /// The same name means something else in another context. Null at first.
    static void SetContext(const Text& context);
    /// Frees the numbers of the context's names.
    static void RemoveContextEntries();

    /// Replaces the shipped names by those of the pack. Null, or a pack without any: there are none.
    static void LoadTable(const ResourcePack* pack);

    static void WriteRuntimeEntries(OutputStream& output);
    /// Replaces all that were given out, or none when the data is damaged. No data: none were.
    static void ReadRuntimeEntries(InputStream& input);
};

}  // namespace vorel
