/*
 * Shows a title, a wrapped text and a row or stack of buttons, and keeps the code of the player's
 * first answer. MakeButtons pairs labels with codes, the constructor picks the layout from the
 * label widths, and SetText then derives the height from the wrapped lines, so it needs the
 * buttons and layout to be settled. In each step, keys move the cursor, choose or cancel; an
 * answer is recorded once and closes the window. Drawing and pointer regions both take their
 * places from GetButtonArea.
 */
#include "library/device/dialogs/LibraryMessageWindow.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

constexpr int32_t UsualWidth = 200, Margin = 8;
constexpr int32_t LetterHeight = 12, TitleArea = 31;
constexpr int32_t AnswerHeight = 16, ButtonPitch = 21, ButtonGap = 6, LabelMargin = 8;

int32_t GetWidthInRow(int32_t count) {
    // Two buttons get (200 - 2 - 12) / 2 = 93 units, three get 60. The first case also keeps a
    // count of 0 from the division.
    return count < 2 ? 100 : std::min((UsualWidth - 2 - ButtonGap * count) / count, 100);
}

/// Whether all labels have their full size when the buttons stand side by side.
bool FitsIntoRow(const std::vector<Text>& labels) {
    const auto room = static_cast<float>(GetWidthInRow(static_cast<int32_t>(labels.size())) - LabelMargin);
    return std::ranges::all_of(labels,
                               [=](const Text& label) { return TextStyle().MeasureWidth(label) <= room; });
}

/// As many as the text takes once it is wrapped.
int32_t CountLines(const Text& text, int32_t width) {
    TextBox box(false, true);
    box.SetBoxSize(static_cast<float>(width - 2 * Margin), TextBox::Unlimited);
    box.SetText(text);
    const int32_t pitch = std::max(box.GetLinePitch(), 1);  // some languages have smaller letters
    // Rounds to the nearest line: a height of 35 at a pitch of 12 gives 41 / 12 = 3. An empty text
    // still counts as one, because SpacingFor divides by the result.
    return std::max((box.GetContentHeight() + pitch / 2) / pitch, 1);
}

int32_t SpacingFor(int32_t lines) {
    // Up to four lines are spaced by 6, six lines by 4, and 24 or more by 1.
    return std::clamp(24 / lines, 1, 6);
}

/// Leaves a margin above and below the window.
int32_t GetHighestHeight() {
    const float unit = Display::GetLayoutScale() / 100;
    const float viewWidth = static_cast<float>(Display::GetCanvasWidth()) / unit;
    const float viewHeight = static_cast<float>(Display::GetCanvasHeight()) / unit;
    return TruncateToInt(viewHeight) - (viewHeight < viewWidth ? 20 : 60);
}

/// The keyboard's own 0. Other devices press it, too, by buttons that don't say so.
bool IsZeroHeld() {
    return KeyPoll::IsHeld(engine::Digit(0)) || KeyPoll::IsHeld(engine::Keypad(0));
}

}  // namespace

LibraryMessageWindow::Buttons LibraryMessageWindow::MakeButtons(int32_t kind, const Text& labels) {
    Buttons usual = {{u"OK"}, {Confirmed}};
    if (kind == YesOrNo) usual = {{u"Yes", u"No"}, {Yes, No}};
    if (kind == YesNoOrCancel) usual = {{u"Yes", u"No", u"Cancel"}, {Yes, No, Neither}};
    if (labels.IsNullOrEmpty()) return usual;

    const Array<Text> given = TextTools::SplitText(labels, LabelSeparator);
    Buttons made = {{given.begin(), given.end()}, std::move(usual.codes)};
    // Kinds from 0 to 4 keep the codes of their usual buttons under the new labels. For others,
    // the code is the position of the button, from 0.
    if (kind > 4 || kind < 0) {
        made.codes.resize(made.labels.size());
        std::iota(made.codes.begin(), made.codes.end(), 0);
    }
    return made;
}

int32_t LibraryMessageWindow::Buttons::CodeOf(int32_t button) const {
    // There can be more labels than codes; the surplus buttons share the last code. Three labels
    // for YesOrNo make the third answer No.
    return codes[std::min(static_cast<size_t>(button), codes.size() - 1)];
}

// The members build on each other in the order of their declaration: buttons, then vertical, then
// buttonWidth. The last needs `this->vertical`, since the plain name is the parameter, which lacks
// the check of the labels.
LibraryMessageWindow::LibraryMessageWindow(int32_t kind, const Text& title, const Text& text,
                                           const Text& labels, bool vertical)
    : WidgetScreen(Id),
      title(title),
      buttons(MakeButtons(kind, labels)),
      vertical(vertical || !FitsIntoRow(buttons.labels)),
      buttonWidth(this->vertical ? UsualWidth - Margin : GetWidthInRow(GetButtonCount())),
      width(UsualWidth) {
    body.color = TextColor;
    SetText(text);
}

Ref<LibraryMessageWindow> LibraryMessageWindow::Show(int32_t kind, const Text& title, const Text& text,
                                                     const Text& labels) {
    return MainThreadInvoker::RunWithResult([&] {  // it measures its texts
        const auto window = MakeRef<LibraryMessageWindow>(kind, title, text, labels);
        ScreenStack::GetInstance()->PostOpen(window);
        return window;
    });
}

int32_t LibraryMessageWindow::GetFrameHeight() const {
    return TitleArea + 6 + ButtonPitch * (vertical ? GetButtonCount() : 1);
}

void LibraryMessageWindow::SetText(const Text& newText) {
    text = newText;
    const int32_t lines = CountLines(text, width);
    const int32_t frame = GetFrameHeight(), spacing = SpacingFor(lines);
    const int32_t line = LetterHeight + spacing;
    constexpr int32_t FewestLines = 3;  // with more buttons than that leaves room for, all is drawn smaller
    // The lower limit can't exceed the upper one, as the clamp requires, because it counts at most
    // the actual lines. Ten lines over one row of buttons have a spacing of 2 and want 58 + 10 *
    // 14 = 198 units; a screen that allows 160 gets 160, one that allows 90 gets 58 + 3 * 14 =
    // 100.
    const int32_t lowest = frame + std::min(lines, FewestLines) * line;
    SetSize(width, std::clamp(GetHighestHeight(), lowest, frame + lines * line), spacing);
}

void LibraryMessageWindow::SetSize(int32_t newWidth, int32_t newHeight, int32_t lineSpacing) {
    width = newWidth;
    height = newHeight;
    body.SetBoxSize(static_cast<float>(width - 2 * Margin), static_cast<float>(height - GetFrameHeight()));
    // With -1 the spacing follows from the text at the new width, which therefore has to be stored
    // first.
    body.lineSpacing = lineSpacing == -1 ? SpacingFor(CountLines(text, width)) : lineSpacing;
    body.SetText(text);
    body.FinishReveal();
}

bool LibraryMessageWindow::OnEnter() {
    WidgetScreen::OnEnter();
    cursor = firstButton;
    return true;
}

// Answers

void LibraryMessageWindow::Answer(int32_t code) {
    // A later answer neither changes the result nor closes the window again.
    if (result != Open) return;
    result = code;
    Close();
}

void LibraryMessageWindow::AnswerClosing() {
    // Leaving while asked whether to exit acts like the confirm key. It goes by the text on show,
    // so once SetText has replaced the question, leaving cancels.
    if (text.StartsWith(TextResources::Translate(ExitQuestion)))
        Choose();
    else
        Cancel();
}

bool LibraryMessageWindow::OnStep() {
    WidgetScreen::OnStep();
    MoveCursor(vertical ? VirtualKey::Up : VirtualKey::Left,
               vertical ? VirtualKey::Down : VirtualKey::Right,
               GetButtonCount());
    if (GetDevice().keys.KeyPressed(VirtualKey::Confirm)) {
        Choose();
        return true;
    }
    // Without IsZeroHeld, a button of another device that arrives as Num0 would count towards
    // deleting the saves.
    if (GameConfig::BuildKind == GameConfig::DesktopBuildKind &&
        GetDevice().keys.KeyPressed(VirtualKey::Num0) && IsZeroHeld())
        CountResetPress();
    if (IsCommandKeyPressed(BackLabel)) Cancel();
    return true;
}

/// Ten presses of 0 delete all saves, for players whom a damaged one keeps from playing. The last five are
/// counted down.
void LibraryMessageWindow::CountResetPress() {
    constexpr int32_t Needed = 10, FirstWarning = 5;
    // Presses 1 to 4 show nothing, the fifth announces 5 more and the ninth 1. Beyond the tenth
    // neither branch applies, so the deletion runs once.
    ++resetPresses;
    if (resetPresses == Needed) {
        SaveDataFile(0).DeleteAll();
        SetText(u"All saved games have been deleted.");
    } else if (resetPresses >= FirstWarning && resetPresses < Needed) {
        SetText(TextResources::TranslateWithNumber(u"Presses of 0 until all saved games are deleted: {0}",
                                                   Needed - resetPresses));
    }
}

// Drawing

IntRect LibraryMessageWindow::GetButtonArea(int32_t index) const {
    const int32_t count = GetButtonCount();
    const int32_t middle = (width - buttonWidth) / 2, lowest = height + 1 - ButtonPitch;
    if (vertical) return {middle, lowest - (count - 1 - index) * ButtonPitch, buttonWidth, AnswerHeight};
    const int32_t pitch = buttonWidth + ButtonGap;
    // Centres the row: two buttons of 93 in a width of 200 have a pitch of 99 and start at 53 - 49
    // = 4 and at 103, which leaves 4 units on either side.
    return {middle - (count - 1) * pitch / 2 + index * pitch, lowest, buttonWidth, AnswerHeight};
}

void LibraryMessageWindow::OnDraw(Graphics2D& g) {
    WidgetScreen::OnDraw(g);
    const DrawingGuard origin = g.PushOrigin(0, 0);
    if (dimBackground) Darken(g, 192);

    const FittedZoom zoom(g, width + 2 * Margin, height + 2 * Margin);
    // Measured with the zoom in place, so that the window is centred in the units it is drawn in.
    const IntPair view = GetViewSize(g);
    const int32_t x = (view.x - width) / 2, y = (view.y - height) / 2;
    DrawPanel(g, {x, y, width, height}, title);
    body.Draw(g, static_cast<float>(x + Margin), static_cast<float>(y + TitleArea));

    const int32_t count = GetButtonCount();
    for (int32_t i = 0; i < count; ++i) {
        const IntRect button = GetButtonArea(i);
        const int32_t left = x + button.x, top = y + button.y;
        DrawButton(g,
                   buttons.labels[static_cast<size_t>(i)],
                   left,
                   top,
                   button.width,
                   i == cursor ? Look::Chosen : Look::Plain);
        if (count < 2) continue;

        // Larger than the button where there is room
        const int32_t above = !vertical ? 12 : i == 0 ? 14 : 2;
        // Stacked buttons are 21 - 16 = 5 units apart, which 3 below and 2 above fill exactly:
        // neighbouring regions touch but don't overlap. Only the outer ends of the stack reach
        // further.
        const int32_t below = !vertical ? 12 : i == count - 1 ? 15 : 3;
        AddRegion(g,
                  ButtonRegion,
                  {left, top - above, button.width, above + AnswerHeight + below},
                  CursorGroup | i);
    }
    // A single button got no region of its own above, as the whole screen stands for it.
    if (count == 1) AddFullScreenRegion(g);
}

}  // namespace vorel
