#include <cstddef>
#include <cstdint>

#include "library/foundation/values/Error.h"
#include "library/services/notices/PromotionBoard.h"
#include "library/storage/packing/HuffmanCodec.h"

using namespace vorel;

/// The list as the server sends it, and the text that it is packed from; and the counts in a saved game.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const Bytes bytes = Bytes::Of({data, size});
    for (const bool isPacked : {true, false}) {
        try {
            for (const auto& items : PromotionBoard::Parse(isPacked ? bytes : HuffmanCodec::Compress(bytes)))
                for (const auto& item : items) item->GetWeight({item->productId});
        } catch (const Error&) {
        }
    }
    try {
        PromotionBoard().LoadCounts(bytes);
    } catch (const Error&) {
    }
    return 0;
}
