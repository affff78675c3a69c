/*
 * Holds the four fixed screens of the game and answers what lies on the stack that ScreenStack
 * runs. Windows are the screens with the id Window; AsWindow picks them out, and searching,
 * closing and settling walk the list from GetWindows, lowest first. Opening and CloseAllWindows
 * post their changes for later, while RemoveScreen acts at once. The frame overrides measure
 * updating and drawing with one shared start time, so each begin must be followed by its own end
 * before the other starts.
 */
#include "game/screens/GameScreenManager.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/packs/Sounds.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/Records.h"
#include "game/context/values/Formatting.h"
#include "game/field/FieldScreen.h"
#include "game/field/MapPointer.h"
#include "game/screens/start/BootScreen.h"
#include "game/screens/start/TitleScreen.h"
#include "game/screens/start/WaitScreen.h"
#include "game/screens/views/MotionOverlayPool.h"
#include "game/windows/GameWindow.h"
#include "game/windows/WindowKind.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/SystemUtil.h"

using vorel::LibraryScreen;
using vorel::MakeRef;
using vorel::Ref;
using vorel::SystemUtil;

namespace game {
namespace {

constexpr vorel::Text SavedFirst = u"Your game is saved first.";

/// Null: it is none.
Ref<GameWindow> AsWindow(const Ref<LibraryScreen>& screen) {
    // The static cast below rests on the id alone, so a class other than GameWindow must not use
    // ScreenId::Window.
    const bool isWindow = screen && screen->GetId() == static_cast<int32_t>(ScreenId::Window);
    return isWindow ? std::static_pointer_cast<GameWindow>(screen) : nullptr;
}

/// Over the map, nobody but the rules opens it.
bool ComesUnasked(WindowKind kind) {
    using enum WindowKind;
    // A kind that isn't listed counts as opened by the player, and OnPreUpdate then doesn't mark
    // it as shown. A new kind that the rules open needs a case here.
    switch (kind) {
        case DialogText:
        case Template:
        case RewardEntry:
        case GoodsObtained:
        case LevelUp:
        case YearEnd:
        case StageSelect:
        case StageGrowth:
        case SiteGrowth:
        case ServicePlan:
        case ServiceArrival:
            return true;
        default:
            return false;
    }
}

}  // namespace

GameScreenManager::GameScreenManager(GameContext& context) : context(context) {
    SetDefaultFrameRate(FrameRate);
}

GameScreenManager::~GameScreenManager() = default;

GameScreenManager& GameScreenManager::GetInstance() {
    return static_cast<GameScreenManager&>(*ScreenStack::GetInstance());
}

// The fixed screens

void GameScreenManager::CreateFixedScreens() {
    waitScreen = MakeRef<WaitScreen>();
    bootScreen = MakeRef<BootScreen>();
    titleScreen = MakeRef<TitleScreen>();
    fieldScreen = MakeRef<FieldScreen>();
}

void GameScreenManager::ResetFieldScreen() {
    // The old screen may stay on the stack for a while, so it gives up its map layer before its
    // successor is made. A reference from GetFieldScreen must not be kept across this call. The
    // pending window belongs to the game that is ending and goes too.
    fieldScreen->ReleaseMapLayer();
    fieldScreen = MakeRef<FieldScreen>();
    pendingItem = nullptr;
    MotionOverlayPool::GetInstance().Clear();
}

void GameScreenManager::PushWaitScreen() {
    Push(waitScreen);
}
void GameScreenManager::PushBootScreen() {
    Push(bootScreen);
}
void GameScreenManager::PushTitleScreen() {
    Push(titleScreen);
}
void GameScreenManager::PushFieldScreen() {
    Push(fieldScreen);
}

// What is on top

bool GameScreenManager::IsCurrentScreenId(ScreenId id) const {
    const Ref<LibraryScreen> top = GetTop();
    return top && top->GetId() == static_cast<int32_t>(id);
}

bool GameScreenManager::IsCurrentWindowOfKind(WindowKind kind) const {
    const Ref<GameWindow> window = GetTopWindow();
    return window && window->GetKind() == kind;
}

Ref<ScreenBase> GameScreenManager::GetTopScreen() const {
    return std::dynamic_pointer_cast<ScreenBase>(GetTop());
}

Ref<GameWindow> GameScreenManager::GetTopWindow() const {
    return AsWindow(GetTop());
}

// Windows

void GameScreenManager::OpenWindowOnTop(const Ref<LibraryScreen>& screen) {
    const Ref<LibraryScreen> current = GetCurrent();
    // With no running screen, or a live one, the library's own order for children is enough.
    if (!current || current->IsLive()) return PostOpenChild(current.get(), screen);

    // One that has closed can be no parent, so what it has opened so far is put back on top.
    std::vector<Ref<LibraryScreen>> earlier;
    // Gathered from the bottom up and posted again in that order after the new screen, so that the
    // one opened first stays highest. Opening A, B and C in one step gives B, A and then C, B, A
    // from the bottom, and the player sees A first.
    for (int32_t i = IndexOf(current.get()) + 1; i < GetCount(); ++i)
        if (GetAt(i)->GetState() == LibraryScreen::State::Pending) earlier.push_back(GetAt(i));
    PostOpen(screen);
    for (const Ref<LibraryScreen>& opened : earlier) PostOpen(opened);
}

std::vector<Ref<GameWindow>> GameScreenManager::GetWindows() const {
    // The list holds references of its own, so callers can close or remove windows while they walk
    // it.
    std::vector<Ref<GameWindow>> windows;
    for (int32_t i = 0; i < GetCount(); ++i)
        if (Ref<GameWindow> window = AsWindow(GetAt(i))) windows.push_back(std::move(window));
    return windows;
}

int32_t GameScreenManager::CountOpenWindows() const {
    return static_cast<int32_t>(GetWindows().size());
}

Ref<GameWindow> GameScreenManager::FindWindowOfKind(WindowKind kind) const {
    for (const Ref<GameWindow>& window : GetWindows())
        if (window->GetKind() == kind) return window;
    return nullptr;
}

void GameScreenManager::CloseWindowOfKindExcept(WindowKind kind, const GameWindow* kept) {
    // The loop ends at the first match even if that window refuses to leave; a second one of the
    // kind stays open.
    for (const Ref<GameWindow>& window : GetWindows())
        if (window->GetKind() == kind && window.get() != kept) return RemoveScreen(window);
}

void GameScreenManager::CloseAllWindows() {
    for (const Ref<GameWindow>& window : GetWindows()) PostClose(window);
}

void GameScreenManager::SettleWindows() {
    // Whether a window is live is asked just before its turn, as settling an earlier one may have
    // closed it.
    for (const Ref<GameWindow>& window : GetWindows())
        if (window->IsLive()) window->Settle();
    // Carries out at once what settling has posted, without waiting for another frame.
    ProcessChanges();
}

vorel::Text GameScreenManager::GetExitQuestion() const {
    vorel::Text question = ScreenStack::GetExitQuestion();
    if (context.game.IsRunning() && context.settings.IsAutosaveOn())
        question = question + u"\n" + Localize(SavedFirst);
    // A null text means that the window has nothing to lose. With a running game, autosave on and
    // two windows that report a loss, three lines follow the library's question.
    for (const Ref<GameWindow>& window : GetWindows())
        if (const vorel::Text loss = window->DescribeLoss(); !loss.IsNull())
            question = question + u"\n" + Localize(loss);
    return question;
}

void GameScreenManager::CloseTopScreens(int32_t count) {
    // With 5 screens and a count of 2 this closes 4 and then 3; a count above 5 stops at 0. The
    // indexes hold because closing takes effect at the next change of the stack, so the count
    // stays the same during the loop.
    for (int32_t i = GetCount() - 1; i >= std::max(GetCount() - count, 0); --i) GetAt(i)->Close();
}

void GameScreenManager::RemoveScreen(const Ref<LibraryScreen>& screen) {
    // A screen that is no longer listed is left alone, so it isn't asked to leave twice. If its
    // Leave phase returns false, it stays on the stack.
    if (IndexOf(screen.get()) >= 0 && CallScreen(*screen, Phase::Leave)) Unlist(screen);
}

void GameScreenManager::PushPendingItem(Ref<GameWindow> window) {
    // Room for one: a window that still waits here is replaced.
    pendingItem = std::move(window);
}

Ref<GameWindow> GameScreenManager::PopPendingItem() {
    return std::exchange(pendingItem, nullptr);
}

void GameScreenManager::DrawScreenBelow(vorel::Graphics2D& g) {
    if (GetCount() >= 2) CallScreen(*GetAt(GetCount() - 2), Phase::Draw, &g);
}

// A frame

void GameScreenManager::OnPreUpdate() {
    ScreenStack::OnPreUpdate();
    const Ref<GameWindow> window = GetTopWindow();
    // lastTopId still comes from the previous step, so this holds just in the step where a window
    // has newly come to lie over the map. It must be read before it is set again below.
    const bool coversPlay = lastTopId == static_cast<int32_t>(ScreenId::Field);
    if (window && coversPlay && ComesUnasked(window->GetKind())) window->MarkShown();
    if (GetTop() != fieldScreen) fieldScreen->pointer.LetGo();  // what lies above it gets the release
    // No ScreenId is -1, so an empty stack can't be taken for the map.
    lastTopId = GetCount() > 0 ? GetTop()->GetId() : -1;
    // Taken last, so the work above isn't counted as update time.
    phaseStart = SystemUtil::CurrentTimeMillis();
}

void GameScreenManager::OnPassEnd() {
    // Measured before the sounds run, which keeps them out of the figure.
    updateMillis = SystemUtil::CurrentTimeMillis() - phaseStart;
    context.sounds.RunSoundPass();
    if (vorel::GameConfig::DebugSlowMotion &&
        vorel::DeviceCanvas::GetInstance()->keys.KeyHeld(vorel::VirtualKey::Star))
        SetDefaultFrameRate(1);
    if (context.profile.IsLoaded()) context.calendar.UpdatePlayTime();
}

void GameScreenManager::OnPaintBegin() {
    // Reuses the start time of the step, whose length OnPassEnd must have taken by now.
    phaseStart = SystemUtil::CurrentTimeMillis();
}

void GameScreenManager::OnPaintEnd() {
    drawMillis = SystemUtil::CurrentTimeMillis() - phaseStart;
}

}  // namespace game
