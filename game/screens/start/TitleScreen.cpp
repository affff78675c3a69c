/*
 * Runs the title: a short intro, then a menu that continues the last saved game or leads to the
 * choice of a station for a new one. An update goes in a fixed order: music, the return of a
 * profile that was set aside, the answer to a question, then the keys; a step that opens or closes
 * something ends the update. While the player tries a new game, formerProfile keeps the old
 * profile, and the next update of this screen puts it back. A change of language reads the tables
 * and pictures again through a callback.
 */
#include "game/screens/start/TitleScreen.h"

#include "game/context/GameContext.h"
#include "game/context/packs/DataFile.h"
#include "game/context/packs/Sheets.h"
#include "game/context/packs/Sounds.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/StageRecords.h"
#include "game/online/languages/LanguageButton.h"
#include "game/online/transfer/NoticePanel.h"
#include "game/screens/GameApp.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/start/TranslatedTables.h"
#include "game/screens/views/Keys.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/stages/StageSelectWindow.h"
#include "game/windows/stages/StageTransitionWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pad/PadInput.h"
#include "library/foundation/program/Display.h"
#include "library/graphics/images/ImagePack.h"

using vorel::Text;
namespace VirtualKey = vorel::VirtualKey;

namespace game {
namespace {

// The menu comes once partFrames has passed this number, that is, in the update that finds it at
// 41.
constexpr int32_t IntroFrames = 40;

constexpr Text QuitQuestion = u"Quit the game?";
constexpr Text NewGameQuestion =
    u"Start a new game? Your coins, all that you have unlocked and all your stations make way, and are set "
    u"aside among the saves.";
constexpr Text StartOverQuestion =
    u"Start over from the very beginning? Your coins, all that you have unlocked and all your stations make "
    u"way, and are set aside among the saves.";

}  // namespace

bool TitleScreen::Start() {
    ScreenBase::Start();
    LoadImages();
    SetPart(Part::Intro);
    totalFrames = 0;
    entry = MainEntry;
    // From Silent, the next update starts the opening piece.
    music = Music::Silent;
    SetCommandLabels(CommandLabel::Website, CommandLabel::Quit);

    // No game is under way on the title, so what an earlier one left is cleared. The profile is
    // still needed afterwards: HasSavedGame reads the last saved stage from it.
    context.game.Install(nullptr);
    context.saves.ResetGameSections();
    context.sounds.ApplyVolumes();
    GameApp::ApplyBaseLayoutSize();
    vorel::Display::SetCapCanvasWidth(true);
    return true;
}

bool TitleScreen::Release() {
    titlePack = nullptr;
    // Once the player has gone on into a game, no update of this screen has put the former profile
    // back, and here it is let go.
    formerProfile = nullptr;
    pendingChild = nullptr;
    return true;
}

void TitleScreen::LoadImages() {
    // A new pack replaces the old one each time, so this serves both the start and a change of
    // language.
    titlePack = vorel::ImagePack::Create();
    titlePack->LoadFromOpenPack(OpenDataFile(DataFile::Title));
}

/// For the language screen: some pictures have words in them.
std::function<void()> TitleScreen::ReloadWithLanguage() {
    // The callback may outlive this screen, so it holds only a weak reference and does nothing
    // when the screen is gone. While it runs, self keeps the screen alive.
    return [weak = WeakSelf(this)] {
        if (const auto self = weak.lock()) {
            self->ReloadTables();  // first: it may change the language again
            self->LoadImages();
            self->context.sheets.ReloadPictureWords();
        }
    };
}

/// Their texts are translated as they are read.
void TitleScreen::ReloadTables() {
    if (context.saves.IsGameStarted()) context.saves.EndGame();  // it points into the old tables
    LoadTranslatedTables(context);
}

// Part and count change together, since the drawing reads partFrames as the time since the part
// began.
void TitleScreen::SetPart(Part newPart) {
    part = newPart;
    partFrames = 0;
}

// The profile names the last stage, but the record of that stage decides: if it is unused, there
// is nothing to continue. The label, the second entry and the effect of Confirm all hang on this.
bool TitleScreen::HasSavedGame() const {
    return context.stages.IsStageRecordUsed(context.profile[ProfileInt::LastSavedStage]);
}

Text TitleScreen::Describe() const {
    return IsMenuShown() ? Text(u"title: menu") : Text(u"title: intro");
}

void TitleScreen::ReturnToBoot() {
    manager.PushBootScreen();
}

// The pointer

bool TitleScreen::HandleWidgetEvent(const vorel::InputEvent& event) {
    // The notice panel sees the event only if the handler of the language button answers true.
    return HandleLanguageButton(event, ReloadWithLanguage()) && NoticePanel::HandleEvent(event);
}

int32_t TitleScreen::GetSettingById(int32_t id) {
    // Both regions of the Choice group share the one field entry, so the pointer and the arrow
    // keys move the same cursor.
    return RegionGroup::Of(id) == RegionGroup::Choice ? entry : ScreenBase::GetSettingById(id);
}

void TitleScreen::SetSettingById(int32_t id, int32_t value) {
    if (RegionGroup::Of(id) == RegionGroup::Choice)
        entry = value;
    else
        ScreenBase::SetSettingById(id, value);
}

// An update

bool TitleScreen::Update() {
    ScreenBase::Update();
    UpdateMusic();
    // Includes the very first update, as totalFrames is 0 then.
    if (totalFrames % GameScreenManager::FrameRate == 0)
        stationPictures.PrepareEntry(context.profile[ProfileInt::LastSavedStage]);
    // Must come before TakeAnswer: a Yes there may set a profile aside, and restoring after it
    // would undo the fresh profile at once.
    RestoreProfile();
    if (TakeAnswer()) return true;

    if (part == Part::Intro) {
        // Confirm only opens the menu here; UpdateMenu waits for the next update, so the same
        // press does not choose an entry too.
        if (partFrames > IntroFrames || device.keys.KeyPressed(VirtualKey::Confirm)) SetPart(Part::Menu);
    } else if (UpdateMenu()) {
        return true;
    }
    if (UpdateCommands() || UpdateNewGameKey()) return true;

    // Updates that end early do not count, so the animation stands still for them.
    partFrames = NextCount(partFrames);
    totalFrames = NextCount(totalFrames);
    return true;
}

// Takes one step per update: the loop is asked for in the update after the one that finds the
// opening piece ended.
void TitleScreen::UpdateMusic() {
    switch (music) {
        case Music::Silent:
            context.sounds.PlayExclusiveSound(Sound::TitleIntro);
            music = Music::Intro;
            break;
        case Music::Intro:
            if (!context.sounds.IsPlaying(Sound::TitleIntro)) music = Music::Loop;
            break;
        case Music::Loop:
            context.sounds.PlayExclusiveSound(Sound::Title);
            break;
    }
}

bool TitleScreen::TakeAnswer() {
    const vorel::Ref<GameWindow> question = TakeChild<GameWindow>();
    // With no closed question, or an answer other than Yes, the update goes on as usual.
    if (!question || question->GetResultCode() != YesButton) return false;
    // Ask is given just two codes, Quit and NewProfile, so the other branch means a new profile.
    if (question->GetRequestCode() == Request::Quit)
        manager.CloseAll();
    else
        BeginFreshProfile();
    return true;
}

bool TitleScreen::UpdateMenu() {
    if (device.keys.KeyPressed(VirtualKey::Confirm)) {
        // This entry can be reached only beside a saved game, so it asks first. Without one,
        // Confirm goes straight to the choice of a station.
        if (entry == NewGameEntry)
            Ask(NewGameQuestion, Request::NewProfile);
        else if (HasSavedGame())
            ContinueGame();
        else
            OpenNewGameWindow();
        return true;
    }
    if (!HasSavedGame()) return false;
    const bool back = device.keys.KeyPressed(VirtualKey::Down) || device.keys.KeyPressed(VirtualKey::Left);
    const bool forth = device.keys.KeyPressed(VirtualKey::Up) || device.keys.KeyPressed(VirtualKey::Right);
    // With two entries a step either way is a swap. Up and Down pressed together make back and
    // forth equal, and the cursor stays.
    if (back != forth) entry = entry == MainEntry ? NewGameEntry : MainEntry;
    return false;
}

bool TitleScreen::UpdateCommands() {
    if (InputPressed(CommandLabel::Quit)) {
        Ask(QuitQuestion, Request::Quit);
    } else if (InputPressed(CommandLabel::Website)) {
        device.webPages.OpenUrl(vorel::GameConfig::WebPageAddress);
    } else if (device.keys.KeyPressed(VirtualKey::Soft4)) {
        OpenLanguageScreen(ReloadWithLanguage());
    } else if (device.keys.KeyPressed(VirtualKey::Soft3)) {
        vorel::PadInput::ShowBindingPanel();
    } else {
        return false;
    }
    return true;
}

bool TitleScreen::UpdateNewGameKey() {
    const bool isHeld = device.keys.KeyHeld(ButtonKey::Primary);
    // The key must be held in two updates in a row: the first only stores true, the second asks.
    // The exchange stands first so that the state is stored even when the key is up.
    if (!std::exchange(wasNewGameKeyHeld, isHeld) || !isHeld) return false;
    Ask(StartOverQuestion, Request::NewProfile);
    return true;
}

void TitleScreen::Ask(const Text& question, Request request) {
    // The code stays with the window, and TakeAnswer reads it back to know which question was
    // answered.
    OpenMessageWindowKept(question, YesNoLabels, NoButton)->SetRequestCode(request);
}

// Into a game

/// Nothing is written until the new game is saved.
void TitleScreen::BeginFreshProfile() {
    // Taken before CreateFreshProfile puts another profile in its place.
    formerProfile = context.profile.GetRecord();
    context.saves.CreateFreshProfile();
    context.saves.ResetGameSections();
    context.saves.ResetSessionState();
    entry = MainEntry;
    OpenNewGameWindow();
}

/// The player has come back without choosing a station.
void TitleScreen::RestoreProfile() {
    // The exchange empties the field, so the profile is put back once and later updates do
    // nothing. This relies on the title not being updated while the choice of a station is open.
    if (formerProfile) context.profile.Install(std::exchange(formerProfile, nullptr));
}

void TitleScreen::ContinueGame() {
    OpenChild(CreateStageTransition(
        context.profile[ProfileInt::LastSavedStage], SaveFirst::No, Saves::Start::WhereLeft));
}

void TitleScreen::OpenNewGameWindow() {
    OpenChild(CreateStageSelect(SaveFirst::No));
}

}  // namespace game
