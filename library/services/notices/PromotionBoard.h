#pragma once

#include <cstdint>
#include <unordered_set>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class ImageTexture;

/// A product that is told of, in one language.
struct PromotionItem {
    struct Weight {
        int32_t titleNumber;  // of the application that shows it; the first weight is for all others
        int32_t weight;       // -1: as for all others
    };

    int32_t productId = 0;
    Text title;
    Text link;  // empty: there is no page
    Text imageKey;
    bool isNew = false;
    std::vector<Weight> weights;
    Ref<ImageTexture> image;  // null until it is loaded, and once it was released

    /// How likely it is picked, beside the others. The products are those that may be shown now.
    int32_t GetWeight(const std::unordered_set<int32_t>& activeProducts) const;
    Text GetImageName() const;
    /// The one that was shipped or has come before: the server isn't asked. False: there is none.
    bool LoadImage();
    void ReleaseImage();
};

/// Chooses by chance which products to tell the player of, first those that are new. The list is shipped, and
/// the server may send newer ones. Main thread only, but for the pick.
class PromotionBoard {
public:
    using Items = std::vector<Ref<PromotionItem>>;

    PromotionBoard();
    virtual ~PromotionBoard();
    PromotionBoard(const PromotionBoard&) = delete;
    PromotionBoard& operator=(const PromotionBoard&) = delete;

    /// How often each product was chosen, for the saved game.
    Bytes SaveCounts() const;
    void LoadCounts(const Bytes& bytes);

    // Nothing asks for these now

    static PromotionBoard* GetInstance();  // the newest; null: none
    /// All that can be picked, in the player's language. Read when there are none yet, and by each pick.
    const Items& GetItems();
    /// Replaces the selection by `count` items with their images, or leaves it when there aren't as many.
    /// Asks the server, so call it on a worker.
    void WeightedPick(int32_t count);
    const Items& GetSelection() const { return selection; }
    bool HasSelection() const { return !selection.empty(); }
    void ReleaseImages();  // of the items and the selection
    /// The items of a packed list by language index. Damaged lists raise an error.
    static std::vector<Items> Parse(const Bytes& packedList);

    // What the server has sent: the list, its version, and pictures by their names. Any thread.
    static Bytes ReadCache(const Text& name);  // null: there is none
    static void WriteCache(const Text& name, const Bytes& bytes);
    static bool CacheExists(const Text& name);

private:
    std::vector<int64_t> Weigh(const Items& candidates,
                               const std::unordered_set<int32_t>& activeProducts) const;
    void Select(Items picked);

    std::vector<uint8_t> shownCounts;  // by product id, up to 255
    Items items;
    Items selection;  // of an earlier list when the last pick has failed
};

}  // namespace vorel
