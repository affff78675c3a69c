/*
 * Shows a letter whose text is laid out once in a text box and drawn page by page with a vertical
 * offset. The player can turn pages, close the letter or put it away, which first asks for
 * confirmation. A Yes grants the gift and removes the entry; closing leaves the entry where it is.
 */
#include "game/windows/messages/RewardEntryWindow.h"

#include <algorithm>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/MessageWindow.h"
#include "library/graphics/textboxes/TextBox.h"

namespace game {

using vorel::Ref;
using vorel::Text;

namespace {

constexpr Text Title = u"Letter";
constexpr Text PutAwayQuestion = u"Put this letter away for good?";
constexpr Text PutAwayLabel = u"Put away", CloseLabel = u"Close";

constexpr int FontSize = 12, LineSpacing = 6;
// Seven lines of 12 + 6, so 126.
constexpr int PageHeight = 7 * (FontSize + LineSpacing);
constexpr vorel::ColorArgb Paper[] = {Palette::Sand, Palette::Paper};

}  // namespace

RewardEntryWindow::RewardEntryWindow(Text caption, const Text& body, Ref<RewardEntry> entry)
    : GameWindow(WindowKind::RewardEntry),
      caption(std::move(caption)),
      entry(std::move(entry)),
      textBox(std::make_unique<vorel::TextBox>(/*shrinkToFit=*/false, /*allowReducedSize=*/false)) {
    textBox->SetBoxSize(216, PageHeight - 1);
    textBox->SetFontSize(FontSize);
    textBox->color = {37, 35, 54};
    textBox->lineSpacing = LineSpacing;
    textBox->SetText(body);
    textBox->FinishReveal();
    // Rounds up: a height of 126 gives one page and 127 gives two. An empty letter still has one
    // page.
    pageCount = std::max((textBox->GetContentHeight() + PageHeight - 1) / PageHeight, 1);
}

RewardEntryWindow::~RewardEntryWindow() = default;

void RewardEntryWindow::UpdateKind() {
    // Any answer but Yes falls through to the normal input.
    if (const auto answer = TakeAnswer(); answer && answer->button == YesButton) return Claim();
    if (TurnPage()) return;
    if (GoOnPressed()) {
        // The same press that turns the pages closes the letter on the last one.
        if (pageIndex + 1 == pageCount) return CloseWindow();
        ++pageIndex;
    }
    if (PrimaryPressed()) return Ask(CreateSimpleMessageWindow(PutAwayQuestion, YesNoLabels, NoButton));
    CloseOnBack();
}

void RewardEntryWindow::Claim() {
    // The gift is granted before the entry leaves the list. The window's own reference keeps the
    // entry alive beyond its removal.
    context.rewards.Grant(entry, Letters::Skip);
    context.rewards.RemoveEntry(entry.get());
    CloseWindow();
}

void RewardEntryWindow::DrawKind(vorel::Graphics2D& g) {
    DrawTitleBar(g, WithPageNumber(Title));
    if (pageCount > 1) DrawPageArrows(g, {.spacing = 184});
    DrawPanelPicture(g, 11, 28, PanelPicture::RewardHeader);
    DrawFramedCentredText(g, caption, Palette::Taupe, {2, 73, 232, 21}, Paper);
    DrawLayeredFrame(g, {2, 96, 232, 140}, Paper);
    // Page index 2 starts 252 down in the text.
    textBox->DrawLines(g, 8, 103, pageIndex * PageHeight);
    ConfirmByFreeTap();

    DrawHeader(g, PutAwayLabel, 20, 241, ButtonWidth, Touch::Key(ButtonKey::Primary, 10));
    DrawHeader(g, CloseLabel, 124, 241, ButtonWidth, Touch::Key(vorel::VirtualKey::Soft2, 10));
    DrawPadPrompt(g, 20, 241, PadButton::X);
    DrawPadPrompt(g, 218, 241, PadButton::B);
}

// The letter is an index into the letter table and must exist there. The arguments fill its
// localized body.
Ref<RewardEntryWindow> CreateRewardEntryWindow(int letter, const Text& arguments,
                                               const Ref<RewardEntry>& entry) {
    const GameContext& context = GameContext::Instance();
    const RewardSubjectDefinition& subject = context.tables.letters[letter];
    const Text body = ComposeMapCaption(context, Localize(subject.body), arguments);
    return vorel::MakeRef<RewardEntryWindow>(subject.subjectName, body, entry);
}

}  // namespace game
