/*
 * Implements three screens that lie over a darkened view: a letter that writes itself, pictures
 * that can be turned around, and a board for volumes and sounds. Each sets its command labels on
 * entering, reads the keys in OnStep and paints a centred panel in OnDraw. On the last two,
 * `cursor` is the link between these steps: keys move it, drawing highlights its place, and the
 * regions carry the same place number combined with CursorGroup.
 */
#include "tests/tour/Pages.h"

#include <iterator>
#include <utility>

#include "library/device/DeviceCanvas.h"
#include "library/graphics/AnchoredImageDrawing.h"
#include "library/graphics/Graphics2D.h"
#include "library/graphics/ImagePack.h"
#include "library/presentation/KeyframeSpriteAnimation.h"
#include "tests/tour/Sounds.h"

using namespace vorel;

namespace tour {
namespace {

constexpr int32_t TitleHeight = 24;

/// Where a window of this size lies in the middle of the view, above the commands.
IntRect Centre(IntPair view, int32_t width, int32_t height) {
    // A panel 256 wide in a view 480 wide starts at 112. A panel larger than the room gets a
    // negative start and sticks out on both sides.
    return {(view.x - width) / 2, (view.y - TourScreen::CommandHeight - height) / 2, width, height};
}

}  // namespace

// LetterScreen

LetterScreen::LetterScreen(const Text& station) : TourScreen(Id), station(station) {}

bool LetterScreen::OnEnter() {
    TourScreen::OnEnter();
    SetCommandLabels(u"Go on", BackLabel, nullptr, nullptr);
    letter.color = TextColor;
    // Fits the panel in OnDraw: 256 less a margin of 12 on both sides is 232, and 168 less the
    // title of 24 and a gap of 8 leaves 136, so 6 remain under the text.
    letter.SetBoxSize(232, 130);
    letter.lineSpacing = 3;
    // The text is read as markup, so tags within the station's name are stripped first; otherwise
    // they could change the colour or break the lines of the letter.
    letter.SetText(
        u"Dear stationmaster,<br><br>the first train has come to <c=2A604C>" + TextBox::StripMarkup(station) +
        u"</c>, and nobody had to be told where it stops. There is room above us for <c=9F3A31>many more "
        u"floors</c>: lifts, kiosks, a garden on the roof.<br><br>Please bring a good plan, and a ladder.");
    return true;
}

// The first confirmation completes the text and the next one closes the screen, so a hasty press
// doesn't skip the letter. The back key closes it even while it is being written.
bool LetterScreen::OnStep() {
    letter.UpdateReveal();
    const bool isConfirmed = IsConfirmed();
    if (isConfirmed && !letter.IsRevealComplete())
        letter.FinishReveal();
    else if (isConfirmed || IsCommandKeyPressed(BackLabel))
        Close();
    return true;
}

void LetterScreen::OnDraw(Graphics2D& g) {
    const DrawingGuard origin = g.PushOrigin(0, 0);
    Darken(g, 128);
    const IntRect panel = Centre(GetViewSize(g), 256, 168);
    DrawPanel(g, panel, u"A letter for you");
    letter.Draw(g, static_cast<float>(panel.x + 12), static_cast<float>(panel.y + TitleHeight + 8));
    AddFullScreenRegion(g);
}

// FigureScreen

namespace {

struct Figure {
    Text name;
    bool isCommon;  // from the pack that the whole program shares
    int32_t number;
    float scale;
};
// The position in this table is also the cursor's place and the bit in `mirrored`, which has room
// for 32 figures.
constexpr Figure Figures[] = {{u"On the way", true, CommonPattern::Train, 1.2f},
                              {u"In time", true, CommonPattern::Clock, 2},
                              {u"On foot", false, 13, 1.5f}};
constexpr int32_t FigureWidth = 84, FigureHeight = 92;

}  // namespace

FigureScreen::FigureScreen(Ref<ImagePack> pictures) : TourScreen(Id), pictures(std::move(pictures)) {}

bool FigureScreen::OnEnter() {
    TourScreen::OnEnter();
    SetCommandLabels(u"Turn around", BackLabel, nullptr, nullptr);
    return true;
}

bool FigureScreen::OnStep() {
    ++frame;
    MoveCursor(VirtualKey::Left, VirtualKey::Right, std::size(Figures));
    // Flips the bit of the chosen figure, so a second confirmation turns it back. With the cursor
    // at 2, `mirrored` goes from 0 to 4 and to 0 again.
    if (IsConfirmed()) mirrored ^= 1u << cursor;
    if (IsCommandKeyPressed(BackLabel)) Close();
    return true;
}

void FigureScreen::OnDraw(Graphics2D& g) {
    const DrawingGuard origin = g.PushOrigin(0, 0);
    Darken(g, 128);
    constexpr auto Count = static_cast<int32_t>(std::size(Figures));
    const IntRect panel = Centre(GetViewSize(g), Count * FigureWidth + 8, FigureHeight + TitleHeight + 4);
    DrawPanel(g, panel, u"Moving pictures");
    for (int32_t i = 0; i < Count; ++i) {
        const auto& [name, isCommon, number, scale] = Figures[i];
        const IntRect area = {
            panel.x + 4 + i * FigureWidth, panel.y + TitleHeight, FigureWidth, FigureHeight};
        const auto x = static_cast<float>(area.x), y = static_cast<float>(area.y);
        g.FillRoundRect(x + 4, y + 3, FigureWidth - 8, FigureHeight - 26, 5, ColorArgb(134, 198, 230));

        const KeyframeSpriteAnimation& animation =
            isCommon ? *AnchoredImageDrawing::GetPattern(number) : *pictures->GetAnimation(number);
        // `frame` counts on without end and is wrapped to the length of this animation. The shift
        // binds tighter than `&`, so this takes bit i: a `mirrored` of 5 turns figures 0 and 2.
        const int32_t time = KeyframeSpriteAnimation::MakeTime(animation.WrapTime(frame), mirrored >> i & 1);
        {
            // The clip is set before the scaling, so it is measured in the panel's own units and
            // stays one unit inside the blue field. Both end with this block; the button below
            // must be neither clipped nor enlarged.
            const DrawingGuard clip = g.ClipRect(x + 5, y + 4, FigureWidth - 10, FigureHeight - 28);
            const DrawingGuard larger = g.PushTransform(Matrix3x3::ScalingAbout(scale, scale));
            animation.DrawAtTime(g, x + FigureWidth / 2, y + 40, time);
        }
        DrawButton(g,
                   name,
                   area.x + 4,
                   area.y + FigureHeight - 19,
                   FigureWidth - 8,
                   i == cursor ? Look::Chosen : Look::Plain);
        // The region is the whole cell, so the picture can be pressed as well as its button.
        AddRegion(g, ButtonRegion, area, CursorGroup | i);
    }
}

// SoundScreen

namespace {

struct Effect {
    Text label, name;
};
// Even entries are drawn on the left and odd ones on the right. Their count has to stay even, as
// the panel's height reckons with half of it, rounded down.
constexpr Effect Effects[] = {{u"Coin", u"coin"},
                              {u"Door", u"door"},
                              {u"Lift", u"lift-bell"},
                              {u"Message", u"message"},
                              {u"Building", u"build"},
                              {u"Removing", u"remove"},
                              {u"Train comes", u"train-arriving"},
                              {u"Train leaves", u"train-leaving"}};
constexpr auto EffectCount = static_cast<int32_t>(std::size(Effects));
constexpr Text ChannelNames[] = {u"Music", u"Sounds"};
constexpr int32_t SoundWidth = 240, RowHeight = 22;
// The low bits are left free for a step from 0 to 10, which DrawVolume adds with `|`.
constexpr int32_t VolumeGroup = 0x30000;

}  // namespace

bool SoundScreen::OnEnter() {
    TourScreen::OnEnter();
    SetCommandLabels(u"Listen", BackLabel, nullptr, nullptr);
    return true;
}

// For a volume, `index` is the step that was pressed, while the channel comes from `cursor`. The
// cursor must therefore be on that volume by now; the bar's region carries the channel's place for
// this.
void SoundScreen::SetWidgetValue(int32_t group, int32_t index) {
    TourScreen::SetWidgetValue(group, index);
    if (group == VolumeGroup) Sounds::SetVolume(static_cast<Sounds::Channel>(cursor), index);
}

/// The cursor goes over both volumes, then over the effects in two columns.
bool SoundScreen::OnStep() {
    DeviceCanvas& device = GetDevice();
    constexpr int32_t Count = Sounds::ChannelCount + EffectCount;
    const bool isVolume = cursor < Sounds::ChannelCount;
    if (device.KeyRepeated(VirtualKey::Up))
        cursor = cursor == 0 ? Count - 1 : cursor - (cursor < 3 ? 1 : 2);
    else if (device.KeyRepeated(VirtualKey::Down))
        cursor = (cursor + (isVolume ? 1 : 2)) % (Count + 1) % Count;
    const int32_t step = device.KeyRepeated(VirtualKey::Right) - device.KeyRepeated(VirtualKey::Left);
    if (step != 0 && isVolume) {
        const auto channel = static_cast<Sounds::Channel>(cursor);
        // Needs no check at the ends, as SetVolume keeps the value from 0 to `Loudest`.
        Sounds::SetVolume(channel, Sounds::GetVolume(channel) + step);
    } else if (step != 0) {
        // Changes the column within a row, 2 with 3 or 4 with 5. This works because the effects
        // start at an even place.
        cursor ^= 1;
    }
    if (IsConfirmed() && !isVolume) sounds.Play(Effects[cursor - Sounds::ChannelCount].name);
    if (IsCommandKeyPressed(BackLabel)) Close();
    return true;
}

void SoundScreen::OnDraw(Graphics2D& g) {
    const DrawingGuard origin = g.PushOrigin(0, 0);
    Darken(g, 128);
    const int32_t rows = Sounds::ChannelCount + EffectCount / 2;
    const IntRect panel = Centre(GetViewSize(g), SoundWidth, TitleHeight + rows * RowHeight + 6);
    DrawPanel(g, panel, u"Music and sounds");

    const int32_t top = panel.y + TitleHeight + 2;
    for (const int32_t channel : {0, 1})
        DrawVolume(g, channel, {panel.x + 8, top + channel * RowHeight, SoundWidth - 16, RowHeight});
    for (int32_t i = 0; i < EffectCount; ++i) {
        constexpr int32_t Width = (SoundWidth - 16) / 2;
        // Effect 5, for example, lies in the right column and in the third row under the volumes.
        const IntRect area = {panel.x + 8 + i % 2 * Width,
                              top + (Sounds::ChannelCount + i / 2) * RowHeight + 2,
                              Width,
                              RowHeight};
        const int32_t place = Sounds::ChannelCount + i;
        DrawButton(g,
                   Effects[i].label,
                   area.x + 2,
                   area.y + 3,
                   Width - 4,
                   place == cursor ? Look::Chosen : Look::Plain);
        AddRegion(g, ButtonRegion, area, CursorGroup | place);
    }
}

void SoundScreen::DrawVolume(Graphics2D& g, int32_t channel, const IntRect& row) const {
    // Eleven steps of 13 after the label end at 217, within the 224 of the row.
    constexpr int32_t LabelWidth = 74, StepWidth = 13;
    DrawButton(g,
               ChannelNames[channel],
               row.x + 2,
               row.y + 3,
               LabelWidth - 8,
               channel == cursor ? Look::Chosen : Look::Plain);
    const int32_t volume = Sounds::GetVolume(static_cast<Sounds::Channel>(channel));
    // Step 0 gets a bar of its own, so that silence can be chosen by pressing too.
    for (int32_t step = 0; step <= Sounds::Loudest; ++step) {
        const int32_t left = row.x + LabelWidth + step * StepWidth;
        const auto x = static_cast<float>(left), bottom = static_cast<float>(row.y + 18);
        const float height = step == 0 ? 2 : 3 + static_cast<float>(step);
        // The dark shape is one unit larger on each side; the coloured bar drawn over it leaves a
        // rim.
        g.FillRoundRect(x + 2, bottom - height - 1, StepWidth - 4, height + 2, 2, TextColor);
        g.FillRoundRect(x + 3,
                        bottom - height,
                        StepWidth - 6,
                        height,
                        1,
                        step <= volume ? ColorArgb(63, 140, 105) : ColorArgb(236, 216, 176));
        const auto options = LayoutOptionPool::Get()->SetExtraValue(VolumeGroup | step);
        // The region takes the full height of the row and the full step, so there are no gaps
        // between the thin bars.
        AddRegion(g, KeyAreaRegion, {left, row.y, StepWidth, row.height}, CursorGroup | channel, options);
    }
}

}  // namespace tour
