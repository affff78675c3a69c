/*
 * Lets players visit each other's stations through records on the server. PutUp saves the game and
 * stores it with a name, a summary and a picture, and TakeDown ends its being public. FetchOffers
 * draws some public stations of a town from nearby years, FetchStation brings the saved game of
 * one, and LoadStation loads it and clears what came along from its owner's play. FetchRankings
 * reads two ranked lists. FetchOffers and PutUp switch to the main thread for what they need of
 * the game.
 */
#include "game/online/players/StationExchange.h"

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/packs/DataFile.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Notices.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/values/Formatting.h"
#include "game/context/values/Random.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/messages/UnreadNews.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/trains/TrainServiceList.h"
#include "game/map/GridMap.h"
#include "game/online/server/ServerProtocol.h"
#include "game/online/server/ServerQueries.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/trains/FormationTable.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/questions/RecordStore.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/files/TextTools.h"
#include "library/text/translation/TextMarkup.h"

using vorel::BoxedInt;
using vorel::Bytes;
using vorel::MainThreadInvoker;
using vorel::Protocol;
using vorel::RecordStore;
using vorel::ServerRecord;
using vorel::Text;
using vorel::TextTools;
using vorel::WebResourceClient;

namespace game {
namespace {

// To either side: year 20 finds stations from 15 to 25.
constexpr int32_t YearsApart = 5;
constexpr int32_t NearestFirst = 2;  // the mode of a query

WebResourceClient& LogIn() {
    WebResourceClient& client = WebResourceClient::GetInstance();
    client.Login(false);
    return client;
}

// DescribeOwnStation meets this condition by storing a 1, and TakeDown ends that with a 0. Further
// conditions are joined by commas, as in FetchOffers.
Text IsPublic() {
    return u"app=" + FormatNumber(vorel::GameConfig::TitleNumber) + u"," + StationKey::IsPublic + u"=1";
}

// Draws without putting back, so no candidate is picked twice; if there are fewer than OfferCount,
// all are returned. The picks are new records with just owner and kind, so their contents must
// still be asked for.
std::vector<ServerRecord> PickByChance(std::vector<ServerRecord> candidates) {
    std::vector<ServerRecord> picks;
    Random& random = GameContext::Instance().random;
    while (!candidates.empty() && picks.size() < StationExchange::OfferCount) {
        const auto pick = candidates.begin() + random.RandomBelow(static_cast<int32_t>(candidates.size()));
        picks.emplace_back(pick->GetOwner(), pick->GetKind());
        candidates.erase(pick);
    }
    return picks;
}

ServerRecord DescribeOwnStation(GameContext& context) {
    // The file loaded further down must hold the present game, so it is saved first; if that
    // fails, the error keeps the record from being sent.
    if (!context.saves.SaveGameWithRetry()) throw vorel::IoError("exchange: the station can't be saved");
    const int town = context.saves.GetCurrentSlot();
    const int32_t year = context.calendar.GetYearIndex();
    ServerRecord record = ServerRecord::ForCurrentUser(0, true);
    record.SetLong(StationKey::Town, town);
    record.SetLong(StationKey::Year, year);
    record.SetText(StationKey::Name,
                   context.game[GameText::StationName].Replace(vorel::TextMarkup::Untranslated, u""));
    // OfOffer takes this list apart by position, so the two must change together.
    record.SetText(StationKey::Summary,
                   TextTools::Join(Protocol::ListSeparator,
                                   year,
                                   context.game[GameInt::Month],
                                   context.game[GameInt::DayOfMonth],
                                   context.wallet.GetMoney()));
    record.SetBytes(StationKey::Save,
                    vorel::SaveDataFile::LoadData(SaveFileKind, SaveFiles::OfStage(town).GetMainFile()));
    record.SetLong(StationKey::IsPublic, 1);
    return record;
}

// Other players wrote these texts, so they pass through AsShownName here, for offers and rankings
// alike.
StationEntry ReadNames(const ServerRecord& record) {
    return {.owner = record.GetOwner(),
            .kind = record.GetKind(),
            .name = AsShownName(record.GetText(StationKey::Name)),
            .badge = AsShownName(record.GetText(StationKey::Badge)),
            .region = AsShownName(record.GetText(StationKey::Region))};
}

/// One that a changed game has put up, and that can't be read, must not take the others with it.
std::vector<StationEntry> ReadEntries(const std::vector<ServerRecord>& records,
                                      StationEntry (*read)(const ServerRecord&)) {
    std::vector<StationEntry> entries;
    // A record that can't be read is logged and left out, so the result can be shorter than what
    // came.
    for (const ServerRecord& record : records)
        vorel::RunAndLogErrors<vorel::Error>([&] { entries.push_back(read(record)); });
    return entries;
}

}  // namespace

StationEntry StationEntry::OfOffer(const ServerRecord& record) {
    StationEntry entry = ReadNames(record);
    entry.visits = record.GetInt(StationKey::Visits, 0);
    // Parts 12, 4, 9 and 35000 mean year 12, month 4, day 9 and money 35000. One that is no number
    // raises an error, and ReadEntries then drops the station.
    const vorel::Array<Text> summary =
        TextTools::SplitText(record.GetText(StationKey::Summary), Protocol::ListSeparator);
    entry.year = BoxedInt::Parse(summary[0]);
    entry.month = BoxedInt::Parse(summary[1]);
    entry.day = BoxedInt::Parse(summary[2]);
    entry.money = vorel::BoxedLong::Parse(summary[3]);
    // One that can't be shown must not take the other players' stations with it.
    if (const Bytes picture = record.GetBytes(StationKey::Picture); !picture.IsNull() && picture.Length() > 0)
        vorel::RunAndLogErrors<vorel::Error>(
            [&] { entry.picture = vorel::ImageTexture::LoadFromBytes(picture, vorel::ForeignPicture); });
    return entry;
}

StationEntry StationEntry::OfRanking(const ServerRecord& record) {
    StationEntry entry = ReadNames(record);
    entry.year = record.GetInt(StationKey::Year, 0);
    entry.rank = record.GetInt(vorel::RecordKey::Rank, 0);
    return entry;
}

namespace StationExchange {

std::vector<StationEntry> FetchOffers(int town, int32_t year) {
    const int32_t own = LogIn().GetUserNumberValue();
    // The first of two requests asks just for the year, since not all that it finds need be drawn.
    // The bounds are computed in 64 bits, so they can't overflow.
    std::vector<ServerRecord> found = RecordStore::QueryRecords(
        {.keys = StationKey::Year,
         .condition = IsPublic() + u"," + StationKey::Town + u"=" + FormatNumber(town),
         .mode = NearestFirst,
         .rangeKey = StationKey::Year,
         .centre = year,
         .minimum = int64_t{year} - YearsApart,
         .maximum = int64_t{year} + YearsApart});
    // The player's own station goes before the draw, or it could take one of the OfferCount
    // places.
    std::erase_if(found, [&](const ServerRecord& record) { return record.GetOwner() == own; });

    // The draw uses the random numbers of the game's context, hence the main thread.
    std::vector<ServerRecord> picks =
        MainThreadInvoker::RunWithResult([&] { return PickByChance(std::move(found)); });
    // These keys tell the second request what to bring; they are the ones that OfOffer reads.
    for (ServerRecord& pick : picks)
        for (const Text& key : {StationKey::Visits,
                                StationKey::Name,
                                StationKey::Summary,
                                StationKey::Picture,
                                StationKey::Badge,
                                StationKey::Region})
            pick.AddKey(key);

    return ReadEntries(RecordStore::StoreRecords(picks), StationEntry::OfOffer);
}

std::array<std::vector<StationEntry>, 2> FetchRankings() {
    const auto lists = RecordStore::QueryRanked(
        {.owner = LogIn().GetUserNumberText(),
         .keys =
             TextTools::Join(Protocol::ListSeparator, StationKey::Year, StationKey::Name, StationKey::Region),
         .condition = IsPublic(),
         .text1 = StationKey::Year,
         .text2 = FormatNumber(RankCount),
         .flag = true});
    return {ReadEntries(lists[0], StationEntry::OfRanking), ReadEntries(lists[1], StationEntry::OfRanking)};
}

Bytes FetchStation(const StationEntry& entry) {
    ServerRecord request(entry.owner, entry.kind);
    // The same request counts the visit and brings the save, so the check below comes after the
    // visit was counted.
    request.SetText(StationKey::Visits, StationKey::OneMore);
    request.AddKey(StationKey::Save);
    request.AddKey(StationKey::Visits);
    const Bytes station = RecordStore::StoreRecord(request).GetBytes(StationKey::Save);
    // LoadStation passes the bytes straight on to LoadGame, so anything else is turned away here.
    if (!IsSavedGame(station)) throw vorel::FormatError("exchange: what has come is no saved game");
    return station;
}

void LoadStation(GameContext& context, int town, const Bytes& station) {
    // Loading comes first, as the steps after it work on the game that has been loaded.
    context.saves.LoadGame(town, station);
    context.unreadNews.Reset();
    context.messages.Reset();
    context.rewards.RemoveAllOfGame();
    context.notices.Reset();
    context.scripts.Reset();
    context.services.Reset();
    for (const GameFlag offer : {GameFlag::OffersCharters, GameFlag::OffersTowns})
        context.game.TakeGameFlag(offer);
    for (RatedMapObject* const facility : context.FirstMap().GetFacilities()) {
        facility->SettleSales();
        facility->ClearFoundGoods();
    }
    context.unlocks.ReopenProjects();
    // Slots can be empty. The names are the other player's, so they are made fit to be shown, as
    // in ReadNames.
    for (const vorel::Ref<TrainFormation>& train : context.formations.GetSlots())
        if (train) train->SetName(AsShownName(train->GetName()));
}

// The login precedes the record, which is made for the current user. Saving and describing the
// game happen on the main thread, the request on the caller's.
void PutUp(GameContext& context, const Bytes& picture) {
    LogIn();
    ServerRecord record = MainThreadInvoker::RunWithResult([&] { return DescribeOwnStation(context); });
    record.SetBytes(StationKey::Picture, picture);
    RecordStore::StoreRecord(record);
}

void TakeDown() {
    LogIn();
    // The same arguments as in DescribeOwnStation address the record that PutUp stored. Nothing
    // but the public mark is set, and a later PutUp sets it to 1 again.
    ServerRecord record = ServerRecord::ForCurrentUser(0, true);
    record.SetLong(StationKey::IsPublic, 0);
    RecordStore::StoreRecord(record);
}

}  // namespace StationExchange

}  // namespace game
