#include "game/windows/projects/NoticeListWindow.h"

#include <algorithm>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/context/values/Numbers.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/projects/NoticeDetailWindow.h"
#include "game/windows/projects/NoticeDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text DateText = u"Y{0} M{1}";
// Translators: "Finished: <project>" or "<sender>: <subject of the letter>".
constexpr Text SubjectText = u"{0}: {1}";

constexpr Text AcceptNewsLabel = u"Accept the news";

constexpr int RowWidth = 218, RowHeight = 29;  // for three lines of news
constexpr int PointerLeft = 203;
constexpr int PointerDuration = 50;  // updates

void DrawSender(const GameContext& context, Graphics2D& g, const RewardEntry& entry, int x, int y,
                int frames) {
    const DrawingGuard clip = ClipTo(g, {x + 44, y + 1, 30, RowHeight - 2});
    DrawPerson(g, x + 59, y + RowHeight + 5, entry.GetCharacterDefinition(context), FacingRight, frames);
}

Text GetHeadline(const Text& news) {
    const int32_t end = news.IndexOf(RewardEntry::AfterHeadline);
    return JoinLines(end < 0 ? news : news.Substring(0, end));
}

void DrawSubject(const GameContext& context, Graphics2D& g, const RewardEntry& entry, int x, int y,
                 int frames) {
    const vorel::IntRect nameBox = {x + 75, y + 3, PointerLeft - 77, RowHeight - 6};
    const RewardDefinition& notice = entry.GetDefinition(context);
    if (notice.group == NoticeGroup::Letters) {
        const int letter = notice.rewardCommands.at(0).GetOperand(0);
        DrawInterfacePicture(g, x + 48, y + 5, InterfacePicture::Letter);
        const Text& subject = context.tables.letters[letter].subjectName;
        return DrawTextInBoxColoured(
            g,
            FormatLocalized(SubjectText, entry.GetCharacterDefinition(context).name + u"\t" + subject),
            nameBox,
            Anchor::VCenter,
            Palette::Blue);
    }
    if (entry.IsNews()) {
        DrawTextInBoxColoured(g, GetHeadline(entry.text), nameBox, Anchor::VCenter, Palette::Quiet, 1);
        return DrawSender(context, g, entry, x, y, frames);
    }
    const ProjectDefinition* project = entry.GetProjectDefinition(context);
    const Text name =
        project ? FormatLocalized(SubjectText, notice.name + u"\t" + project->name) : notice.name;
    DrawTextInBoxColoured(g, name, nameBox, Anchor::VCenter, Palette::Ink);
    DrawSender(context, g, entry, x, y, frames);
}

}  // namespace

void NoticeListWindow::StartKind() {
    pointerUpdates = PointerDuration;
    SetList({.visibleRows = 6,
             .count = context.rewards.Count(),
             .cellWidth = RowWidth,
             .cellHeight = RowHeight,
             .highlightHeight = RowHeight,
             .rowGap = 1},
            [this](Graphics2D& g, int index, int x, int y) { DrawRow(g, index, x, y); });
    context.scripts.RunEventScript(ScriptId::Notices);
}

void NoticeListWindow::UpdateKind() {
    TickPicture(InterfacePicture::RowPointer);
    if (pointerUpdates > 0) --pointerUpdates;
    FollowCount();
    if (std::exchange(opensOnlyNew, false) && context.rewards.CountUnseen() == 1)
        return OpenEntry(FindUnseen());
    if (UpdateList()) OnCursorSet();

    if (const auto entry = context.rewards.GetEntry(cursor); entry && ConfirmPressed())
        return OpenEntry(entry);
    if (PrimaryPressed()) return context.rewards.RemoveNews();
    CloseOnBack();
}

vorel::Ref<RewardEntry> NoticeListWindow::FindUnseen() {
    const auto& entries = context.rewards.GetEntries();
    cursor = FindIndex(entries, [](const auto& entry) { return !entry->seen; });
    return context.rewards.GetEntry(cursor);
}

void NoticeListWindow::OnCursorSet() {
    pointerUpdates = PointerDuration;
}

void NoticeListWindow::FollowCount() {
    const int count = context.rewards.Count();
    if (count == list->GetItemCount()) return;
    list->SetCount(count);
    cursor = Clamp(cursor, 0, count - 1);
}

void NoticeListWindow::OpenEntry(const vorel::Ref<RewardEntry>& entry) {
    entry->seen = true;
    if (entry->GetDefinition(context).group == NoticeGroup::Letters)
        return context.rewards.Grant(entry, Letters::Show);
    OpenChild(CreateNoticeDetail(entry));
}

void NoticeListWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, GetNoticesTitle());
    DrawRewardGroupBoxes(g, 16, 29);
    if (context.rewards.Count() == 0) return DrawNoticePanel(g, 8, 106, frameCount);
    DrawListWithCursor(g, 7, 54);
    if (IsTopScreen() && std::ranges::any_of(context.rewards.GetEntries(), &RewardEntry::IsNews))
        DrawAcceptNewsButton(g);
}

void NoticeListWindow::DrawAcceptNewsButton(Graphics2D& g) {
    constexpr int Width = 130, X = 53, Y = 241;
    DrawHeader(g, AcceptNewsLabel, X, Y, Width, Touch::Key(ButtonKey::Primary, 10));
    DrawPadPrompt(g, X, Y, PadButton::X);
}

void NoticeListWindow::DrawRow(Graphics2D& g, int index, int x, int y) const {
    const RewardLists::Entry entry = context.rewards.GetEntry(index);
    if (!entry) return;

    const vorel::IntRect row = {x, y, RowWidth, RowHeight};
    const DrawingGuard font = g.PushFontSize(10);
    DrawLayeredFrame(g, row, Palette::ListRow);
    const bool isDone = entry->seen && entry->GetDefinition(context).action != NoticeAction::OfferFloor;
    if (isDone && !entry->IsNews()) PaleRect(g, row);
    const Text date =
        FormatLocalized(DateText, FormatNumber(entry->year + 1) + u"\t" + FormatNumber(entry->month + 1));
    DrawTextInBoxColoured(g, date, {x + 6, y, 40, RowHeight}, Anchor::VCenter, Palette::Quiet);
    DrawSubject(context, g, *entry, x, y, frameCount);

    if (pointerUpdates > 0 && index == cursor)
        DrawInterfacePicture(g, x + PointerLeft, y + RowHeight / 2 - 4, InterfacePicture::RowPointer);
}

}  // namespace game
