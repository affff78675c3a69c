/*
 * Shows a title, a body drawn in one of several modes and a row of buttons, and closes with the
 * index of the chosen button. The constructor splits the localized labels into buttons once, and
 * layout, drawing and input all work from that list. Drawing also attaches the touch areas, so it
 * has to agree with the update on which buttons are open; both ask CountChoices. The factories at
 * the end build the window, and the label helpers write the format that Button::Parse reads.
 */
#include "game/windows/messages/MessageWindow.h"

#include <utility>

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/MenuEntry.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/messages/HintMessages.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/screens/dialogs/RenameDialogs.h"
#include "game/simulation/trains/TrainFormation.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/trains/FormationDrawing.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/storage/files/TextTools.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Ref;
using vorel::Text;
using vorel::TextTools;

namespace {

constexpr Text GiftText = u"You receive {0} tokens.";
constexpr Text ThanksText = u"Thank you for looking after the station!";
constexpr Text NotPlacedText = u"In the depot";
constexpr Text CarsText = u"Cars: {0}";
constexpr Text RenameText = u"Name";

constexpr Text Separator = u"|", NoLabel = u"No";
constexpr Text PriceMark = u"@";  // before and after the price in a label
constexpr int GiftTokens = 5;

constexpr IntRect Body = {0, 0, 214, 75};  // whose corner is the origin for all that lies in it
constexpr int ButtonY = 114;

void DrawText(Graphics2D& g, const Text& text) {
    constexpr int Margin = 6;
    constexpr IntRect Words = {Margin, 0, Body.width - 2 * Margin, Body.height};
    DrawTextInBoxColoured(g, text, Words, Anchor::Center, Palette::MessageInk, 6);
}

void DrawPorters(Graphics2D& g, int frames) {
    DrawTilePair(g, 107, 71, 176, PairPose::Standing, frames, PanelImage::Porter);
}

void DrawRightPorter(Graphics2D& g, int frames) {
    DrawImageTile(g, 194, 71, PanelPicture::StandLeft, frames, PanelImage::Porter);
}

void DrawApplause(Graphics2D& g, int rightX, int y, int frames) {
    DrawImageTile(g, 15, y, PanelPicture::Applaud, frames, PanelImage::Porter);
    DrawImageTile(g, rightX, y, PanelPicture::Applaud, frames, PanelImage::Narrator);
}

void DrawTokenGift(Graphics2D& g, int frames) {
    DrawInterfacePicture(g, 107, 24, InterfacePicture::LargeToken);
    DrawApplause(g, 199, 66, frames);
    DrawTextColoured(g, FormatLocalizedNumber(GiftText, GiftTokens), 107, 50, Anchor::HCenter, {65, 65, 59});
}

void DrawRenameButton(Graphics2D& g) {
    constexpr IntRect Button = {183, 30, 29, 14};
    const DrawingGuard font = g.PushFontSize(IsBaseLanguage() ? 10 : 9);
    DrawFramedCentredText(g, RenameText, Palette::Ink, Button, {Palette::Taupe, {229, 190, 133}});
    Touch::Key(ButtonKey::Primary, 10).AddTo(g, Button);
    DrawPadPrompt(g, Button.Right(), Button.y, PadButton::X);
}

void DrawFormationCard(Graphics2D& g, const TrainFormation* formation, int frames) {
    DrawPanelPicture(g, 9, 3, PanelPicture::FormationStand);
    // Without a formation the stand stays empty, and there is no rename button.
    if (!formation) return;
    // The first car stands for the whole train. A train without cars has no car 0 to look up.
    if (formation->GetCarCount() > 0)
        DrawObjectImageTile(g, 58, 61, formation->GetCarDefinition(0), ShownCarFrame, 50);

    const Text place =
        formation->IsUsed() ? DescribePlatform(formation->GetFloor(), formation->GetKey()) : NotPlacedText;
    const Text lines[] = {
        place, formation->GetName(), FormatLocalizedNumber(CarsText, formation->GetCarCount())};
    DrawTextLines(g, lines, {89, 14, 18}, Palette::Ink, IsBaseLanguage() ? 12 : 10);
    DrawRenameButton(g);
    DrawRightPorter(g, frames);
}

void DrawLabelledValue(Graphics2D& g, const Text& text, const Text* argument, int frames) {
    constexpr IntRect LabelBar = {32, 11, 150, 23}, ValueBar = {32, 36, 150, 23};
    // The argument is filled in before the split: "Income|{0}" with "50" gives "Income" and "50".
    // A separator inside the argument would therefore split it too. A null argument counts as
    // empty text.
    const vorel::Array<Text> parts =
        TextTools::SplitText(FormatLocalized(text, argument ? *argument : u""), Separator);
    DrawLayeredFrame(g, LabelBar, {Palette::Sage, Palette::Mint});
    DrawTextOutlinedInBox(g, parts[0], LabelBar, Anchor::Center, Palette::Bottle, Palette::White);
    DrawLayeredFrame(g, ValueBar, {Palette::Sand, Palette::Parchment});
    // A text without a separator leaves the second bar empty; parts after the second are ignored.
    if (parts.Length() > 1) DrawTextInBoxColoured(g, parts[1], ValueBar, Anchor::Center, {80, 80, 80});
    DrawApplause(g, 197, 71, frames);
}

}  // namespace

Text TokenLabel(int32_t tokens, const Text& text) {
    // Button::Parse must be able to read this back: 5 tokens and "Pay" give "@5@Pay".
    return PriceMark + FormatNumber(tokens) + PriceMark + text;
}

Text PayOrNoLabels(int32_t tokens, const Text& text) {
    // Each word is localized before joining, so the price and the separator stay outside the
    // translated texts. The result looks like "@5@Pay|No".
    return TokenLabel(tokens, Localize(text)) + Separator + Localize(NoLabel);
}

MessageWindow::Button MessageWindow::Button::Parse(const Text& label) {
    // In "@5@Pay" the search starts behind the first mark and finds the second at 2, so the price
    // is "5" and the text "Pay". A label that lacks either mark is kept whole, without a price.
    const int32_t priceEnd = label.StartsWith(PriceMark) ? label.IndexOf(PriceMark, 1) : -1;
    if (priceEnd < 0) return {label, std::nullopt};
    return {label.Substring(priceEnd + 1), vorel::BoxedInt::Parse(label.Substring(1, priceEnd))};
}

MessageWindow::MessageWindow(Content content, int firstCursor)
    : GameWindow(WindowKind::Message), content(std::move(content)) {
    // The parameter of the same name has been moved from by now, so the labels must come from the
    // member.
    for (const Text& label : TextTools::SplitText(Localize(this->content.labels), Separator))
        buttons.push_back(Button::Parse(label));
    // Taken without a check, so the caller has to pass the index of an existing button.
    cursor = firstCursor;
}

Ref<TrainFormation> MessageWindow::FindFormation() const {
    const auto* formation = std::get_if<Ref<TrainFormation>>(&content.attachment);
    // Null unless the mode is Formation and a train is attached; a train attached in another mode
    // is ignored.
    return formation && content.mode == MessageMode::Formation ? *formation : nullptr;
}

int MessageWindow::CountChoices() const {
    const Ref<TrainFormation> formation = FindFormation();
    // Once the train is in use, only button 0 can be chosen. The others stay in the list and keep
    // their places in the row.
    return formation && formation->IsUsed() ? 1 : static_cast<int>(buttons.size());
}

bool MessageWindow::ClosesByAnyTap() const {
    // Compares with the localized label, since the buttons were split from localized text. A
    // single button with other words still has to be chosen itself.
    return buttons.size() == 1 && buttons[0].text == Localize(OkLabel);
}

/// Three are narrower, to have room for the cursor between them.
int MessageWindow::GetButtonWidth(int index) const {
    if (buttons.size() < 3) return ButtonWidth;
    // In a row of three or more, a price needs the wider button.
    return buttons[index].tokens ? 80 : 52;
}

int MessageWindow::GetButtonX(int index) const {
    const int gap = buttons.size() < 3 ? 26 : 15;
    // Starting at minus one gap cancels the gap before the first button. Three plain buttons of 52
    // with gaps of 15 start at 0, 67 and 134 in a row of 186, which is then centred in the window.
    int x = 0, rowWidth = -gap;
    for (int i = 0; i < std::ssize(buttons); ++i) {
        if (i == index) x = rowWidth + gap;
        rowWidth += gap + GetButtonWidth(i);
    }
    return (GetWindowSize(WindowStyle::Message).x - rowWidth) / 2 + x;
}

void MessageWindow::UpdateKind() {
    // Gets the number of open buttons and not of all, which leaves the shaded ones out of the
    // choice.
    if (ChooseButton(CountChoices())) return;
    if (ConfirmPressed()) return CloseWindow(cursor);
    if (PrimaryPressed()) {
        // The press is used up even when there is no train to rename, so the back key isn't looked
        // at in that update.
        if (const Ref<TrainFormation> formation = FindFormation()) OpenFormationRenameDialog(formation);
        return;
    }
    CloseOnBack();
}

void MessageWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, content.title, TitleFlag::CloseButton);
    const DrawingGuard font = g.PushFontSize(12);
    DrawBody(g);
    DrawButtons(g);
}

void MessageWindow::DrawBody(Graphics2D& g) const {
    // From here the helpers draw relative to the body: the rename button at (183, 30) appears at
    // (191, 63) in the window.
    const DrawingGuard origin = g.PushOriginBy(8, 33);
    DrawLayeredFrame(g, Body, Palette::MessageBody);
    switch (content.mode) {
        case MessageMode::Plain:
            return DrawText(g, content.text);
        case MessageMode::HostPair:
        case MessageMode::SideHosts:
            DrawText(g, content.text);
            return DrawPorters(g, frameCount);
        case MessageMode::RightHost:
            DrawText(g, content.text);
            return DrawRightPorter(g, frameCount);
        case MessageMode::TokenGift:
            return DrawTokenGift(g, frameCount);
        case MessageMode::Formation:
            // The raw pointer stays valid during the call because the content holds the train;
            // null is handled by the card.
            return DrawFormationCard(g, FindFormation().get(), frameCount);
        case MessageMode::LabelledValue:
            return DrawLabelledValue(g, content.text, std::get_if<Text>(&content.attachment), frameCount);
        case MessageMode::Thanks:
            DrawTextInBoxColoured(
                g, ThanksText, {0, -5, Body.width, Body.height}, Anchor::Center, Palette::Ink, 10);
            return DrawPorters(g, frameCount);
    }
}

void MessageWindow::DrawButtons(Graphics2D& g) const {
    const bool closesByAnyTap = ClosesByAnyTap();
    for (int i = 0; i < std::ssize(buttons); ++i) {
        const IntRect box = {GetButtonX(i), ButtonY, GetButtonWidth(i), ButtonHeight};
        if (buttons[i].tokens)
            DrawValueBar(g, buttons[i].text, *buttons[i].tokens, box.x, box.y, {}, box.width);
        else
            DrawHeader(g, buttons[i].text, box.x, box.y, box.width);

        // A shaded button gets no touch area. The button of a message that closes by any tap gets
        // none of its own either, as the tap is taken for the whole window below.
        if (i >= CountChoices())
            ShadeRect(g, box);
        else if (!closesByAnyTap)
            Touch::Choice(i).AddTo(g, box);
    }
    if (closesByAnyTap) ConfirmByAnyTap();

    if (content.mode == MessageMode::Formation && context.hints.GetCurrentTarget() == MenuEntry::Trains)
        DrawInterfacePicture(
            g, GetButtonX(0) + 91 + Bob(frameCount), ButtonY + 3, InterfacePicture::HintArrow);
    // At the left edge of the chosen button, halfway down it.
    DrawInterfacePicture(g, GetButtonX(cursor), ButtonY + ButtonHeight / 2, InterfacePicture::Cursor);
}

Ref<MessageWindow> CreateMessageWindow(MessageMode mode, const Text& text, const Text& labels, int cursor,
                                       const Text& title, MessageAttachment attachment) {
    return vorel::MakeRef<MessageWindow>(
        MessageWindow::Content{mode, text, labels, title, std::move(attachment)}, cursor);
}

Ref<MessageWindow> CreateSimpleMessageWindow(const Text& text, const Text& labels, int cursor,
                                             const Text& title) {
    return CreateMessageWindow(MessageMode::Plain, text, labels, cursor, title);
}

}  // namespace game
