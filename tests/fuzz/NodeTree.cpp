/*
 * Reads a sequence of nodes from the input, writes it to memory, turns it into text and runs it,
 * in that order. An Error at any step skips the later ones.
 */
#include <cstddef>
#include <cstdint>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/storage/names/NameIdRegistry.h"
#include "library/storage/names/SerializableTypes.h"
#include "library/storage/records/DataNodeSequence.h"

using namespace vorel;

/// What can be read can run and be stored again.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // A static initializer runs once, at the first input, so the type is registered before
    // anything is read and not again in later runs.
    static const bool isRegistered = [] {
        SerializableTypes::Register<DataNodeSequence>(u"sequence");  // trees within trees
        return NameIdRegistry::GetId(u"sequence") != 0;
    }();
    if (!isRegistered) return 0;

    try {
        ByteArrayInputStream input(Bytes::Of({data, size}));
        DataNodeSequence sequence;
        sequence.Read(input);
        ByteArrayOutputStream output;
        sequence.Write(output);
        sequence.ToText();
        sequence.Run();
    } catch (const Error&) {
    }
    return 0;
}
