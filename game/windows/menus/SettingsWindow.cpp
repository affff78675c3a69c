/*
 * Lists the game's settings, one per row, and changes them in place. The Rows table drives
 * everything: it gives the setting, its label and its choices, and a row without choices becomes a
 * slider. Left and Right change the row under the cursor in UpdateKind, while the regions laid
 * down in drawing let a choice or a slider step be tapped directly. A new value goes through
 * SetSettingById at once, but the profile is stored only when the window closes.
 */
#include "game/windows/menus/SettingsWindow.h"

#include <algorithm>
#include <span>

#include "game/context/GameContext.h"
#include "game/context/saving/Saves.h"
#include "game/context/values/Formatting.h"
#include "game/context/values/Numbers.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/screens/views/MainView.h"
#include "game/screens/views/Setting.h"
#include "library/device/pad/PadInput.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::LayoutOptionPool;
using vorel::Text;

namespace {

constexpr Text SettingsTitle = u"Settings";
constexpr Text Speeds[] = {u"Normal", u"Fast"};
// A setting's value is the place of its choice in these arrays, so 0 means On and 1 means Off.
// Changing the order would change what the values mean.
constexpr Text OnOff[] = {u"On", u"Off"};
constexpr Text ShowHide[] = {u"Show", u"Hide"};
constexpr Text Scales[] = {u"100%", u"75%", u"50%"};
constexpr Text Lengths[] = {u"Full", u"Short"};

constexpr int SliderSteps = 6;
constexpr int RowWidth = 200, RowHeight = 22;
// The label starts at x + 4 and so ends at x + 57; the left arrow swings out to x + 61 - 3 = x +
// 58.
constexpr int LabelWidth = 53;  // up to the arrow, as far out as it swings
constexpr int TextY = 5;        // within a row

struct Row {
    bool IsSlider() const { return choices.empty(); }
    int CountValues() const { return IsSlider() ? SliderSteps : static_cast<int>(choices.size()); }

    Setting::Id setting;
    Text label;
    std::span<const Text> choices = {};
};
// The order here is that of the list, and `cursor` counts along it. A value is found by its
// setting's id, so moving a row does not mix up values.
constexpr Row Rows[] = {
    {Setting::Speed, u"Speed", Speeds},
    {Setting::Lighting, u"Lighting", OnOff},
    {Setting::Walls, u"Walls", ShowHide},
    {Setting::Remarks, u"Remarks", ShowHide},
    {Setting::Earnings, u"Earnings", ShowHide},
    {Setting::RenderScale, u"Detail", Scales},
    {Setting::Status, u"Signs", ShowHide},
    {Setting::Notices, u"Notices", Lengths},
    {Setting::Autosave, u"Autosave", OnOff},
    {Setting::MusicVolume, u"Music"},
    {Setting::SoundVolume, u"Sounds"},
};

void DrawSlider(Graphics2D& g, int row, int value, int x, int y) {
    // Both end arrows carry their row as a Cursor value beside the key, because UpdateKind applies
    // Left and Right to the cursor's row only.
    const int32_t rowValue = RegionGroup::Cursor | row;
    const auto drawEnd = [&](RegionType::Id arrow, int left, uint32_t key) {
        const auto options = LayoutOptionPool::GetOfKind(vorel::LayoutOptions::Topmost);
        MainView::DrawWidget(
            g, arrow, {left, y, 22, RowHeight}, rowValue, options->SetExtraValue(KeyWidgetValue(key)));
    };
    g.DrawString(FormatNumber(value), x + 62, y + TextY, Anchor::Right);
    drawEnd(RegionType::LeftEndArrow, x + 62, vorel::VirtualKey::Left);
    drawEnd(RegionType::RightEndArrow, x + RowWidth - 18, vorel::VirtualKey::Right);

    // Six steps share the 72 pixels, 12 for each, and stand for the values 0 to 5. The grid's left
    // has the origin of `g` added, while the widget's own box is given without it.
    const vorel::IntRect track = {x + 97, y, 72, RowHeight};
    const auto grid = LayoutOptionPool::GetWithGrid(track.x + g.GetOriginX(),
                                                    g.GetOriginY(),
                                                    track.width,
                                                    0,
                                                    SliderSteps,
                                                    0,
                                                    vorel::LayoutOptions::Above);
    MainView::DrawWidget(g, RegionType::Slider, track, Rows[row].setting, grid->SetExtraValue(rowValue));
}

void DrawChoices(Graphics2D& g, int row, int value, int x, int y) {
    const std::span<const Text> choices = Rows[row].choices;
    const int places = std::max(Rows[row].CountValues(), 2);
    for (int choice = 0; choice < std::ssize(choices); ++choice) {
        const auto [left, right] = RowCellSpan({x + 70, x + RowWidth - 13}, 2, choice, places);
        // The frame is 16 high and starts 3 below the row's top, but the region to tap further
        // down takes the full row height of 22. Its id joins the setting with the choice, so a tap
        // names the new value itself, and the extra value names the row.
        const vorel::IntRect box = {left, y + TextY - 2, right - left, 16};
        if (choice == value) DrawLayeredFrame(g, box, Palette::ChosenRow);
        DrawTextInBoxColoured(g, choices[choice], box, Anchor::Center, Palette::Ink);
        MainView::DrawWidget(
            g,
            RegionType::Button,
            {left, y, box.width, RowHeight},
            Rows[row].setting | choice,
            LayoutOptionPool::Get()->SetPadding(0, 0, 0, 0)->SetExtraValue(RegionGroup::Cursor | row));
    }
}

void DrawStepArrows(Graphics2D& g, int x, int y, int frames) {
    // Runs through 0, 1, 2 and 3, ten frames each, and then starts over. At frame 25 it is 2,
    // which puts the left arrow at x + 59 and the right one at x + 191.
    const int outwards = frames % 40 / 10;
    const auto draw = [&](int arrowX, int track) {
        DrawPackEntryAtTime(g,
                            arrowX,
                            y + TextY,
                            Sheet::Interface,
                            InterfacePicture::StepArrows,
                            0,
                            vorel::AnimationTrack(track));
    };
    draw(x + 61 - outwards, 0);
    draw(x + RowWidth - 11 + outwards, 1);
}

}  // namespace

SettingsWindow::SettingsWindow() : GameWindow(WindowKind::Settings) {}

void SettingsWindow::StartKind() {
    SetList({.visibleRows = 9,
             .count = std::ssize(Rows),
             .cellWidth = RowWidth,
             .cellHeight = RowHeight,
             .highlightHeight = RowHeight},
            [this](Graphics2D& g, int row, int x, int y) { DrawRow(g, row, x, y); })
        .SetScrollbarGap(5);
}

void SettingsWindow::UpdateKind() {
    // Taken before UpdateList, which may move the cursor, so the value is read from and written to
    // the same row.
    const Row& row = Rows[cursor];
    if (int value = GetSettingById(row.setting); CycleSideways(value, row.CountValues()))
        SetSettingById(row.setting, value);
    UpdateList();
    // One store on closing covers all the changes made while the window was open.
    if (CloseOnBack()) context.saves.StoreProfile();
}

void SettingsWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, SettingsTitle, TitleFlag::CloseButton);
    DrawListWithCursor(g, 17, 33);
    if (IsTopScreen()) vorel::PadInput::DrawButtonGlyph(g, 14, 13, RegionType::Button);
}

void SettingsWindow::DrawRow(Graphics2D& g, int row, int x, int y) {
    const int value = GetSettingById(Rows[row].setting);
    DrawTextInBoxColoured(
        g, Rows[row].label, {x + 4, y, LabelWidth, RowHeight}, Anchor::VCenter, Palette::Ink);
    // A slider returns early because it draws its own arrows at the ends, in place of the swinging
    // ones.
    if (Rows[row].IsSlider()) return DrawSlider(g, row, value, x, y);
    DrawChoices(g, row, value, x, y);
    DrawStepArrows(g, x, y, frameCount);
}

}  // namespace game
