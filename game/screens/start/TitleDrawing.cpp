/*
 * Draws the title from what the updates leave behind: the part, its frame count, the total count
 * and the chosen entry. Draw hands the picture itself to DrawContent, which works from back to
 * front: the scene with its train and hosts, the light, then the menu and heading, or the white
 * fade of the intro. The count of the part starts again from 0 when the intro gives way to the
 * menu, so it first times the rise of the scene and then the arrival of the train. Nothing here
 * changes that state; the regions for touches are laid out along with the pictures.
 */
#include <algorithm>

#include "game/context/saving/Records.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/TitlePicture.h"
#include "game/drawing/Palette.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/online/languages/LanguageButton.h"
#include "game/online/transfer/NoticePanel.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/start/TitleScreen.h"
#include "game/screens/views/MainView.h"
#include "library/device/pad/PadInput.h"
#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/services/client/WebResourceClient.h"
#include "library/text/languages/TextResources.h"

using vorel::DrawingGuard;
using vorel::GameConfig;
using vorel::Graphics2D;
using vorel::IntCurveMath;
using vorel::IntPair;
using vorel::LayoutOptionPool;
using vorel::LayoutOptions;
using vorel::Text;
using vorel::TextResources;
namespace Anchor = vorel::Anchor;

namespace game {
namespace {

// The cars are set one TitleCarLength apart, so this number is both their spacing and the distance
// at which the first one waits outside the view.
constexpr int32_t SceneWidth = 240, TitleCarLength = 120;
// The rise and the fade run on the intro's count, which goes on past 40, so both have ended by
// then unless Confirm cuts the intro short. The pull-in runs on the menu's count.
constexpr int32_t RiseFrames = 35, FadeFrames = 20, PullInFrames = 100;

constexpr Text StartText = u"Start", ContinueText = u"Continue", NewGameText = u"New game";
constexpr Text TranslationNotice = u"Translated by players";

/// The hosts who wait for the train, from the left edge of the middle 240 units.
constexpr struct {
    int32_t x, pose, image;
} Hosts[] = {
    {16, PanelPicture::StandRight, PanelImage::Engineer},
    {32, PanelPicture::StandRight, PanelImage::Driver},
    {208, PanelPicture::StandLeft, PanelImage::Porter},
    {224, PanelPicture::StandLeft, PanelImage::Narrator},
};

// The size lasts as long as the guard, so the guard must stay a named local until the text is
// drawn.
void DrawEntryLabel(Graphics2D& g, const Text& text, IntPair middle, int32_t size) {
    const DrawingGuard font = g.PushFontSize(size);
    g.SetColor({99, 76, 55});
    const vorel::FloatVector2 place = middle.ToFloatVector2();
    g.DrawStringOutlined(text, place.x, place.y, {255, 236, 206}, Anchor::Center);
}

/// The languages that the game ships with need no notice.
bool IsTranslatedByPlayers() {
    const Text code = TextResources::CurrentLanguageCode();
    // Only the start of the code is compared, so a regional code such as en-GB or de-AT counts as
    // well.
    return !IsBaseLanguage() && !code.StartsWith(u"en") && !code.StartsWith(u"de");
}

void DrawTranslationNotice(Graphics2D& g, IntPair top) {
    const vorel::FloatVector2 place = top.ToFloatVector2();
    // The strip is at least 82 units wide: a text of 60 units gets 82, one of 100 gets 102. It is
    // centred on the same x as the text.
    const auto width = static_cast<float>(std::max(g.StringWidth(TranslationNotice), 80) + 2);
    const auto height = static_cast<float>(g.GetTextStyle().GetPixelSize() + 2);
    g.FillRectColored(place.x - width / 2, place.y - 0.5f, width, height, {0, 0, 0, 96});
    g.DrawStringColored(TranslationNotice, place.x, place.y, Anchor::HCenter, Palette::White);
}

void DrawLanguageForDevelopers(Graphics2D& g) {
    g.SetColor(Palette::Red);
    g.DrawString(u"language: " + TextResources::CurrentLanguageCode(), 2, 99);
    g.DrawStringOutlined(u"Development build", 2, 116, Palette::White);
}

}  // namespace

void TitleScreen::Draw(Graphics2D& g) {
    ScreenBase::Draw(g);
    const DrawingGuard origin = g.PushOrigin(0, 0);
    // An error in the content is logged and goes no further, so the version and the buttons below
    // are still drawn. Guards within DrawContent undo their origin and font as the error passes
    // through them.
    vorel::RunAndLogErrors([&] { DrawContent(g); });
    if (!manager.IsScreenshotRunning()) DrawVersion(g);
    if (GameConfig::DevelopmentMode && GameConfig::DebugLanguageLabel && !GameConfig::SuppressDebugDisplay &&
        !manager.IsSuspended())
        DrawLanguageForDevelopers(g);

    DrawLanguageButton(g, Anchor::Right | Anchor::Top);
    // Beneath a window, or during the intro, these buttons are neither drawn nor offered.
    if (IsTopScreen() && IsMenuShown()) {
        vorel::PadInput::DrawConfigButton(g, 20, 20, RegionType::Choice);
        vorel::PadInput::DrawButtonGlyph(g, 21, 51, RegionType::Choice);
        if (!vorel::WebResourceClient::IsOffline()) NoticePanel::DrawButton(g, {GetViewSize().x - 20, 61});
    }
}

void TitleScreen::DrawContent(Graphics2D& g) const {
    const IntPair view = GetViewSize();
    g.ClearTarget();  // the sky hides all that lies beneath
    DrawScene(g, view);
    titlePack->DrawAnimation(g, 0, 0, TitlePicture::Light);
    if (IsMenuShown()) {
        if (IsTopScreen()) DrawMenu(g, view);  // else its lower edge shows beneath a window
        DrawHeading(g, view.x);
    } else {
        // The white falls from 255 at frame 0 to 0 at frame 20, so the scene comes out of it while
        // still rising.
        FillView(g, Palette::White, IntCurveMath::EaseValue(255, 0, FadeFrames, partFrames, -100));
    }
    // The whole view is one Confirm region that stands for MainEntry. It lies beneath, so that the
    // smaller region of NewGameEntry, laid above, wins where the two overlap. It is there in the
    // intro as well, where Confirm leads on to the menu.
    MainView::DrawFullScreenWidget(RegionType::Confirm,
                                   RegionGroup::Choice | int32_t{MainEntry},
                                   LayoutOptionPool::GetOfKind(LayoutOptions::Beneath));
}

/// It rises into the view, its platform a little later; then the train pulls in.
void TitleScreen::DrawScene(Graphics2D& g, IntPair view) const {
    // The menu's count starts again from 0, so the menu passes the full 35 instead; with
    // partFrames the scene would sink and rise a second time.
    const int32_t risen = IsMenuShown() ? RiseFrames : partFrames;
    const DrawingGuard origin =
        g.PushOriginBy(0, static_cast<float>(IntCurveMath::EaseValue(100, 0, RiseFrames, risen, 100)));
    const auto drawStanding = [&](int32_t picture, int32_t y) {
        titlePack->DrawAnimationAnchored(g,
                                         static_cast<float>(view.x / 2),
                                         static_cast<float>(y),
                                         picture,
                                         Anchor::HCenter | Anchor::Bottom);
    };
    drawStanding(TitlePicture::Scene, view.y);

    const int32_t left = (view.x - SceneWidth) / 2;
    // During the intro the train stays at its starting place: the cars begin at -120, -240 and
    // -360, all of them left of the view.
    const int32_t travelled = IsMenuShown() ? partFrames : 0;
    // In a view 320 wide, left is 40, so the first car comes to rest at 220 and the others at 100
    // and -20.
    const int32_t firstCar =
        IntCurveMath::EaseValue(-TitleCarLength, left + 180, PullInFrames, travelled, 100);
    // From the last car to the first, so that the first is drawn over the others. It shows the
    // picture at time 1, the rest at time 0.
    for (int32_t car = 2; car >= 0; --car) {
        const auto x = static_cast<float>(firstCar - car * TitleCarLength);
        titlePack->DrawAnimationAtTime(g, x, static_cast<float>(view.y - 70), TitlePicture::Car, car == 0);
    }

    // This comes on top of the shifted origin: at frame 0 the platform lies 100 + 40 units below
    // its resting place. The hosts are placed from the same value, so they move with the platform.
    const int32_t bottom = view.y + IntCurveMath::EaseValue(40, 0, RiseFrames, risen, 80);
    drawStanding(TitlePicture::Platform, bottom);
    for (const auto& host : Hosts)
        DrawImageTile(g, left + host.x, bottom - 59, host.pose, partFrames, host.image);
}

void TitleScreen::DrawMenu(Graphics2D& g, IntPair view) const {
    // A wide view leaves 70 units beneath the top of the plate, a tall or square one 125. The
    // small plate ends at top + 66, so even the wide view keeps 4 units free under it.
    const int32_t middle = view.x / 2, top = view.y - (view.x > view.y ? 70 : 125);
    titlePack->DrawAnimationAnchored(
        g, static_cast<float>(middle), static_cast<float>(top), TitlePicture::MenuPlate, Anchor::HCenter);
    DrawEntryLabel(g, HasSavedGame() ? ContinueText : StartText, {middle, top + 23}, 20);
    // Without a saved game there is a single entry, hence no second plate and no cursor.
    // UpdateMenu ignores the arrow keys on the same condition.
    if (!HasSavedGame()) return;

    // On the wall beneath, where it hides neither the train nor the hosts
    const vorel::IntRect small = {middle - 40, top + 46, 80, 20};
    DrawSpriteFrame(g, *titlePack, small.x, small.y, TitlePicture::MenuPlate, 0, 50);
    DrawEntryLabel(g, NewGameText, {small.x + 40, small.y + 12}, 10);
    // The id joins the group and the entry. SetSettingById goes by the group alone and stores the
    // value as the entry, which is what the cursor below follows.
    MainView::DrawWidget(g,
                         RegionType::Choice,
                         small,
                         RegionGroup::Choice | int32_t{NewGameEntry},
                         LayoutOptionPool::GetOfKind(LayoutOptions::Above));
    if (entry == NewGameEntry)
        DrawInterfacePicture(g, small.x - 5, small.y + 13, InterfacePicture::Cursor, partFrames);
    else
        DrawInterfacePicture(g, middle + 80, top + 25, InterfacePicture::CursorLeft, partFrames);
}

void TitleScreen::DrawHeading(Graphics2D& g, int32_t width) const {
    // One swing takes 36 frames at 10 degrees each: frame 9 stands at 90 degrees, frame 27 at 270.
    // The cast drops the fraction, so the heading moves in whole units between -2 and 2.
    const auto bob =
        static_cast<int32_t>(2 * vorel::DegreeMath::Sin(static_cast<float>(totalFrames % 36 * 10)));
    DrawImageParts(g,
                   (width - SceneWidth) / 2,
                   bob,
                   *titlePack->GetAnimation(TitlePicture::Heading),
                   0,
                   SceneWidth,
                   155);
    // The notice takes the same bob, so it swings with the heading rather than sliding against it.
    if (IsTranslatedByPlayers()) DrawTranslationNotice(g, {width / 2, bob + 148});
}

void TitleScreen::DrawVersion(Graphics2D& g) const {
    // Put together on the first call and kept for the rest of the run.
    static const Text Version = u"v" + FormatWithPoint(DataVersion);
    constexpr IntPair AbovePadPrompt = {3, 42};
    // Measured from the lower right corner: in a view of 320 by 240 the text ends at 317, 198.
    const vorel::FloatVector2 corner = (GetViewSize() - AbovePadPrompt).ToFloatVector2();
    const DrawingGuard font = g.PushFontSize(10);
    g.SetColor(Palette::White);
    g.DrawStringOutlined(Version, corner.x, corner.y, Palette::Ink, Anchor::Right | Anchor::Bottom);
}

}  // namespace game
