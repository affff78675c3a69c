#include "game/windows/projects/NoticeDrawing.h"

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/messages/RewardLists.h"
#include "game/windows/WindowDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

using vorel::Graphics2D;

namespace {

constexpr vorel::Text NoticeTitle = u"Notices ({0})";

}  // namespace

vorel::Text GetNoticesTitle() {
    return FormatLocalizedNumber(NoticeTitle, GameContext::Instance().rewards.Count());
}

void DrawRewardGroupBoxes(Graphics2D& g, int x, int y) {
    constexpr int Width = 62, Pitch = 70;
    const vorel::DrawingGuard font = g.PushFontSize(10);
    for (const NoticeGroup group : {NoticeGroup::Station, NoticeGroup::Projects, NoticeGroup::Letters})
        DrawCount(g,
                  GetNoticeGroupName(group),
                  GameContext::Instance().rewards.CountByCategory(group),
                  {x + Pitch * ToIndex(group), y, Width, 22});
}

}  // namespace game
