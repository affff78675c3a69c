#pragma once

#include "library/services/client/ClientService.h"
#include "library/services/notices/PromotionBoard.h"

namespace game {

/// The server's notices, of which the player is shown one at a time.
class NoticeTables : public vorel::PromotionBoard, public vorel::ClientService {
public:
    vorel::Bytes SaveProfileBlock() override { return SaveCounts(); }
    void LoadProfileBlock(const vorel::Bytes& block) override { LoadCounts(block); }

    // Nothing asks for these now

    void Pick() { WeightedPick(1); }  // on a worker
};

}  // namespace game
