#include "library/host/PlatformServiceTestScreen.h"

#include "library/device/DeviceCanvas.h"
#include "library/foundation/RandomSource.h"
#include "library/graphics/AnchoredImageDrawing.h"
#include "library/graphics/Graphics2D.h"
#include "library/host/LibraryMessageWindow.h"
#include "library/host/ServiceLists.h"

namespace vorel {
namespace {

constexpr int32_t Width = 200, TitleHeight = 24, ItemHeight = 28, ArrowWidth = 24;
constexpr int32_t LeftIcon = 12, RightIcon = 14;
constexpr int32_t LeftKeyBit = 16, RightKeyBit = 18;

}  // namespace

int32_t* PlatformServiceTestScreen::GetEntryIndex(int32_t item) {
    if (item == SubmitValue) return &valueIndex;
    return item == ReportProgress ? &progressIndex : nullptr;
}

int32_t PlatformServiceTestScreen::GetEntryCount(int32_t item) {
    if (item == SubmitValue) return static_cast<int32_t>(ValueList::GetEntries().size());
    return item == ReportProgress ? static_cast<int32_t>(ProgressList::GetEntries().size()) : 0;
}

void PlatformServiceTestScreen::ChangeEntry(int32_t step) {
    const int32_t count = GetEntryCount(cursor);
    if (count == 0) return;
    int32_t& index = *GetEntryIndex(cursor);
    index = (index + step + count) % count;
}

bool PlatformServiceTestScreen::OnStep() {
    MoveCursor(VirtualKey::Up, VirtualKey::Down, ItemCount);
    if (GetDevice().KeyRepeated(VirtualKey::Left)) ChangeEntry(-1);
    if (GetDevice().KeyRepeated(VirtualKey::Right)) ChangeEntry(1);
    if (GetDevice().KeyPressed(VirtualKey::Confirm))
        Run(cursor);
    else if (IsCommandKeyPressed(BackLabel))
        Close();
    return true;
}

void PlatformServiceTestScreen::Run(int32_t item) {
    if (!ValueList::IsAvailable()) {
        const Text title = u"Services", text = u"This platform has no such service.";
        OpenChild(MakeRef<LibraryMessageWindow>(0, title, text));
        return;
    }
    if (item == ResetProgress) ProgressList::ResetProgress();
    if (GetEntryCount(item) == 0) return;
    if (item == SubmitValue) ValueList::SubmitValue(valueIndex, RandomSource().NextIntBelow(100));
    if (item == ReportProgress) ProgressList::ReportProgress(progressIndex, 100);
}

Text PlatformServiceTestScreen::GetLabel(int32_t item) {
    switch (item) {
        case SubmitValue:
            return valueIndex < GetEntryCount(item) ? u"Submit: " + ValueList::GetName(valueIndex)
                                                    : Text(u"Submit a value");
        case ReportProgress:
            return progressIndex < GetEntryCount(item) ? u"Reach: " + ProgressList::GetName(progressIndex)
                                                       : Text(u"Reach a goal");
        default:
            return u"Reset all goals";
    }
}

void PlatformServiceTestScreen::OnDraw(Graphics2D& g) {
    const DrawingGuard origin = g.PushOrigin(0, 0);
    Darken(g, 128);
    const IntPair view = GetViewSize(g);
    const int32_t height = TitleHeight + ItemCount * ItemHeight;
    const int32_t x = (view.x - Width) / 2, y = (view.y - height) / 2;
    DrawPanel(
        g, {x, y, Width, height}, ValueList::IsAvailable() ? Text(u"Services: on") : Text(u"Services: off"));

    for (int32_t item = 0; item < ItemCount; ++item) {
        const int32_t top = y + TitleHeight + item * ItemHeight;
        const bool isEnabled = item == ResetProgress || GetEntryCount(item) > 0;
        {
            const DrawingGuard grey =
                isEnabled ? DrawingGuard() : g.PushColorFilter(1, ColorArgb(128, 128, 128, 128));
            DrawButton(g,
                       GetLabel(item),
                       x + ArrowWidth,
                       top + 6,
                       Width - 2 * ArrowWidth,
                       item == cursor ? Look::Chosen : Look::Plain);
        }
        AddRegion(g, ButtonRegion, {x, top, Width, ItemHeight}, CursorGroup | item);
        if (GetEntryCount(item) < 2) continue;

        const DrawingGuard small = g.PushTransform(Matrix3x3::ScalingAbout(0.25f, 0.25f));
        for (const bool isLeft : {true, false}) {
            const int32_t left = isLeft ? x : x + Width - ArrowWidth;
            AnchoredImageDrawing::DrawIconForced(g,
                                                 static_cast<float>(left + ArrowWidth / 2),
                                                 static_cast<float>(top + ItemHeight / 2),
                                                 isLeft ? LeftIcon : RightIcon,
                                                 0,
                                                 false,
                                                 true);
            // Chooses the item, then presses the key
            const auto options =
                LayoutOptionPool::Get()->SetExtraValue(KeyGroup | (isLeft ? LeftKeyBit : RightKeyBit));
            AddRegion(g, KeyAreaRegion, {left, top, ArrowWidth, ItemHeight}, CursorGroup | item, options);
        }
    }
}

}  // namespace vorel
