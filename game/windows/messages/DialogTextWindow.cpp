/*
 * Shows a character's speech one page at a time, with the letters appearing gradually. The
 * constructor splits the text into pages and fills in their arguments, and the text box holds the
 * current page alone. UpdateKind drives the rest: a press first completes the page, the next one
 * turns it, and on the last page it closes the window. The free functions at the end look up text
 * and speaker in the dialog table.
 */
#include "game/windows/messages/DialogTextWindow.h"

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/storage/files/TextTools.h"

namespace game {

using vorel::Graphics2D;
using vorel::Ref;
using vorel::Text;

namespace {

/// An empty text, such as a translation can be, has one empty page.
std::vector<Text> SplitPages(const Text& text) {
    const vorel::Array<Text> pages = vorel::TextTools::SplitText(text, u"|");
    return pages.Length() > 0 ? ToList(pages) : std::vector<Text>{u""};
}

}  // namespace

DialogTextWindow::DialogTextWindow(int speaker, const Text& text, const Text& arguments)
    : GameWindow(WindowKind::DialogText),
      speaker(speaker),
      pages(SplitPages(Localize(text))),
      textBox(std::make_unique<vorel::TextBox>()) {
    // Only now, so that no name that the player has typed can begin a page
    for (Text& page : pages) page = ComposeMapCaption(context, page, arguments);
    pageCount = static_cast<int>(pages.size());

    textBox->SetBoxSize(192, 68);
    textBox->SetRevealSpeed(2000);
    textBox->color = Palette::MessageInk;
    textBox->lineSpacing = 6;
    // The pages must be composed by now, since the box is given the first one here and isn't told
    // of later changes.
    textBox->SetText(GetPage());
}

// Defined here, where TextBox is a complete type, as the unique_ptr needs to delete it.
DialogTextWindow::~DialogTextWindow() = default;

// Works only before the first frame has been counted. The other window's pages already have their
// arguments filled in, so they are copied as they are. The box needs no update, because the
// current page stays the same.
bool DialogTextWindow::GoOnWith(const DialogTextWindow& other) {
    if (frameCount > 0 || speaker != other.speaker) return false;
    pages.insert(pages.end(), other.pages.begin(), other.pages.end());
    pageCount = static_cast<int>(pages.size());
    return true;
}

void DialogTextWindow::UpdateKind() {
    // Taken before UpdateReveal, so that the update in which the last letter appears can be told
    // from later ones.
    const bool wasRevealing = !IsPageShown();
    textBox->UpdateReveal();
    TickPicture(InterfacePicture::NextArrow);
    // Nobody has read it yet: a click that comes just now, and would close it, was meant for what lay there
    if (wasRevealing && IsPageShown() && pageIndex == 0 && CameUnasked()) return MarkShown();
    if (!GoOnPressed()) return;
    if (!IsPageShown()) return FinishPage();
    if (pageIndex + 1 == pageCount) return CloseWindow();

    ++pageIndex;
    textBox->SetText(GetPage());
}

void DialogTextWindow::FinishPage() {
    textBox->FinishReveal();
}

bool DialogTextWindow::IsPageShown() const {
    return textBox->IsRevealComplete();
}

void DialogTextWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, u"");
    textBox->Draw(g, 17, 20);
    DrawSpeaker(g);
    // The arrow appears once a press would turn the page or close the window, and not while it
    // would merely complete the letters.
    if (IsPageShown()) DrawInterfacePicture(g, 204, 114, InterfacePicture::NextArrow);
    ConfirmByAnyTap();
}

void DialogTextWindow::DrawSpeaker(Graphics2D& g) const {
    const CharacterDefinition& character = context.tables.characters[speaker];
    DrawPerson(g, 38, 127, character, FacingRight, frameCount);
    DrawTextOutlined(g, character.name, 114, 110, vorel::Anchor::HCenter, Palette::White, Palette::Taupe);
}

Ref<DialogTextWindow> CreateTextWindow(int speaker, const Text& text, const Text& arguments) {
    return vorel::MakeRef<DialogTextWindow>(speaker, text, arguments);
}

Ref<DialogTextWindow> CreateTextWindowFromEntry(int entry, const Text& arguments) {
    return CreateTextWindowFromTable(entry, GameContext::Instance().tables.dialogs[entry].speaker, arguments);
}

// Takes the text from the entry but lets the caller choose who says it, whereas
// CreateTextWindowFromEntry uses the entry's own speaker.
Ref<DialogTextWindow> CreateTextWindowFromTable(int entry, int speaker, const Text& arguments) {
    return CreateTextWindow(speaker, GameContext::Instance().tables.dialogs[entry].text, arguments);
}

}  // namespace game
