#pragma once

#include <cstdint>

namespace game {

/// Records of the table `characters`.
namespace CharacterId {
enum : int32_t {
    Narrator = 0,
    Shopkeeper = 3,
    SampleStaff = 4,
    Townsman = 8,  // the crowd of a new stage
    DefaultTraveller = 11,
    RarestCelebrity = 108,
    SampleRecruit = 109,
    SampleSender = 117,
};

inline constexpr int32_t All[] = {Narrator,
                                  Shopkeeper,
                                  SampleStaff,
                                  Townsman,
                                  DefaultTraveller,
                                  RarestCelebrity,
                                  SampleRecruit,
                                  SampleSender};
}  // namespace CharacterId

/// Records of the table `goods`.
namespace GoodsId {
enum : int32_t {
    ShopSign = 0,
};

inline constexpr int32_t All[] = {ShopSign};
}  // namespace GoodsId

/// Records of the table `cars`.
namespace CarId {
enum : int32_t {
    Starter = 0,  // every new platform's train
};

inline constexpr int32_t All[] = {Starter};
}  // namespace CarId

/// Records of the table `notices`.
namespace NoticeId {
enum : int32_t {
    CampaignDone = 16,
    CampaignDoneWell = 21,
    News = 22,  // what has passed over the map
};

inline constexpr int32_t All[] = {CampaignDone, CampaignDoneWell, News};
}  // namespace NoticeId

}  // namespace game
