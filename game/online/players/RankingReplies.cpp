/*
 * Turns the server's ranking replies into RankingSummary and RankingPage. A reply is cut into
 * lines, a line into lists and a list into fields, which are then read by position, so a change in
 * their order must be followed here.
 */
#include "game/online/players/RankingReplies.h"

#include "game/online/server/ServerQueries.h"
#include "library/foundation/text/Base64Util.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/TextTools.h"

using vorel::Array;
using vorel::BoxedInt;
using vorel::BoxedLong;
using vorel::Text;

namespace game {
namespace {

constexpr int32_t NoNextPage = -1;

Array<Text> SplitList(const Text& line) {
    return vorel::TextTools::Split(line, vorel::Protocol::ListSeparator, {});
}

RankingSummary::Standing ParseStanding(const Array<Text>& lists, RankingMode mode) {
    // The entry is picked by the server's number, not by the enum's: Recent reads index 1, AllTime
    // index 3.
    const Array<Text> fields = SplitFields(lists[GetServerMode(mode)]);
    return {BoxedInt::Parse(fields[0]), BoxedInt::Parse(fields[1])};
}

RankingPage::Row ParseRow(const Text& row) {
    const Array<Text> fields = SplitFields(row);
    // Names come as Base64 of UTF-8 and are decoded only after the row is split.
    const Text name = vorel::StringCodec::DecodeUtf8(vorel::Base64Util::Decode(fields[2]));
    return {BoxedInt::Parse(fields[0]), BoxedLong::Parse(fields[1]), AsShownName(name)};
}

}  // namespace

RankingSummary RankingSummary::Parse(const vorel::Bytes& reply) {
    const Array<Text> lines = SplitReplyLines(reply), lists = SplitList(lines[0]);
    return {{ParseStanding(lists, RankingMode::Recent), ParseStanding(lists, RankingMode::AllTime)},
            BoxedLong::Parse(lines[1])};
}

RankingPage RankingPage::Parse(const vorel::Bytes& reply) {
    const Array<Text> lines = SplitReplyLines(reply), numbers = SplitList(lines[0]);
    RankingPage page;
    page.number = BoxedInt::Parse(numbers[0]);
    // The server's -1 becomes an empty next, which callers test before turning the page.
    if (const int32_t next = BoxedInt::Parse(numbers[1]); next != NoNextPage) page.next = next;
    for (const Text& row : SplitList(lines[1])) page.rows.push_back(ParseRow(row));
    return page;
}

}  // namespace game
