/*
 * Runs the menu in front of the station: it moves the cursor, opens what the chosen entry stands
 * for and draws both. Each step first settles the answer of a selection list closed since the last
 * one, and takes keys when there is none. Answers come back in two ways: a selection list is held
 * in a member and read in a later step, while the dialog and the text entry call a listener.
 * Choices that concern the station end up in its name, its hour or its next train, and the next
 * drawing shows them.
 */
#include "tests/tour/TitleScreen.h"

#include <iterator>
#include <optional>
#include <utility>

#include "library/device/DeviceCanvas.h"
#include "library/device/TextEntryValidation.h"
#include "library/device/Win32KeyPoll.h"
#include "library/graphics/AnchoredImageDrawing.h"
#include "library/graphics/Graphics2D.h"
#include "library/graphics/MessageDialog.h"
#include "library/host/AchievementTestScreen.h"
#include "library/host/LibraryMessageWindow.h"
#include "library/host/PlatformServiceTestScreen.h"
#include "library/host/ScreenStack.h"
#include "library/host/SelectionListScreen.h"
#include "library/presentation/KeyframeSpriteAnimation.h"
#include "library/storage/PrefsStore.h"
#include "tests/tour/Pages.h"
#include "tests/tour/Sounds.h"

using namespace vorel;

namespace tour {
namespace {

constexpr Text NameKey = u"StationName";
constexpr int32_t Width = Station::Left, Left = 12, Top = 74, Pitch = 19;

// The order must match Entries, for the cursor is an index into both: the same number picks the
// label, the place on the screen and the case in OnStep.
enum Entry { Train, Time, Name, Letter, Figures, Sound, Developers, Quit };
constexpr Text Entries[] = {u"Call a train",
                            u"Time of day",
                            u"Name the station",
                            u"Read the letter",
                            u"Moving pictures",
                            u"Music and sounds",
                            u"For developers",
                            TourScreen::QuitLabel};

// An empty hour hands the light back to the clock, as Station::SetHour has it.
struct TimeOfDay {
    Text name;
    std::optional<float> hour;
};
// The chosen index is kept in `time`, which starts at 0, so "Now" has to stay first to match a
// station that starts without a set hour.
constexpr TimeOfDay Times[] = {
    {u"Now", {}}, {u"Morning", 6.8f}, {u"Noon", 12.25f}, {u"Evening", 18.6f}, {u"Night", 22.7f}};

}  // namespace

TitleScreen::TitleScreen(Sounds& sounds) : TourScreen(Id), sounds(sounds) {
    station.SetName(PrefsStore::GetString(NameKey, u"Concourse"));
}

bool TitleScreen::OnEnter() {
    TourScreen::OnEnter();
    SetCommandLabels(ChooseLabel, QuitLabel, nullptr, nullptr);
    return true;
}

bool TitleScreen::IsPlayerActive() {
    // The exchange stands in a statement of its own so that the pointer is updated at each call.
    // Inside the chain of conditions below, a held key could skip it, and an old movement would
    // count later.
    const engine::Point before = std::exchange(pointer, Win32KeyPoll::GetInput().GetPointer());
    return !(pointer == before) || GetDevice().GetHeldKeys() != 0 || GetDevice().HasPointerActivity();
}

bool TitleScreen::OnStep() {
    // Waking comes before the question of rest, so that the station is judged with its quiet
    // frames already back at zero and the frame after an input isn't skipped.
    if (IsPlayerActive()) station.Wake();
    if (station.IsResting()) GetOwner()->SkipNextPaint();
    // A list still held when this step runs counts as answered. Both members are emptied before
    // the callback runs, because the callback may itself call Choose, and clearing them afterwards
    // would throw the new list away. A negative answer drops the callback uncalled.
    if (const auto answered = std::exchange(list, nullptr)) {
        const auto then = std::exchange(onChosen, nullptr);
        if (answered->GetAnswer() >= 0) then(answered->GetAnswer());
        return true;
    }

    MoveCursor(VirtualKey::Up, VirtualKey::Down, std::size(Entries));
    if (IsCommandKeyPressed(QuitLabel)) {
        GetOwner()->RequestBack();
        return true;
    }
    if (!IsConfirmed()) return true;
    switch (cursor) {
        case Train:
            CallTrain();
            break;
        case Time:
            ChooseTime();
            break;
        case Name:
            NameStation();
            break;
        case Letter:
            OpenChild(MakeRef<LetterScreen>(station.GetName()));
            break;
        case Figures:
            OpenChild(MakeRef<FigureScreen>(station.GetPictures()));
            break;
        case Sound:
            OpenChild(MakeRef<SoundScreen>(sounds));
            break;
        case Developers:
            ChooseDeveloperMenu();
            break;
        case Quit:
            GetOwner()->RequestBack();
            break;
    }
    return true;
}

// What the entries do

void TitleScreen::CallTrain() {
    if (station.HasTrain()) {
        LibraryMessageWindow::Show(
            LibraryMessageWindow::Notice, Entries[Train], u"There is a train at the platform already.");
        return;
    }
    const auto dialog = MessageDialog::Create(LibraryMessageWindow::YesOrNo, Entries[Train]);
    dialog->SetMessage(u"The next train is on its way. Shall it hurry?");
    const Weak<LibraryScreen> weak = weak_from_this();
    // The listener may be called when this screen is gone, so it holds a weak reference and
    // touches `this` only after the lock has succeeded. The locked reference also keeps the screen
    // alive until the listener returns.
    dialog->ShowWithListener([this, weak](int32_t answer) {
        const Ref<LibraryScreen> self = weak.lock();
        if (!self || answer != LibraryMessageWindow::Yes) return;
        station.CallTrain();
        sounds.Play(u"train-arriving");
    });
}

void TitleScreen::ChooseTime() {
    std::vector<Text> names;
    for (const TimeOfDay& each : Times) names.push_back(each.name);
    // The names were gathered in the order of Times, so the answer is an index into it: "Evening"
    // gives 3 and sets the hour to 18.6.
    Choose(std::move(names), time, [this](int32_t chosen) {
        time = chosen;
        station.SetHour(Times[chosen].hour);
    });
}

void TitleScreen::NameStation() {
    constexpr int32_t Longest = 16;
    const auto entry = MakeRef<TextEntryValidation>(Text(u"Name of the station"), station.GetName(), Longest);
    const Weak<LibraryScreen> weak = weak_from_this();
    entry->Begin(GetDevice(), [this, weak](const Text& name) {
        const Ref<LibraryScreen> self = weak.lock();
        // A null text leaves both the station and the stored name as they were.
        if (!self || name.IsNull()) return;
        station.SetName(name);
        PrefsStore::SetString(NameKey, name);
    });
}

void TitleScreen::ChooseDeveloperMenu() {
    // No item has the index -1, so none is marked at first. The callback gets 0 or 1 here, since
    // OnStep holds negative answers back.
    Choose({u"Achievements", u"Platform services"}, -1, [this](int32_t chosen) {
        if (chosen == 0)
            OpenChild(MakeRef<AchievementTestScreen>());
        else
            OpenChild(MakeRef<PlatformServiceTestScreen>());
    });
}

void TitleScreen::Choose(std::vector<Text> items, int32_t marked, std::function<void(int32_t)> then) {
    list = MakeRef<SelectionListScreen>(std::move(items), marked);
    onChosen = std::move(then);
    OpenChild(list);
}

// Drawing

void TitleScreen::OnDraw(Graphics2D& g) {
    const DrawingGuard origin = g.PushOrigin(0, 0);
    station.Draw(g);

    const IntPair view = GetViewSize(g);
    g.FillRectColored(0, 0, Width, static_cast<float>(view.y + 1), ColorArgb(42, 54, 64));
    g.FillRectColored(Width, 0, 1, static_cast<float>(view.y + 1), ColorArgb(244, 185, 66));
    {
        const DrawingGuard half = g.PushTransform(Matrix3x3::ScalingAbout(0.5f, 0.5f));
        AnchoredImageDrawing::GetPattern(CommonPattern::Logo)
            ->DrawAnchoredAtTime(g, Width / 2, 6, 0, Anchor::HCenter | Anchor::Top);
    }
    for (int32_t i = 0; i < static_cast<int32_t>(std::size(Entries)); ++i) {
        // The entries start at 74 and follow every 19 units, which puts the last of the eight at
        // 74 + 7 * 19 = 207.
        const int32_t y = Top + i * Pitch;
        if (i == cursor) DrawBar(g, Left - 3, y - 2, Width - 2 * Left + 6, Look::Marked);
        DrawButton(g, Entries[i], Left, y, Width - 2 * Left, i == cursor ? Look::Chosen : Look::Plain);
        // The region is as high as the pitch and as wide as the menu, so neighbours meet without a
        // gap: the first covers 73 to 92, and the second begins at 92. The index in its low bits
        // tells which entry was touched.
        AddRegion(g, ButtonRegion, {0, y - 1, Width, Pitch}, CursorGroup | i);
    }
}

}  // namespace tour
