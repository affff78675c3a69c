#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/services/requests/ServerRecord.h"

namespace vorel {

/// Which stored records are asked for. Null texts are left out, or stand for what is usual.
struct RecordQuery {
    Text table = nullptr;
    Text keys = nullptr;       // of the values that are wanted, with commas
    Text condition = nullptr;  // such as "flag=1,name=Kyoto"
    Text text1 = nullptr, text2 = nullptr;
    int32_t mode = -1;

    Text rangeKey = nullptr;  // null: the three below don't count
    std::optional<int64_t> centre = std::nullopt;
    int64_t minimum = 0, maximum = 0;
};

struct RankingQuery {
    Text table = nullptr;
    Text owner = nullptr;
    Text keys = nullptr, condition = nullptr;  // as in `RecordQuery`
    Text text1 = nullptr, text2 = nullptr, text3 = nullptr;
    bool flag = false;
};

/// The records that the server keeps for all players. On workers; errors are those of `WebResourceClient`,
/// and offline there are none.
class RecordStore {
public:
    /// Stores the records' values, and answers their keys in the copies that it returns.
    static std::vector<ServerRecord> StoreRecords(std::span<const ServerRecord> records,
                                                  const Text& table = nullptr);
    static ServerRecord StoreRecord(const ServerRecord& record, const Text& table = nullptr);
    static std::vector<ServerRecord> QueryRecords(const RecordQuery& query);
    /// The best of all, and those around the owner; their places are values of their own.
    static std::array<std::vector<ServerRecord>, 2> QueryRanked(const RankingQuery& query);
    /// Without white space around the keys.
    static Text NormalizeKeyList(const Text& keys);
    /// With the texts in it quoted.
    static Text EncodeCondition(const Text& condition);

    // Nothing asks for these now

    static Array<int32_t> GetIntList(const Text& table);
};

}  // namespace vorel
