/*
 * Picks products to show at random by weight, and caches what the server sends for them. A pick
 * runs on a worker: it asks for a newer list, reads the cached or the shipped one, filters it by
 * language and active products, and draws items that have pictures. It then hands the items and
 * the selection to the main thread, which also owns the counts of what was chosen. Errors while
 * fetching the list or a picture are logged and passed over, so local files can still serve.
 * `GetItems` fills the items without fetching a list or a picture.
 */
#include "library/services/notices/PromotionBoard.h"

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <limits>
#include <numeric>
#include <optional>
#include <string>
#include <utility>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "library/foundation/maths/RandomSource.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/services/client/ServiceTexts.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/packing/HuffmanCodec.h"
#include "library/storage/records/BinarySerializer.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

using Languages = std::vector<PromotionBoard::Items>;

constexpr Text PackName = u"promotions.pack";
constexpr Text ListName = u"list";
constexpr Text VersionName = u"version";
constexpr Text CachePrefix = u"promotions-";

constexpr int32_t HighestProductId = 32'766;  // the counts of all have a length of 16 bits
// Outdoes ordinary weights by its size: beside others of 100 and 200, a new item of weight 5 has
// 10,000,005 chances in 10,000,305.
constexpr int64_t WeightOfNews = 10'000'000;

std::atomic<PromotionBoard*> shownBoard = nullptr;

Text CompleteLink(const Text& link) {
    return link.IsEmpty() || link.Contains(u"://") ? link : ServiceTexts::GetProductPage(link);
}

// Reads title, link, image key, newness and weights. "Chess|chess|a|1|0,10;5,20" is a new item,
// with the weight 10 in general and 20 in the title numbered 5. An error here gives up the whole
// list, since `Parse` doesn't catch it.
Ref<PromotionItem> ParseItem(int32_t productId, const Text& text) {
    const Array<Text> parts = TextTools::SplitText(text, u"|");
    if (parts.Length() < 5) throw FormatError("promotions: an item has less than five parts");

    auto item = MakeRef<PromotionItem>();
    item->productId = productId;
    item->title = parts[0];
    item->link = CompleteLink(parts[1]);
    item->imageKey = parts[2];
    // The key comes from the list and ends up in the names of files, so the whole name is checked,
    // once the id and the key are set.
    if (!StoragePaths::IsPlainFileName(item->GetImageName()))
        throw FormatError("promotions: a picture's name is no plain one");
    item->isNew = BoxedInt::Parse(parts[3]) > 0;
    for (const Text& row : TextTools::SplitText(parts[4], u";")) {
        const Array<int32_t> numbers = TextTools::SplitInts(row, u",");
        if (numbers.Length() != 2) throw FormatError("promotions: a weight is no pair of numbers");
        item->weights.push_back({numbers[0], numbers[1]});
    }
    return item;
}

bool IsEmpty(const Bytes& bytes) {
    return bytes.IsNull() || bytes.Length() == 0;
}

/// Null when there is no picture, or a damaged one.
Ref<ImageTexture> DecodeImage(const Bytes& bytes) {
    Ref<ImageTexture> image;
    if (!IsEmpty(bytes)) RunAndLogErrors([&] { image = ImageTexture::LoadFromBytes(bytes, ForeignPicture); });
    return image;
}

// A shipped picture wins over a cached one of the same name; a missing or damaged one falls
// through to the cache.
Ref<ImageTexture> FindImage(const Text& name, const ResourcePack& pack) {
    const Ref<ImageTexture> shipped = DecodeImage(pack.ReadBytes(name));
    return shipped ? shipped : DecodeImage(PromotionBoard::ReadCache(name));
}

Bytes RequestFile(const Text& name) {
    const Array<Bytes> reply = WebResourceClient::GetInstance().RequestByName(name);
    return reply.IsNull() || reply.Length() == 0 ? nullptr : reply[0];
}

Ref<ImageTexture> FetchImage(const Text& name) {
    Ref<ImageTexture> image;
    RunAndLogErrors([&] {
        const Bytes sent = RequestFile(name);
        // Decoded before it is cached, so that a damaged picture isn't kept. The image is set by
        // then, and is returned even if writing the file raises an error.
        image = DecodeImage(sent);
        if (image) PromotionBoard::WriteCache(name, sent);
    });
    return image;
}

/// Asks the server for a list that is newer than the one here.
void FetchNewList(const ResourcePack& pack) {
    Bytes version = PromotionBoard::ReadCache(VersionName);
    if (IsEmpty(version)) version = pack.ReadBytes(VersionName);
    const Text known = version.IsNull() ? Text(u"") : StringCodec::DecodeUtf8(version);
    const Array<Bytes> reply = WebResourceClient::GetInstance().RequestByNameIfEnabled(known);
    if (reply.IsNull()) return;
    if (reply.Length() < 2) throw FormatError("promotions: the server sent no version");

    PromotionBoard::Parse(reply[0]);  // a damaged list must not replace a sound one
    PromotionBoard::WriteCache(ListName, reply[0]);
    PromotionBoard::WriteCache(VersionName, reply[1]);  // last: it says that the list is there
}

/// By language: those that the server has sent, else those that were shipped. Nothing without a sound list.
std::optional<Languages> ReadList(const ResourcePack& pack) {
    std::optional<Languages> languages;
    // Both lists are read up front, but the second is parsed only if the first was empty or
    // damaged. An error leaves `languages` unset, which is what lets the loop go on to the shipped
    // list.
    for (const Bytes& list : {PromotionBoard::ReadCache(ListName), pack.ReadBytes(ListName)})
        if (!languages && !IsEmpty(list)) RunAndLogErrors([&] { languages = PromotionBoard::Parse(list); });
    return languages;
}

/// The items that can be picked, in the player's language or the nearest before it that has any.
PromotionBoard::Items ChooseItems(Languages languages, const std::unordered_set<int32_t>& activeProducts) {
    // With the language index 2 the lists 0 to 2 are kept; if nothing in list 2 has a weight, list
    // 1 is tried, then list 0. When there are fewer languages than that, the search starts from
    // the last.
    const auto wanted = static_cast<size_t>(TextResources::GetLanguageIndex()) + 1;
    if (languages.size() > wanted) languages.resize(wanted);
    for (; !languages.empty(); languages.pop_back()) {
        PromotionBoard::Items& items = languages.back();
        std::erase_if(items, [&](const auto& item) { return item->GetWeight(activeProducts) == 0; });
        if (!items.empty()) return items;
    }
    return {};
}

std::unordered_set<int32_t> ListActiveProducts() {
    std::unordered_set<int32_t> products;
    for (const LocalTableRow& row : WebResourceClient::GetInstance().GetTableRows(true, true))
        products.insert(row.applicationNumber);
    return products;
}

void CopyWhenChanged(const std::filesystem::path& file, const Bytes& bytes) {
    if (bytes.IsNull()) return;
    if (const auto old = engine::Files::Read(file); old && std::ranges::equal(*old, bytes)) return;
    engine::Files::Write(file, bytes.Span());
    DebugLog::Log(u"promotions: wrote " + Text::FromUtf8(file.native()));
}

/// A developer who makes this folder finds there all that the server has, for the pack of the next release.
void CollectForDevelopers(const Languages& languages) {
    const std::filesystem::path folder = engine::Folders::Data() / "promotions-to-ship";
    if (!GameConfig::DesktopMode || !engine::Files::IsFolder(folder)) return;

    for (const Text& name : {ListName, VersionName})
        CopyWhenChanged(folder / name.ToUtf8(), PromotionBoard::ReadCache(name));
    for (const PromotionBoard::Items& items : languages) {
        for (const Ref<PromotionItem>& item : items) {
            const Text name = item->GetImageName();
            const std::filesystem::path file = folder / name.ToUtf8();
            // A picture already there isn't asked for again, which also covers languages that
            // share one. Each request has its own error handling, so that one failure doesn't end
            // the round.
            if (!engine::Files::IsFile(file))
                RunAndLogErrors([&] { CopyWhenChanged(file, RequestFile(name)); });
        }
    }
}

/// The place of the item that the weights let chance choose; their sum must not be 0.
size_t PickByWeight(const std::vector<int64_t>& weights, int64_t total, RandomSource& random) {
    const int64_t high = random.NextLong() << 31;  // one number alone is less than the sum can be
    int64_t rest = (high + random.NextLong()) % total;
    // Weights of 5, 0 and 10 with a rest of 7: taking off 5 leaves 2, the 0 is passed, and 2 is
    // less than 10, so place 2 is chosen. A weight of 0 can't be chosen. A total above the real
    // sum would let the loop run past the end.
    size_t place = 0;
    while (rest >= weights[place]) rest -= weights[place++];
    return place;
}

/// So many items, with their images loaded; or none, when there aren't as many.
PromotionBoard::Items PickWithImages(const PromotionBoard::Items& items, std::vector<int64_t> weights,
                                     size_t count, const ResourcePack& pack) {
    RandomSource random;
    PromotionBoard::Items picked;
    while (picked.size() < count) {
        const int64_t total = std::accumulate(weights.begin(), weights.end(), int64_t{0});
        if (total == 0) {
            for (const Ref<PromotionItem>& item : picked) item->ReleaseImage();
            return {};
        }
        const size_t place = PickByWeight(weights, total, random);
        // Taken out of the draw, with or without a picture: no item comes twice, and there is at
        // most one draw for each weight before the total is 0.
        weights[place] = 0;
        const Ref<PromotionItem>& item = items[place];
        item->image = FindImage(item->GetImageName(), pack);
        if (!item->image) item->image = FetchImage(item->GetImageName());
        if (item->image) picked.push_back(item);
    }
    return picked;
}

}  // namespace

int32_t PromotionItem::GetWeight(const std::unordered_set<int32_t>& activeProducts) const {
    if (title.IsNullOrEmpty() || link.IsNullOrEmpty() || weights.empty()) return 0;
    if (productId == GameConfig::TitleNumber && !GameConfig::NumbersBesideLabels) return 0;
    if (!activeProducts.contains(productId)) return 0;

    // The first row is the general one and is skipped here, which needs the check above for empty
    // weights. With the rows (0, 10), (5, 20) and (7, -1), title 5 gets 20, and title 7 falls back
    // to 10.
    const auto own = std::find_if(weights.begin() + 1, weights.end(), [](const Weight& row) {
        return row.titleNumber == GameConfig::TitleNumber && row.weight != -1;
    });
    return std::max(own == weights.end() ? weights.front().weight : own->weight, 0);
}

// Product 12 with the key "a" gives "product12a.png", the one name used in the pack, in the cache
// and in the request to the server.
Text PromotionItem::GetImageName() const {
    return u"product" + BoxedInt::ToText(productId) + imageKey + u".png";
}

bool PromotionItem::LoadImage() {
    if (image) return true;
    if (const auto pack = ResourcePack::FindShipped(PackName)) image = FindImage(GetImageName(), *pack);
    return image != nullptr;
}

void PromotionItem::ReleaseImage() {
    // The field is emptied before the image is disposed of, so a second call finds null and does
    // nothing. `ReleaseImages` relies on this where an item is in both of its lists.
    if (const Ref<ImageTexture> released = std::exchange(image, nullptr)) released->Dispose();
}

PromotionBoard::PromotionBoard() {
    shownBoard = this;
}
PromotionBoard::~PromotionBoard() {
    // An older board that goes after a newer one was made must not clear the newer one's place.
    PromotionBoard* expected = this;
    shownBoard.compare_exchange_strong(expected, nullptr);
}
PromotionBoard* PromotionBoard::GetInstance() {
    return shownBoard;
}

std::vector<PromotionBoard::Items> PromotionBoard::Parse(const Bytes& packedList) {
    std::vector<Items> languages;
    const Text list = StringCodec::DecodeWithCharset(HuffmanCodec::Decompress(packedList), Protocol::Charset);
    for (const Text& line : TextTools::SplitText(list, Protocol::LineSeparator)) {
        const Array<Text> columns = TextTools::SplitText(line, Protocol::FieldSeparator);
        if (columns.Length() == 0) throw FormatError("promotions: an empty line");
        const int32_t productId = BoxedInt::Parse(columns[0]);
        if (productId < 0 || productId > HighestProductId) continue;

        // After the id comes a column for each language, in the order of their indexes. Lines may
        // differ in length; the result grows to the longest.
        const std::span<Text> texts = columns.Range(1, columns.Length() - 1);
        if (languages.size() < texts.size()) languages.resize(texts.size());
        for (size_t i = 0; i < texts.size(); ++i) languages[i].push_back(ParseItem(productId, texts[i]));
    }
    return languages;
}

std::vector<int64_t> PromotionBoard::Weigh(const Items& candidates,
                                           const std::unordered_set<int32_t>& activeProducts) const {
    std::vector<int64_t> weights;
    for (const Ref<PromotionItem>& item : candidates) {
        const auto id = static_cast<size_t>(item->productId);
        // An id beyond the end of the counts has not been chosen yet. One selection ends the
        // bonus.
        const bool isNews = item->isNew && (id >= shownCounts.size() || shownCounts[id] == 0);
        // The bonus is added even to a weight of 0, so the candidates must have passed
        // `ChooseItems` with the same products.
        weights.push_back(item->GetWeight(activeProducts) + (isNews ? WeightOfNews : 0));
    }
    return weights;
}

const PromotionBoard::Items& PromotionBoard::GetItems() {
    if (!items.empty()) return items;
    const auto pack = ResourcePack::FindShipped(PackName);
    if (const auto languages = pack ? ReadList(*pack) : std::nullopt)
        items = ChooseItems(*languages, ListActiveProducts());
    return items;
}

void PromotionBoard::WeightedPick(int32_t count) {
    const auto pack = ResourcePack::FindShipped(PackName);
    if (!pack || count <= 0) return;
    RunAndLogErrors([&] { FetchNewList(*pack); });
    const auto languages = ReadList(*pack);
    if (!languages) return;
    RunAndLogErrors([&] { CollectForDevelopers(*languages); });

    // The items are this thread's alone until it hands them over.
    const std::unordered_set<int32_t> activeProducts = ListActiveProducts();
    const Items candidates = ChooseItems(*languages, activeProducts);
    // The counts belong to the main thread, so the weighing is done there and its result brought
    // back to the worker.
    std::vector<int64_t> weights =
        MainThreadInvoker::RunWithResult([&] { return Weigh(candidates, activeProducts); });
    const Items picked = PickWithImages(candidates, std::move(weights), static_cast<size_t>(count), *pack);

    MainThreadInvoker::Run([&] {
        items = candidates;
        if (!picked.empty()) Select(picked);
    });
}

void PromotionBoard::Select(Items picked) {
    for (const Ref<PromotionItem>& item : picked) {
        const auto id = static_cast<size_t>(item->productId);
        if (shownCounts.size() <= id) shownCounts.resize(id + 1);
        // Stops at 255, as a wrap to 0 would make a product count as news again.
        if (shownCounts[id] < std::numeric_limits<uint8_t>::max()) ++shownCounts[id];
    }
    selection = std::move(picked);
}

void PromotionBoard::ReleaseImages() {
    for (const Ref<PromotionItem>& item : items) item->ReleaseImage();
    for (const Ref<PromotionItem>& item : selection) item->ReleaseImage();
}

Bytes PromotionBoard::ReadCache(const Text& name) {
    return StoragePaths::ReadAllBytes(DataKind::UserFiles, CachePrefix + name);
}
void PromotionBoard::WriteCache(const Text& name, const Bytes& bytes) {
    StoragePaths::WriteAllBytes(DataKind::UserFiles, CachePrefix + name, bytes);
}
bool PromotionBoard::CacheExists(const Text& name) {
    return StoragePaths::FileExists(DataKind::UserFiles, CachePrefix + name);
}

Bytes PromotionBoard::SaveCounts() const {
    ByteArrayOutputStream output;
    // The length, then a byte for each id from 0: with product 2 chosen three times and no other,
    // the length 3 and the bytes 0, 0, 3. The highest id, 32,766, needs a length of 32,767, the
    // most that fits in signed 16 bits.
    BinarySerializer::WriteInt16(output, static_cast<int16_t>(shownCounts.size()));
    output.Write(shownCounts);
    return output.ToByteArray();
}

void PromotionBoard::LoadCounts(const Bytes& bytes) {
    ByteArrayInputStream input(bytes);
    // A negative length is read as 0; whatever was counted before is replaced.
    const Bytes counts =
        BinarySerializer::ReadBytes(input, std::max<int32_t>(BinarySerializer::ReadInt16(input), 0));
    shownCounts.assign(counts.begin(), counts.end());
}

}  // namespace vorel
