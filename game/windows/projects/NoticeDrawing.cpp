#include "game/windows/projects/NoticeDrawing.h"

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/messages/RewardLists.h"
#include "game/drawing/Panels.h"
#include "game/drawing/TextDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

using vorel::Graphics2D;

namespace {

constexpr vorel::Text NoticeTitle = u"Notices ({0})";

/// Without a frame or a ground, since it only counts: nothing happens when it is clicked.
void DrawRewardGroupBox(Graphics2D& g, int x, int y, NoticeGroup group) {
    const int count = GameContext::Instance().rewards.CountByCategory(group);
    const int badgeRoom = count > 0 ? 14 : 0;
    DrawTextInBoxColoured(g,
                          GetNoticeGroupName(group),
                          {x + badgeRoom, y, 62 - badgeRoom, 22},
                          vorel::Anchor::Center,
                          Palette::Ink);
    if (count > 0) DrawCountBadge(g, x - 7, y - 1, count);
}

}  // namespace

vorel::Text GetNoticesTitle() {
    return FormatLocalizedNumber(NoticeTitle, GameContext::Instance().rewards.Count());
}

void DrawRewardGroupBoxes(Graphics2D& g, int x, int y) {
    const vorel::DrawingGuard font = g.PushFontSize(10);
    for (const NoticeGroup group : {NoticeGroup::Station, NoticeGroup::Projects, NoticeGroup::Letters})
        DrawRewardGroupBox(g, x + 70 * ToIndex(group), y, group);
}

}  // namespace game
