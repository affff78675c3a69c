/*
 * Chooses by weighted chance which products to promote, and loads their pictures. `WeightedPick`
 * first lets `FetchNewList` renew the cached list, then `LoadItems` reads it and drops what can't
 * be shown, and items are drawn until enough of them have a picture. Lists and pictures are
 * handled on the calling thread; `shownCounts` and `selection` are reached through the main thread
 * there. The counts decide what is still news, and `SaveCounts` and `LoadCounts` carry them from
 * run to run.
 */
#include "library/storage/PromotionBoard.h"

#include <algorithm>
#include <atomic>
#include <limits>
#include <numeric>
#include <string>

#include "library/foundation/BoxedPrimitives.h"
#include "library/foundation/ByteArrayInputStream.h"
#include "library/foundation/ByteArrayOutputStream.h"
#include "library/foundation/DebugLog.h"
#include "library/foundation/Error.h"
#include "library/foundation/GameConfig.h"
#include "library/foundation/RandomSource.h"
#include "library/foundation/StringCodec.h"
#include "library/graphics/ImageTexture.h"
#include "library/host/MainThreadInvoker.h"
#include "library/services/Protocol.h"
#include "library/services/WebResourceClient.h"
#include "library/storage/BinarySerializer.h"
#include "library/storage/HuffmanCodec.h"
#include "library/storage/ResourcePack.h"
#include "library/storage/StoragePaths.h"
#include "library/storage/TextTools.h"
#include "library/text/TextResources.h"

namespace vorel {
namespace {

constexpr Text PackName = u"promotions.pack";
constexpr Text ListName = u"list";
constexpr Text VersionName = u"version";
constexpr Text CachePrefix = u"promotions-";

// Product 32,766 makes `shownCounts` 32,767 long, the largest length that `SaveCounts` can write
// as a signed 16-bit number.
constexpr int32_t HighestProductId = 32'766;  // the counts of all have a length of 16 bits
// Large enough to drown ordinary weights: beside a new item of weight 50, with 10,000,050, another
// of weight 50 is drawn about once in 200,000 times.
constexpr int64_t WeightOfNews = 10'000'000;

std::atomic<PromotionBoard*> instance = nullptr;

Bytes ReadCache(const Text& name) {
    return StoragePaths::ReadAllBytes(DataKind::UserFiles, CachePrefix + name);
}
void WriteCache(const Text& name, const Bytes& bytes) {
    StoragePaths::WriteAllBytes(DataKind::UserFiles, CachePrefix + name, bytes);
}

/// The key becomes part of a file name.
bool IsPlainName(const Text& key) {
    // An empty key passes too; the picture's name then has the product's number alone.
    return std::ranges::all_of(key.View(), [](char16_t unit) {
        return (unit >= u'a' && unit <= u'z') || (unit >= u'A' && unit <= u'Z') ||
               (unit >= u'0' && unit <= u'9') || unit == u'-' || unit == u'_';
    });
}

Text CompleteLink(const Text& link) {
    if (link.IsEmpty() || link.Contains(u"://")) return link;
    // Without a site a short link becomes empty, and `GetWeight` then gives the item 0, so it is
    // not offered.
    return GameConfig::SiteAddress.IsNullOrEmpty() ? Text(u"") : GameConfig::SiteAddress + u"open/" + link;
}

// Reads title, link, picture key, news mark and weights, as in "Title|shop/12|_a|1|0,50;7,80".
// Further parts are ignored. An error here gives up the whole list, not just this item.
Ref<PromotionItem> ParseItem(int32_t productId, const Text& text) {
    const Array<Text> parts = TextTools::SplitText(text, u"|");
    if (parts.Length() < 5) throw FormatError("promotions: an item has less than five parts");
    if (!IsPlainName(parts[2])) throw FormatError("promotions: a picture's name is no plain one");

    auto item = MakeRef<PromotionItem>();
    item->productId = productId;
    item->title = parts[0];
    item->link = CompleteLink(parts[1]);
    item->imageKey = parts[2];
    item->isNew = BoxedInt::Parse(parts[3]) > 0;
    for (const Text& row : TextTools::SplitText(parts[4], u";")) {
        const Array<int32_t> numbers = TextTools::SplitInts(row, u",");
        if (numbers.Length() != 2) throw FormatError("promotions: a weight is no pair of numbers");
        item->weights.push_back({numbers[0], numbers[1]});
    }
    return item;
}

/// Null when the picture is nowhere, or damaged.
Ref<ImageTexture> DecodeImage(const Bytes& bytes) {
    if (bytes.IsNull() || bytes.Length() == 0) return nullptr;
    try {
        return ImageTexture::LoadFromBytes(bytes);
    } catch (const Error& error) {
        DebugLog::LogObject(error);
        return nullptr;
    }
}

Ref<ImageTexture> LoadImage(const PromotionItem& item, const ResourcePack& pack) {
    const Text name = item.GetImageName();
    // The pack comes first, then the cache, then the server. A damaged picture counts as absent,
    // so the next place gets its turn.
    if (const auto shipped = DecodeImage(pack.ReadBytes(name))) return shipped;
    if (const auto cached = DecodeImage(ReadCache(name))) return cached;
    try {
        const Array<Bytes> reply = WebResourceClient::GetInstance().RequestByName(name);
        if (reply.IsNull() || reply.Length() == 0) return nullptr;
        const auto sent = DecodeImage(reply[0]);
        // Stored only once it could be decoded, so that a bad reply doesn't stay in the cache.
        if (sent) WriteCache(name, reply[0]);
        return sent;
    } catch (const Error& error) {
        DebugLog::LogObject(error);
        return nullptr;
    }
}

/// Asks the server for a list that is newer than the one here.
void FetchNewList(const ResourcePack& pack) {
    try {
        // The version of the cached list counts before that of the shipped one. With neither, the
        // server is sent an empty text.
        Bytes version = ReadCache(VersionName);
        if (version.IsNull() || version.Length() == 0) version = pack.ReadBytes(VersionName);
        const Text known = version.IsNull() ? Text(u"") : StringCodec::DecodeUtf8(version);
        const Array<Bytes> reply = WebResourceClient::GetInstance().RequestByNameIfEnabled(known);
        if (reply.IsNull()) return;
        if (reply.Length() < 2) throw FormatError("promotions: the server sent no version");

        PromotionBoard::Parse(reply[0]);  // a damaged list must not replace a sound one
        // If the program ends between these two writes, the old version remains and the list is
        // simply asked for again.
        WriteCache(ListName, reply[0]);
        WriteCache(VersionName, reply[1]);  // last: it says that the list is there
    } catch (const Error& error) {
        DebugLog::LogObject(error);
    }
}

/// Those that can be picked, in the player's language or the nearest before it that has any.
PromotionBoard::Items LoadItems(const ResourcePack& pack, const std::unordered_set<int32_t>& activeProducts) {
    // The shipped list is the fallback for a cached one that is absent or damaged. A cached list
    // that can be read but has nothing to offer ends the search with no items.
    for (const Bytes& list : {ReadCache(ListName), pack.ReadBytes(ListName)}) {
        if (list.IsNull() || list.Length() == 0) continue;
        try {
            std::vector<PromotionBoard::Items> languages = PromotionBoard::Parse(list);
            // Language 2 keeps the columns 0 to 2. The loop then goes from the last of these
            // towards 0 until one has an item left.
            const auto wanted = static_cast<size_t>(TextResources::GetLanguageIndex()) + 1;
            if (languages.size() > wanted) languages.resize(wanted);
            for (; !languages.empty(); languages.pop_back()) {
                PromotionBoard::Items& items = languages.back();
                // Has to happen before `Weigh`, which adds the bonus for news even to a weight of
                // 0 and would bring such items back.
                std::erase_if(items, [&](const auto& item) { return item->GetWeight(activeProducts) == 0; });
                if (!items.empty()) return items;
            }
            return {};
        } catch (const Error& error) {
            DebugLog::LogObject(error);
        }
    }
    return {};
}

/// The place of the item that the weights let chance choose; their sum must not be 0.
size_t PickByWeight(const std::vector<int64_t>& weights, int64_t total, RandomSource& random) {
    const int64_t high = random.NextLong() << 31;  // one number alone is less than the sum can be
    int64_t rest = (high + random.NextLong()) % total;
    size_t place = 0;
    while (rest >= weights[place]) rest -= weights[place++];
    return place;
}

}  // namespace

int32_t PromotionItem::GetWeight(const std::unordered_set<int32_t>& activeProducts) const {
    // The check for no weights also protects `begin() + 1` and `front()` below.
    if (title.IsNullOrEmpty() || link.IsNullOrEmpty() || weights.empty()) return 0;
    if (productId == GameConfig::TitleNumber && !GameConfig::DebugOptionA) return 0;
    if (!activeProducts.contains(productId)) return 0;

    // The first row is the default for every title, and later rows are for single ones. With a
    // default of 10, a row of 40 for this title gives 40, one of 0 hides the item, and one of -1
    // leaves it at 10.
    const auto own = std::find_if(weights.begin() + 1, weights.end(), [](const Weight& row) {
        return row.titleNumber == GameConfig::TitleNumber && row.weight != -1;
    });
    // Negative weights become 0, since `PickByWeight` can't work with them.
    return std::max(own == weights.end() ? weights.front().weight : own->weight, 0);
}

Text PromotionItem::GetImageName() const {
    // Product 12 with the key "_a" gives "product12_a.png". The pack, the cache and the server are
    // all asked by this name.
    return u"product" + BoxedInt::ToText(productId) + imageKey + u".png";
}

PromotionBoard::PromotionBoard() {
    instance = this;
}
PromotionBoard::~PromotionBoard() {
    // Clears the pointer only if it still means this board; a newer one stays registered.
    PromotionBoard* expected = this;
    instance.compare_exchange_strong(expected, nullptr);
}
PromotionBoard* PromotionBoard::GetInstance() {
    return instance;
}

// Turns the table round: each line is a product with one column per language, and the result has
// one list of items per language. It touches no board, so `FetchNewList` can also use it just to
// test a list.
std::vector<PromotionBoard::Items> PromotionBoard::Parse(const Bytes& packedList) {
    std::vector<Items> languages;
    const Text list = StringCodec::DecodeWithCharset(HuffmanCodec::Decompress(packedList), Protocol::Charset);
    for (const Text& line : TextTools::SplitText(list, Protocol::LineSeparator)) {
        const Array<Text> columns = TextTools::SplitText(line, Protocol::FieldSeparator);
        if (columns.Length() == 0) throw FormatError("promotions: an empty line");
        const int32_t productId = BoxedInt::Parse(columns[0]);
        if (productId < 0 || productId > HighestProductId) continue;

        const std::span<Text> items = columns.Range(1, columns.Length() - 1);
        // Grows to the longest line. After lines with 2 and 3 items, the first two languages have
        // two items each and the third has one.
        if (languages.size() < items.size()) languages.resize(items.size());
        for (size_t i = 0; i < items.size(); ++i) languages[i].push_back(ParseItem(productId, items[i]));
    }
    return languages;
}

std::vector<int64_t> PromotionBoard::Weigh(const Items& items,
                                           const std::unordered_set<int32_t>& activeProducts) const {
    std::vector<int64_t> weights;
    for (const Ref<PromotionItem>& item : items) {
        const auto id = static_cast<size_t>(item->productId);
        // An id beyond the end of `shownCounts` was never shown. The weights keep the order of
        // `items`, as `WeightedPick` uses one index for both.
        const bool isNews = item->isNew && (id >= shownCounts.size() || shownCounts[id] == 0);
        weights.push_back(item->GetWeight(activeProducts) + (isNews ? WeightOfNews : 0));
    }
    return weights;
}

void PromotionBoard::WeightedPick(int32_t count) {
    const Bytes packBytes = StoragePaths::ReadAllBytes(DataKind::Shipped, PackName);
    if (packBytes.IsNull() || count <= 0) return;
    const ResourcePack pack = ResourcePack::OpenFromBytes(packBytes);
    FetchNewList(pack);

    std::unordered_set<int32_t> activeProducts;
    for (const LocalTableRow& row : WebResourceClient::GetInstance().GetTableRows(true, true))
        activeProducts.insert(row.applicationNumber);
    const Items items = LoadItems(pack, activeProducts);
    std::vector<int64_t> weights =
        MainThreadInvoker::RunWithResult([&] { return Weigh(items, activeProducts); });

    RandomSource random;
    Items picked;
    // Each round sets one weight to 0, so no entry is drawn twice and the loop ends at the latest
    // when all have been tried.
    while (picked.size() < static_cast<size_t>(count)) {
        const int64_t total = std::accumulate(weights.begin(), weights.end(), int64_t{0});
        // Too few items with a picture: nothing is selected or counted, and the former selection
        // stays.
        if (total == 0) return;
        const size_t place = PickByWeight(weights, total, random);
        weights[place] = 0;
        items[place]->image = LoadImage(*items[place], pack);
        if (items[place]->image) picked.push_back(items[place]);
    }

    // `picked` is captured by reference, so this must not return before `Select` has run.
    MainThreadInvoker::Run([&] { Select(std::move(picked)); });
}

void PromotionBoard::Select(Items picked) {
    for (const Ref<PromotionItem>& item : picked) {
        const auto id = static_cast<size_t>(item->productId);
        if (shownCounts.size() <= id) shownCounts.resize(id + 1);
        // Stops at 255: wrapping round to 0 would make the product news again.
        if (shownCounts[id] < std::numeric_limits<uint8_t>::max()) ++shownCounts[id];
    }
    selection = std::move(picked);
}

void PromotionBoard::ReleaseImages() {
    for (const Ref<PromotionItem>& item : selection)
        if (const Ref<ImageTexture> image = std::move(item->image)) image->Dispose();
}

Bytes PromotionBoard::SaveCounts() const {
    ByteArrayOutputStream output;
    // The length, then one byte for each id from 0 up: if 12 is the highest product shown, that is
    // 13 counts in 15 bytes.
    BinarySerializer::WriteInt16(output, static_cast<int16_t>(shownCounts.size()));
    output.Write(shownCounts);
    return output.ToByteArray();
}

void PromotionBoard::LoadCounts(const Bytes& bytes) {
    ByteArrayInputStream input(bytes);
    // A negative length is taken as 0, which leaves no counts.
    const Bytes counts =
        BinarySerializer::ReadBytes(input, std::max<int32_t>(BinarySerializer::ReadInt16(input), 0));
    shownCounts.assign(counts.begin(), counts.end());
}

}  // namespace vorel
