/*
 * Shows the help one page at a time and ends on a closing page with a moving scene. ShowPage fills
 * the text box when the page changes, while updating and drawing look at pageIndex in each frame
 * to choose between the text and the trains. StartKind must set pageCount before it calls
 * ShowPage, since the test for the closing page compares with it.
 */
#include "game/windows/menus/HelpPagesWindow.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/windows/WindowDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/textboxes/TextBox.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text ClosingTitle = u"Help";
constexpr Text ClosingHeading = u"That is all there is to know.";
constexpr Text ClosingText = u"Thank you for playing {game}.";
constexpr Text Farewell = u"Mind the gap!";

}  // namespace

HelpPagesWindow::HelpPagesWindow()
    : GameWindow(WindowKind::HelpPages),
      textBox(std::make_unique<vorel::TextBox>()),
      trains{ToyTrain(ToyTrain::Heading::Right, context.random),
             ToyTrain(ToyTrain::Heading::Left, context.random)} {}

// Defaulted here, where TextBox is a complete type; the header only declares it, and unique_ptr
// needs the full type to delete it.
HelpPagesWindow::~HelpPagesWindow() = default;

void HelpPagesWindow::StartKind() {
    // At least 1, so the modulo in UpdateKind never divides by zero and an empty table opens
    // straight on the closing page, where no row is read.
    pageCount = std::max(context.tables.help.GetSize() - 1, 1);
    textBox->SetBoxSize(IsBaseLanguage() ? 180 : 200, IsBaseLanguage() ? 172 : 192);
    textBox->lineSpacing = 4;
    textBox->color = Palette::Ink;
    ShowPage();
}

void HelpPagesWindow::ShowPage() {
    if (IsOnClosingPage()) return;
    textBox->SetText(ComposeMapCaption(context, Localize(context.tables.help[pageIndex].page)));
    textBox->FinishReveal();
}

void HelpPagesWindow::UpdateKind() {
    if (IsOnClosingPage())
        for (ToyTrain& train : trains) train.Step(context.random);

    if (ConfirmPressed()) {
        // Wraps around: with a pageCount of 11, confirming on the closing page 10 gives 11 % 11 =
        // 0, the first page.
        pageIndex = (pageIndex + 1) % pageCount;
        ShowPage();
    } else if (TurnPage()) {
        ShowPage();
    }
    CloseOnBack();
}

void HelpPagesWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g,
                 WithPageNumber(IsOnClosingPage() ? ClosingTitle : context.tables.help[pageIndex].heading));
    DrawPageArrows(g, {.spacing = 184});
    // The text box is centred on this panel in both its sizes: 28 + 180 / 2 and 18 + 200 / 2 both
    // give 118.
    FillRectColor(g, {7, 32, 222, 202}, Palette::Linen);
    if (IsOnClosingPage())
        DrawClosingPage(g);
    else
        textBox->Draw(g, IsBaseLanguage() ? 28 : 18, IsBaseLanguage() ? 47 : 37);
    ConfirmByFreeTap();
}

void HelpPagesWindow::DrawClosingPage(Graphics2D& g) const {
    constexpr vorel::IntRect Scene = {11, 90, 214, 62};
    DrawTextColoured(g, ClosingHeading, 118, 70, Anchor::HCenter, Palette::Ink);
    g.DrawString(ComposeMapCaption(context, Localize(ClosingText)), 118, 162, Anchor::HCenter);
    g.DrawString(Farewell, 118, 178, Anchor::HCenter);
    DrawRectColor(g, Inset(Scene, -1), Palette::Haze);

    // Clips only from here on, because the captions above lie outside the scene and would be cut
    // away.
    const vorel::DrawingGuard clip = ClipTo(g, Scene);
    DrawPanelPicture(g, Scene.x, Scene.y, PanelPicture::HelpScene);
    for (const ToyTrain& train : trains) train.Draw(g, Scene.x - 1, Scene.y - 1);
}

}  // namespace game
