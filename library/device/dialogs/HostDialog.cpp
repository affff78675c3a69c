/*
 * Runs a dialog in which the player types a text or chooses among buttons. Opening it fills a list
 * of controls, and focus, presses and drawing refer to these by index. PollDialog takes the
 * pointer, typed text and device keys in turn; whichever gives an answer leads to
 * ChooseDialogValue, which closes the dialog and stores the result. The layout has small units of
 * its own, and GetPanel gives their place and scale on the screen for hit tests and drawing alike.
 */
#include "library/device/dialogs/HostDialog.h"

#include <algorithm>
#include <utility>

#include "engine/program/Application.h"
#include "engine/program/Clock.h"
#include "engine/program/Utf16.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/screens/WidgetScreen.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/textboxes/TextBox.h"

namespace vorel {
namespace {

constexpr int32_t Width = 216, TextHeight = 84, ChoiceHeight = 116;
constexpr int32_t ButtonHeight = 28, BarInset = 6, WidestButton = 106;  // the bar, and what is around it
constexpr IntRect FieldArea = {8, 30, 200, 24}, MessageArea = {8, 28, 200, 60};
constexpr float FieldMargin = 6;

constexpr ColorArgb DialogShade(0, 0, 0, 192), Paper(255, 255, 255), FieldEdge(44, 21, 10, 110);

TextStyle GetFieldStyle() {
    TextStyle style;
    style.SetPixelSize(14);
    return style;
}

float MeasureLetters(std::u16string_view letters) {
    // The caret, the selection and the hit test in the text share this measure, and DrawField
    // draws with the same style, so they stay in line with the letters.
    return GetFieldStyle().LetterWidth(letters, 100);
}

}  // namespace

HostDialog::HostDialog() {
    current = this;
    PlatformFacade::SetTextDialog(this);
}
HostDialog::~HostDialog() {
    if (current == this) current = nullptr;
    PlatformFacade::SetTextDialog(nullptr);
}

bool HostDialog::GetNavigationSwitch() {
    const engine::Application* const application = engine::Application::Get();
    // While an input method composes a word, the keys are its own, so this counts as switched too.
    return navigationSwitch || (application && !application->GetInput().GetComposition().empty());
}

// Opening and closing

void HostDialog::OpenTextDialog(const Text& newTitle, const Text& newText, const Text& okLabel,
                                const Text& cancelLabel, TextSelection selection) {
    // Has to come first: it clears the controls and sets the mode from which PlaceButtons takes
    // the height.
    Open(TypingText, newTitle);
    text = newText.ViewOrEmpty();
    // Counted in UTF-16 code units, not letters; the dialog opens with it at the end.
    caret = text.size();
    isSelected = selection == TextSelection::All;
    // The order has to match the indices Field, CancelButton and OkButton. The field brings its
    // own area, the buttons get theirs in the next step.
    controls = {{{}, 0, FieldArea}, {cancelLabel, Cancelled, {}}, {okLabel, Confirmed, {}}};
    PlaceButtons(CancelButton);

    const auto [panel, scale] = GetPanel();
    const IntRect field = FieldArea * scale;
    const int32_t left = panel.x + field.x, top = panel.y + field.y;
    // Tells the window where the field is, in screen pixels as left, top, right, bottom. With the
    // panel at 100, 50 and scale 2 that is 116, 110, 516, 158.
    if (engine::Application* application = engine::Application::Get())
        application->GetWindow().SetTextInput({left, top, left + field.width, top + field.height});
}

void HostDialog::OpenChoiceDialog(int32_t kind, const Text& newTitle, const Text& newMessage,
                                  const Text& labels) {
    Open(Choosing, newTitle);
    message = newMessage;
    const LibraryMessageWindow::Buttons buttons = LibraryMessageWindow::MakeButtons(kind, labels);
    for (const Text& label : buttons.labels)
        controls.push_back({label, buttons.CodeOf(static_cast<int32_t>(controls.size())), {}});
    PlaceButtons(0);
}

void HostDialog::Open(Mode newMode, const Text& newTitle) {
    mode = newMode;
    title = newTitle;
    controls.clear();
    focus = result = 0;
    // A press begun in an earlier dialog must not be completed by a release in this one.
    pressed.reset();
    composition.clear();
    lastPoll = KeyPoll::GetPollCount();  // what opened it must not answer it
}

/// Side by side along the lower edge.
void HostDialog::PlaceButtons(size_t first) {
    const int32_t top = (mode == TypingText ? TextHeight : ChoiceHeight) - ButtonHeight + 2;
    const auto count = static_cast<int32_t>(controls.size() - first);
    // Two buttons get 103 each and start at 5; a single one is held to 106 and starts at 55. There
    // must be at least one control from first on, as the count divides.
    const int32_t width = std::min((Width - 10) / count, WidestButton);
    const int32_t left = (Width - count * width) / 2;
    for (int32_t i = 0; i < count; ++i)
        controls[first + static_cast<size_t>(i)].area = {left + i * width, top, width, ButtonHeight};
}

void HostDialog::ChooseDialogValue(int32_t newResult) {
    // The first answer counts: a later one finds the dialog closed and can't change the result.
    if (mode == Closed) return;
    mode = Closed;
    result = newResult;
    // Takes back the field's area that was given to the window on opening.
    if (engine::Application* application = engine::Application::Get())
        application->GetWindow().SetTextInput({});

    // The screen beneath must not take the answer for its own.
    if (DeviceCanvas* device = DeviceCanvas::GetInstance()) {
        device->ReleaseInput();
        device->inputLock.LockInputFor(100);
    }
}

void HostDialog::Press(int32_t control) {
    focus = control;
    // The field has no answer to give, so pressing it only moves the focus there.
    const bool isField = mode == TypingText && control == Field;
    if (!isField) ChooseDialogValue(controls[static_cast<size_t>(control)].result);
}

HostDialog::Mode HostDialog::BackOutOfDialog() {
    const Mode before = mode;
    if (mode == TypingText) CancelDialog();
    // A choice is backed out of by taking the button in focus. The mode from before is returned,
    // so the caller learns whether anything was open.
    if (mode == Choosing) Press(focus);
    return before;
}

// What the player does

bool HostDialog::PollDialog() {
    const int32_t poll = KeyPoll::GetPollCount();
    // One poll is answered only once, however often this is called. Opening stores the current
    // count, so the press that opened the dialog is passed over here.
    if (std::exchange(lastPoll, poll) == poll) return mode == Closed;
    if (mode != Closed) TakePointer();
    if (mode == TypingText) TakeTyped();
    // An earlier step may have closed the dialog, so the mode is tested again. During a
    // composition the device keys stay out, since Confirm or the arrows would act on the dialog
    // and on the word at once.
    if (mode != Closed && composition.empty() && !GetNavigationSwitch()) TakeKeys();
    return mode == Closed;
}

void HostDialog::TakePointer() {
    const engine::Input& input = KeyPoll::GetInput();
    const auto press = [this](engine::Point point) {
        // Null when the point hits no control; a release then has nothing to complete.
        pressed = FindControl(point);
        if (pressed) focus = *pressed;
        if (mode != TypingText || pressed != Field) return;
        const auto [panel, scale] = GetPanel();
        // From screen pixels to units from the field's left edge: a point at 150 with the panel at
        // 100 and scale 2 gives 25, less 8 is 17.
        PlaceCaret((point.x - static_cast<float>(panel.x)) / static_cast<float>(scale) - FieldArea.x);
    };
    const auto release = [this](engine::Point point) {
        const std::optional<int32_t> start = std::exchange(pressed, std::nullopt);
        // A button counts only if the release is on the control where the press began, so sliding
        // off it takes the press back. An earlier release in the same poll may have closed the
        // dialog already, hence the test of the mode.
        if (mode != Closed && start && FindControl(point) == start) Press(*start);
    };

    using Button = engine::Input::Button;
    // Down is taken before up, so a click that begins and ends within one poll still works.
    if (input.WentDown(Button::Left)) press(input.GetPointer());
    if (input.WentUp(Button::Left)) release(input.GetPointer());
    for (const engine::Touch& touch : input.GetTouches()) {
        if (touch.phase == engine::Touch::Phase::Began) press({touch.x, touch.y});
        if (touch.phase == engine::Touch::Phase::Ended) release({touch.x, touch.y});
    }
}

void HostDialog::TakeTyped() {
    const engine::Input& input = KeyPoll::GetInput();
    const bool wasComposing = !composition.empty();
    composition = Text::FromUtf8(input.GetComposition()).View();
    // The word being composed replaces the selected text, as a typed letter would.
    if (focus == Field && !composition.empty()) EraseSelected();
    // The key that ends a composition answers nothing.
    if (wasComposing && composition.empty()) DeviceCanvas::GetInstance()->inputLock.LockInputFor(100);

    using engine::Key;
    for (const engine::Typed& typed : input.GetTyped()) {
        // Enter in the field means OK, on a button that button. What was typed after it in this
        // poll is dropped, as the dialog is over.
        if (typed.key == Key::KeypadEnter) return Press(focus == Field ? OkButton : focus);
        // Goes round: with three controls, 2 is followed by 0.
        if (typed.key == Key::Tab) focus = (focus + 1) % static_cast<int32_t>(controls.size());
        if (focus != Field) continue;

        const Text letters = Text::FromUtf8(typed.text);
        // Erasing the selection leaves the text empty, so Backspace or Delete then finds nothing
        // more to remove below.
        if (!letters.IsEmpty() || typed.key == Key::Backspace || typed.key == Key::Delete) EraseSelected();
        text.insert(caret, letters.View());
        caret += letters.View().size();
        // Taken after the insertion. Backspace and Delete erase what lies between this place and
        // the moved caret.
        const size_t before = caret;
        switch (typed.key) {
            case Key::Left:
                // The selection covers the whole text, so Left goes to its start. Opening with all
                // selected puts the caret at the end, so Right needs no such case.
                if (isSelected)
                    caret = 0;
                else
                    MoveCaret(-1);
                break;
            case Key::Right:
                MoveCaret(1);
                break;
            case Key::Home:
                caret = 0;
                break;
            case Key::End:
                caret = text.size();
                break;
            case Key::Backspace:
                MoveCaret(-1);
                // The caret has already moved back, so the difference is the length of one letter:
                // 1, or 2 for a surrogate pair. At the start it is 0 and nothing goes.
                text.erase(caret, before - caret);
                break;
            case Key::Delete:
                MoveCaret(1);
                text.erase(before, caret - before);
                // MoveCaret served only to find the end of the next letter; the caret itself stays
                // where it was.
                caret = before;
                break;
            default:
                break;
        }
        // A key or letter that reaches the field ends the selection, even one that changes
        // nothing.
        isSelected = false;
    }
}

void HostDialog::EraseSelected() {
    if (!std::exchange(isSelected, false)) return;
    text.clear();
    caret = 0;
}

/// A letter of two code units counts as one.
void HostDialog::MoveCaret(int32_t units) {
    do {
        if (units < 0 ? caret == 0 : caret == text.size()) return;
        // The cast of -1 wraps round, and adding it takes one off, which is well defined for
        // unsigned numbers. The loop goes on while the caret would stand between the two halves of
        // a pair.
        caret += static_cast<size_t>(units);
    } while (engine::SplitsPair(text, caret));
}

void HostDialog::PlaceCaret(float x) {
    // Read before the caret is reset, because the start of the text depends on it and the click
    // refers to the text as it was drawn.
    const float start = GetTextStart();
    isSelected = false;
    caret = 0;
    while (caret < text.size()) {
        const size_t before = caret;
        MoveCaret(1);
        const float left = MeasureLetters({text.data(), before}),
                    right = MeasureLetters({text.data(), caret});
        // The middle of each letter decides. With the text starting at 6 and letters 10 wide, the
        // limits are 11 and 21, so a click at 15 puts the caret after the first letter. Past the
        // last middle it stays at the end.
        if (x >= start + (left + right) / 2) continue;
        caret = before;
        return;
    }
}

void HostDialog::TakeKeys() {
    DeviceCanvas& device = *DeviceCanvas::GetInstance();
    if (mode == Choosing) {
        const auto last = static_cast<int32_t>(controls.size()) - 1;
        // Stops at the last button, as Left does at the first, without going round.
        if (device.keys.KeyPressed(VirtualKey::Right)) focus = std::min(focus + 1, last);
        if (device.keys.KeyPressed(VirtualKey::Left)) focus = std::max(focus - 1, 0);
        // Clear takes the button in focus as well, in keeping with BackOutOfDialog.
        if (device.keys.KeyPressed(VirtualKey::Confirm | VirtualKey::Clear)) Press(focus);
        return;
    }

    if (device.keys.KeyPressed(VirtualKey::Up)) focus = Field;
    if (device.keys.KeyPressed(VirtualKey::Down)) focus = CancelButton;
    if (focus != Field) {  // there they move the caret
        if (device.keys.KeyPressed(VirtualKey::Right)) focus = OkButton;
        if (device.keys.KeyPressed(VirtualKey::Left)) focus = CancelButton;
    }
    if (device.keys.KeyPressed(VirtualKey::Confirm))
        Press(focus == Field ? OkButton : focus);
    else if (device.keys.KeyPressed(VirtualKey::Clear))
        CancelDialog();
}

// How it looks

HostDialog::Panel HostDialog::GetPanel() const {
    const IntPair canvas = Display::GetCanvasSize(), screen = Display::GetScreenSize();
    // Whole steps only, and never below 1. A canvas of 1920 by 1080 gives 4, so a text dialog is
    // 864 by 336, and on a screen of that size it stands at 528, 372.
    const int32_t scale = std::max(std::min(canvas.x, canvas.y) / 240, 1);
    const int32_t width = Width * scale;
    const int32_t height = (mode == TypingText ? TextHeight : ChoiceHeight) * scale;
    return {{(screen.x - width) / 2, (screen.y - height) / 2, width, height}, scale};
}

std::optional<int32_t> HostDialog::FindControl(engine::Point point) const {
    const auto [panel, scale] = GetPanel();
    for (size_t i = 0; i < controls.size(); ++i) {
        const IntRect area = controls[i].area * scale;
        // The areas are scaled up to pixels, and the point is taken relative to the panel, so the
        // hit test matches what is drawn.
        if (area.Contains(TruncateToInt(point.x) - panel.x, TruncateToInt(point.y) - panel.y))
            return static_cast<int32_t>(i);
    }
    return std::nullopt;
}

void HostDialog::Draw() const {
    DeviceCanvas* const device = DeviceCanvas::GetInstance();
    if (mode == Closed || !device) return;
    const DeviceDrawing drawing = device->BeginScreenDraw();
    // Empty while another drawing holds the screen; the dialog is then left out for this frame.
    if (!drawing) return;
    Graphics2D& g = *drawing;

    const IntPair screen = g.GetTargetSize();
    const FloatVector2 size = screen.ToFloatVector2();
    g.FillRectColored(0, 0, size.x, size.y, DialogShade);
    const auto [panel, scale] = GetPanel();
    const auto unit = static_cast<float>(scale);
    g.SetZoom(unit * 100);
    // With the zoom set, what follows can use the dialog's own units. The origin is divided to
    // match: 528 pixels at scale 4 are 132.
    g.SetOrigin(static_cast<float>(panel.x) / unit, static_cast<float>(panel.y) / unit);

    WidgetScreen::DrawPanel(g, {0, 0, Width, panel.height / scale}, title);
    if (mode == TypingText) {
        DrawField(g);
    } else {
        const FloatRect area = MessageArea.ToFloatRect();
        TextBox::DrawTextInBox(
            g, message, area.x, area.y, area.width, area.height, WidgetScreen::TextColor, 3, Anchor::Center);
    }

    using Look = WidgetScreen::Look;
    // The field is control 0 when typing and has been drawn above, so the buttons start after it.
    for (size_t i = mode == TypingText ? CancelButton : 0; i < controls.size(); ++i) {
        const auto& [label, _, area] = controls[i];
        const Look look = static_cast<int32_t>(i) == focus ? Look::Chosen : Look::Plain;
        WidgetScreen::DrawButton(
            g, label, area.x + BarInset / 2, area.y + BarInset, area.width - BarInset, look);
    }
}

/// From the field's edge: the text moves to the left when the caret would else stand outside.
float HostDialog::GetTextStart() const {
    const float caretPlace = MeasureLetters({text.data(), caret}) + MeasureLetters(composition);
    // The text normally starts at 6. With the caret 250 along it starts at -56, which keeps the
    // caret at 194, as far from the right edge as the margin asks.
    return std::min(FieldMargin, FieldArea.width - FieldMargin - caretPlace);
}

void HostDialog::DrawField(Graphics2D& g) const {
    constexpr ColorArgb Caret = WidgetScreen::ChosenColor;
    const FloatRect area = FieldArea.ToFloatRect();
    g.FillRoundRect(area.x, area.y, area.width, area.height, 4, focus == Field ? Caret : FieldEdge);
    // Smaller by one unit on each side, so the fill beneath remains as an edge that shows the
    // focus by its color.
    g.FillRoundRect(area.x + 1, area.y + 1, area.width - 2, area.height - 2, 3, Paper);
    // A long text starts left of the field or runs past its right edge, and must not cover the
    // panel.
    const DrawingGuard clip = g.ClipRect(area.x + 2, area.y, area.width - 4, area.height);
    const DrawingGuard font = g.PushTextStyle(GetFieldStyle());
    g.SetColor(WidgetScreen::TextColor);

    float x = area.x + GetTextStart();
    const float y = area.y + 4;
    // Drawn before the letters, which would otherwise be hidden under it.
    if (isSelected && focus == Field) g.FillRectColored(x, y, MeasureLetters(text), 16, Caret);
    const auto draw = [&](std::u16string_view letters) {
        g.DrawLetters(letters, x, y);
        // Moves on by what was drawn, so the composed word stands at the caret and pushes the rest
        // of the text to the right without being part of it yet.
        x += MeasureLetters(letters);
    };
    const std::u16string_view all = text;
    draw(all.substr(0, caret));
    const float compositionStart = x;
    draw(composition);
    // The caret stands after the composed word, where the next letter will go.
    const float caretPlace = x;
    draw(all.substr(caret));

    if (!composition.empty())
        g.FillRectColored(compositionStart, y + 15, caretPlace - compositionStart, 1, Caret);
    constexpr int64_t BlinkTime = 500;
    // Half a second on, half a second off: 1200 gives 2 and shows it, 700 gives 1 and hides it.
    // The steady clock keeps this rhythm independent of the frame rate.
    const bool isShown = engine::Clock::SteadyMilliseconds() / BlinkTime % 2 == 0;
    if (focus == Field && isShown) g.FillRectColored(caretPlace, y, 1, 16, Caret);
}

}  // namespace vorel
