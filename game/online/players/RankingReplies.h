#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

// What the server says of a ranking. A reply of another form raises an error.

namespace game {

enum class RankingMode { Recent, AllTime };
inline constexpr RankingMode RankingModes[] = {RankingMode::Recent, RankingMode::AllTime};

/// The server has four lists, of which the game shows two.
constexpr int32_t GetServerMode(RankingMode mode) {
    return mode == RankingMode::Recent ? 1 : 3;
}

struct RankingSummary {
    struct Standing {
        int32_t rank, players;
    };
    static RankingSummary Parse(const vorel::Bytes& reply);

    std::array<Standing, 2> standings;  // by mode
    int64_t heldValue;                  // the player's best, as the server knows it
};

struct RankingPage {
    struct Row {
        int32_t rank;
        int64_t value;
        vorel::Text name;  // fit to be shown
        bool isOwn = false;
    };
    static RankingPage Parse(const vorel::Bytes& reply);

    int32_t number = 0;
    std::optional<int32_t> next;
    std::vector<Row> rows;
};

}  // namespace game
