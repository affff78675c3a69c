/*
 * Draws a list of texts over the other screens, moves a cursor through it by keys and keeps the
 * place that was confirmed. `ShowListDialog` stores the list in `listDialog` and posts it to the
 * screen stack; after it has closed, `GetListDialogResult` takes it out again and reads the
 * answer. The list can also write the texts of the present language to files for translators, and
 * shows the outcome in a message window on top.
 */
#include "library/device/dialogs/SelectionListScreen.h"

#include <algorithm>
#include <string>
#include <utility>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/time/DateCalendar.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

constexpr Text ExportLabel = u"Export";

// Six items stand in one column of six rows, seven in two columns with four rows.
constexpr int32_t LongestList = 6;  // more items stand in two columns
constexpr int32_t ItemWidth = 150, ItemHeight = 26, ListTitleHeight = 24, ListMargin = 16;

/// Names that not every font can write are shown as pictures.
struct NamePicture {
    Text name;
    IntRect source;  // in the image of languages
};
// An item has to equal the name exactly to be replaced by its picture.
const NamePicture NamePictures[] = {{u"한국어", {104, 210, 152, 42}}, {u"简体中文", {104, 252, 152, 42}}};

}  // namespace

SelectionListScreen::SelectionListScreen(std::vector<Text> items, int32_t marked)
    : WidgetScreen(Id), items(std::move(items)), marked(marked) {
    // With nothing marked (-1) the cursor begins at the first item, while `marked` stays -1 and no
    // row gets the mark.
    cursor = std::max(marked, 0);
}

bool SelectionListScreen::OnEnter() {
    WidgetScreen::OnEnter();
    if (GameConfig::DesktopMode && GameConfig::DevelopmentMode)
        SetCommandLabels(ExportLabel, BackLabel, nullptr, nullptr);
    return true;
}

/// Nothing beneath the list is to be touched.
bool SelectionListScreen::OnWidgetEvent(const InputEvent& event) {
    // The base class still handles the event; only its return value is ignored.
    WidgetScreen::OnWidgetEvent(event);
    return false;
}

int32_t SelectionListScreen::GetColumns() const {
    return GetCount() > LongestList ? 2 : 1;
}

// The step is in items, not rows: up and down skip a whole row, which is two items in two columns.
// Left and right count only when there are two columns. When several keys repeat at once, the
// first one asked for wins.
int32_t SelectionListScreen::FindStep() const {
    const int32_t columns = GetColumns();
    if (GetDevice().keys.KeyRepeated(VirtualKey::Up)) return -columns;
    if (GetDevice().keys.KeyRepeated(VirtualKey::Down)) return columns;
    if (columns == 1) return 0;
    if (GetDevice().keys.KeyRepeated(VirtualKey::Left)) return -1;
    return GetDevice().keys.KeyRepeated(VirtualKey::Right) ? 1 : 0;
}

bool SelectionListScreen::OnStep() {
    WidgetScreen::OnStep();
    const int32_t count = GetCount();
    if (count > 0) {
        // Adding `count` keeps the sum from going below zero, as the remainder of a negative
        // number would be negative. With 7 items, up from 0 gives (0 - 2 + 7) % 7 = 5, and down
        // from 6 gives (6 + 2 + 7) % 7 = 1. An odd count therefore changes the column when it
        // wraps.
        cursor = (cursor + FindStep() + count) % count;
        if (GetDevice().keys.KeyPressed(VirtualKey::Confirm)) {
            // Set before closing and only here, so going back leaves -1, which
            // `GetListDialogResult` turns into no result.
            answer = cursor;
            Close();
            return true;
        }
    }
    if (IsCommandKeyPressed(ExportLabel))
        ExportTexts();
    else if (IsCommandKeyPressed(BackLabel))
        Close();
    return true;
}

/// Writes the file for the present language, or two when a part needs no more work, and tells where.
void SelectionListScreen::ExportTexts() {
    // `marked` may be -1 or past the end, so the range is tested before the item is read.
    const bool fromFirstBase = marked >= 0 && marked < GetCount() &&
                               items[static_cast<size_t>(marked)] == BaseLanguages[0].displayName;
    const DateCalendar today;
    // Year and month in one number that grows with time: year 2031 and a month value of 4 give
    // 203104.
    const int32_t version = today.Get(DateCalendar::Year) * 100 + today.Get(DateCalendar::Month);
    const std::filesystem::path folder = engine::Folders::Data() / "exports";
    Text outcome = Text::FromUtf8(folder.string());
    try {
        const TranslationExport made =
            TextResources::ResolveLanguageStrings(fromFirstBase, version, ReusedTexts::Apart);
        // The suffix goes between stem and extension: "a.txt" becomes "a_open.txt" and
        // "a_done.txt". With a null second text there is just one file, and it keeps its name.
        const std::filesystem::path name = made.fileName.ToUtf8();
        const auto write = [&](const std::string& suffix, const Text& text) {
            engine::Files::Write(folder / (name.stem().string() + suffix + name.extension().string()),
                                 StringUtil::ToUtf8Bytes(text).Span());
        };
        write(made.secondText.IsNull() ? "" : "_open", made.mainText);
        if (!made.secondText.IsNull()) write("_done", made.secondText);
    } catch (const Error& error) {
        // The message takes the place of the folder, so the window below opens either way and
        // tells which it was.
        outcome = Text::FromUtf8(error.what());
    }
    OpenChild(MakeRef<LibraryMessageWindow>(LibraryMessageWindow::Notice, ExportLabel, outcome));
}

void SelectionListScreen::OnDraw(Graphics2D& g) {
    WidgetScreen::OnDraw(g);
    const DrawingGuard origin = g.PushOrigin(0, 0);
    Darken(g, 128);

    // Rounded up, so that a last row that is only partly filled gets its height: 7 items in 2
    // columns need (7 + 1) / 2 = 4 rows.
    const int32_t columns = GetColumns(), rows = (GetCount() + columns - 1) / columns;
    // The 2 leaves one unit at each side, which is why rows begin at `panel.x + 1`. Seven items
    // make a panel of 302 by 128, and with the margins 334 by 160 have to fit.
    const int32_t width = columns * ItemWidth + 2, height = rows * ItemHeight + ListTitleHeight;
    const FittedZoom zoom(g, width + 2 * ListMargin, height + 2 * ListMargin);
    const IntPair view = GetViewSize(g);
    const IntRect panel = {(view.x - width) / 2, (view.y - height) / 2, width, height};
    DrawPanel(g, panel, u"Please choose");

    for (int32_t i = 0; i < GetCount(); ++i) {
        // Items run from left to right, then down. In two columns, item 5 has column 1 and row 2,
        // so it begins 151 to the right of the panel's corner and 76 below it.
        const IntRect row = {panel.x + 1 + i % columns * ItemWidth,
                             panel.y + ListTitleHeight + i / columns * ItemHeight,
                             ItemWidth,
                             ItemHeight};
        DrawItem(g, i, row);
        AddRegion(g, ButtonRegion, row, CursorGroup | i);
    }
}

void SelectionListScreen::DrawItem(Graphics2D& g, int32_t index, const IntRect& row) const {
    constexpr int32_t MarkedInset = 6, Inset = 8, Top = 5;
    // Has to be drawn first: it is 2 units wider at each side than the bar of the item, which
    // would otherwise be covered when both fall on the same row.
    if (index == marked)  // shows around the bar of the cursor
        DrawBar(g, row.x + MarkedInset, row.y + Top - 2, row.width - 2 * MarkedInset, Look::Marked);

    const Text& item = items[static_cast<size_t>(index)];
    const int32_t x = row.x + Inset, y = row.y + Top, width = row.width - 2 * Inset;
    const Look look = index == cursor ? Look::Chosen : Look::Plain;
    for (const auto& [name, source] : NamePictures) {
        if (item != name) continue;
        DrawBar(g, x, y, width, look);
        // Pictures are drawn at a third of their size. Dividing as floats keeps the fraction: 152
        // by 42 becomes about 50.7 by 14, centred in the bar.
        const FloatVector2 size = {static_cast<float>(source.width) / 3,
                                   static_cast<float>(source.height) / 3};
        g.DrawRegionScaled(AnchoredImageDrawing::GetPack()->GetImage(CommonImage::Languages),
                           {static_cast<float>(x) + (static_cast<float>(width) - size.x) / 2,
                            static_cast<float>(y) + 1,
                            size.x,
                            size.y},
                           source);
        return;
    }
    DrawButton(g, item, x, y, width, look);
}

void SelectionListScreen::ShowListDialog(std::vector<Text> items, int32_t selected) {
    ScreenStack* const stack = ScreenStack::GetInstance();
    if (!GameConfig::OwnDialogsEnabled || !stack) throw Error("list: there is nothing to show it with");
    stack->ClearCatchUp();  // no screen makes up for the time that the player takes to choose
    // This reference keeps the answer readable after the screen has closed. A list whose result
    // was not taken yet is replaced.
    listDialog = MakeRef<SelectionListScreen>(std::move(items), selected);
    stack->PostOpen(listDialog);
    TextResources::SaveLanguageCount();
}
// Doesn't look at the list at all. It relies on its caller not being stepped while the list is
// open, so asked from elsewhere it says nothing about a choice.
bool SelectionListScreen::IsListDialogDone() {
    return GameConfig::OwnDialogsEnabled;
}
std::optional<int32_t> SelectionListScreen::GetListDialogResult() {
    // Taking the reference out makes a second call return nothing. Asking too early also loses the
    // answer, as the list is forgotten while still open.
    const Ref<SelectionListScreen> list = std::exchange(listDialog, nullptr);
    if (!list || list->GetAnswer() < 0) return std::nullopt;
    return list->GetAnswer();
}

}  // namespace vorel
