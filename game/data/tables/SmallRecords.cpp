/*
 * Fills the small records from the tokens of a line, and works out a trade's name and a rival's
 * score. Each `Parse` takes its tokens in the order of the columns, so a read that is added,
 * dropped or moved shifts all reads after it. `Skip` passes over a column that isn't kept but must
 * still be there. Enums are cast from the stored number without a range check.
 */
#include "game/data/tables/SmallRecords.h"

#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Numbers.h"
#include "game/data/tables/TokenReader.h"

namespace game {

using vorel::Text;

void RewardSubjectDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    reader.Skip();
    subjectName = reader.NextString();
    body = reader.NextString();
    reader.Skip();
}

void TextListDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    // The two texts are stored as a list, so their count stands before them and must be 2.
    reader.ExpectCount(2);
    heading = reader.NextString();
    page = reader.NextString();
}

void StagePartSequenceDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    reader.Skip();
    side = reader.NextEnum<LayoutSide>();
    layouts = reader.NextIntArray();
}

Text GetTradeName(Trade trade) {
    static const EnumArray<Trade, Text, 13> Names{u"Café",
                                                  u"Boutique",
                                                  u"Books",
                                                  u"Kit",
                                                  u"Greens",
                                                  u"Repairs",
                                                  u"Dining",
                                                  u"Tailoring",
                                                  u"Art",
                                                  u"Gym",
                                                  u"Pets",
                                                  u"Science",
                                                  u"Hotel"};
    // `Trade::None` is -1, and a table can hold any number, so the index is checked before the
    // lookup.
    return IsValidIndex(Names, ToIndex(trade)) ? Names[trade] : Text(u"Shop");
}

void ObjectOptionDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    name = reader.NextString();
    owner = reader.NextInt();
    trade = reader.NextEnum<Trade>();
    stars = reader.NextInt();
    // Takes a count that must be 6, then one bonus for each rating in the order of `Rating`.
    reader.ReadList(ratingBonuses);
    pointsRequired = reader.NextInt();
    appealRequired = reader.NextInt();
    reader.Skip().Skip();
}

void RankDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    name = reader.NextString();
    scorePercent = reader.NextInt();
    prizeMoney = reader.NextInt();
    // The prize always has three goods; another count would put the goodwill and tokens out of
    // step.
    reader.ExpectCount(prizeGoods.size());
    for (int32_t& goods : prizeGoods) goods = reader.NextInt();
    prizeGoodwill = reader.NextInt();
    prizeTokens = reader.NextInt();
    reader.Skip();
}

int RankDefinition::ScoreFor(int referenceScore) const {
    // The product is made in 64 bits, as it can outgrow an int before the division. Fractions are
    // cut off: 35 percent of 250 gives 87.
    return Saturate(int64_t{referenceScore} * scorePercent / 100);
}

void IncomeBonusDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    season = reader.NextEnum<Season>();
    source = reader.NextEnum<IncomeSource>();
    bonusPercent = reader.NextInt();
    amountCap = reader.NextInt();
}

void StageCommentDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    speakerImage = reader.NextInt();
    speakerName = reader.NextString();
    commentText = reader.NextString();
    untilYear = reader.NextInt();
}

}  // namespace game
