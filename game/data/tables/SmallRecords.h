#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "game/context/progress/Season.h"
#include "game/data/tables/DataRecord.h"
#include "game/data/tables/Vocabulary.h"
#include "library/foundation/text/Text.h"

// The records that are only read: play changes nothing in them.

namespace game {

/// A letter in the notice list.
struct RewardSubjectDefinition : DataRecord {
    void Parse(TokenReader& reader) override;

    vorel::Text subjectName;
    vorel::Text body;
};

/// A page of help.
struct TextListDefinition : DataRecord {
    void Parse(TokenReader& reader) override;

    vorel::Text heading;
    vorel::Text page;
};

enum class LayoutSide : int32_t { After, Before, OnSite };

/// How a site or an expansion grows.
struct StagePartSequenceDefinition : DataRecord {
    void Parse(TokenReader& reader) override;

    LayoutSide side = LayoutSide::OnSite;
    std::vector<int32_t> layouts;  // by step; -1: none
};

vorel::Text GetTradeName(Trade trade);

/// Somebody who rents a facility.
struct ObjectOptionDefinition : DataRecord {
    void Parse(TokenReader& reader) override;

    vorel::Text name;
    int32_t owner = 0;  // a character
    Trade trade = Trade::Cafe;
    int32_t stars = 1;
    ByRating<> ratingBonuses;
    int32_t pointsRequired = 0, appealRequired = 0;
};

/// A rival station in the yearly ranking, with the prize for its place. It stands for rank 100 - `id`.
struct RankDefinition : DataRecord {
    void Parse(TokenReader& reader) override;

    int ScoreFor(int referenceScore) const;

    vorel::Text name;
    int32_t scorePercent = 0;
    int32_t prizeMoney = 0;
    std::array<int32_t, 3> prizeGoods{};
    int32_t prizeGoodwill = 0, prizeTokens = 0;
};

/// More income in one season.
struct IncomeBonusDefinition : DataRecord {
    void Parse(TokenReader& reader) override;

    Season season = Season::Spring;
    IncomeSource source = IncomeSource::Rent;
    int32_t bonusPercent = 100;  // 100 is none
    int32_t amountCap = 0;       // a larger sum gets nothing
};

/// What a local says in the choice of stages.
struct StageCommentDefinition : DataRecord {
    void Parse(TokenReader& reader) override;

    int32_t speakerImage = 0;
    vorel::Text speakerName;
    vorel::Text commentText;
    int32_t untilYear = -1;  // -1: for a stage never played
};

}  // namespace game
