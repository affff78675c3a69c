/*
 * Opens the game's page on the web, and offers the best score to the base class as a single row.
 */
#include "game/online/server/LinkTable.h"

#include "game/context/GameContext.h"
#include "game/context/saving/StageRecords.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/GameConfig.h"

namespace game {

void LinkTable::OpenLink(bool skip, int index) {
    if (skip) return;
    const vorel::Array<vorel::Text> links = {vorel::GameConfig::WebPageAddress};
    if (!links[index].IsNullOrEmpty()) vorel::DeviceCanvas::GetInstance()->webPages.OpenUrl(links[index]);
}

// The row holds the board's number first, then the score, as in `{0, 1200}`.
std::vector<std::vector<int64_t>> LinkTable::GetRows() const {
    constexpr int64_t ScoreBoard = 0;
    return {{ScoreBoard, GameContext::Instance().stages.GetBestScore()}};
}

}  // namespace game
