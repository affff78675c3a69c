/*
 * Presents an arrival on one page, or on two if a guest comes along. Each Step first reveals the
 * heading, then lets the message slide in, and only then listens for Confirm, which leads to GoOn.
 * Three counters drive it: `steps` runs for the whole window, `pageSteps` starts afresh on each
 * page, and `guestSteps` exists only from the second page on. The drawing works out its positions
 * from these counters, so it keeps no state of its own.
 */
#include "game/windows/trains/ServiceArrivalWindow.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Pose.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/ids/ScenePicture.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/windows/SlideIn.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/TemplateScene.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/textboxes/TextBox.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text ArrivalHeading = u"{0} is here!";
constexpr Text Riders = u"{0} and friends: {1} in all";
constexpr Text GuestHeading = u"And look who else has come!";
constexpr Text GuestText = u"It's {0}!";
constexpr Text Greeting = u"We're here!";

// Marks a missing character in an arrival: GetRider replaces it with the default traveller, while
// a missing guest means that there is no second page.
constexpr int Nobody = -1;
constexpr int RevealSpeed = 400;
// In terms of `pageSteps`, the message starts to move at 30 and rests at 60, and the page counts
// as whole at 70.
constexpr int PauseSteps = 30, SlideSteps = 30, ReadingSteps = 40;  // the last two begin together
constexpr int FirstGreetingStep = 31, LastGreetingStep = 59;

constexpr IntRect Panel = {0, 0, 240, 140}, Scene = {5, 5, 230, 130};
constexpr IntRect HeadingPlate = {18, 8, 204, 22}, MessagePlate = {18, 101, 204, 32};
constexpr int EntranceX = 250, WalkSpeed = 2, RiderSpacing = 12;

}  // namespace

ServiceArrivalWindow::ServiceArrivalWindow(const ServiceArrival& arrival)
    : GameWindow(WindowKind::ServiceArrival),
      arrival(arrival),
      headingBox(std::make_unique<vorel::TextBox>()) {}

// Defined here, where TextBox is a complete type, as std::unique_ptr needs one to delete it.
ServiceArrivalWindow::~ServiceArrivalWindow() = default;

int ServiceArrivalWindow::GetRider() const {
    return arrival.character == Nobody ? CharacterId::DefaultTraveller : arrival.character;
}

void ServiceArrivalWindow::StartKind() {
    pictures = LoadScenePack();
    pendingSound = Sound::Fanfare;
    headingBox->SetBoxSize(HeadingPlate.width, HeadingPlate.height);
    headingBox->SetRevealSpeed(RevealSpeed);
    headingBox->SetFontSize(10);
    headingBox->anchor = Anchor::Center;

    // The number includes the person named, as DrawPeople draws exactly that many riders.
    const Text riders = context.tables.characters[GetRider()].name + u"\t" + FormatNumber(arrival.count);
    BeginPage(FormatLocalized(ArrivalHeading, context.tables.charters[arrival.service].name),
              FormatLocalized(Riders, riders));
}

void ServiceArrivalWindow::BeginPage(const Text& heading, const Text& text) {
    headingBox->ResetReveal();
    headingBox->SetText(heading);
    message = text;
    // Only the page's own clock restarts. `steps` goes on, so the panel doesn't slide in again and
    // the riders stay where they are.
    pageSteps = 0;
}

int ServiceArrivalWindow::GetSlideSteps() const {
    // Runs from -30 at the start of a page, so it is negative during the pause.
    return pageSteps - PauseSteps;
}

bool ServiceArrivalWindow::IsPageWhole() const {
    return GetSlideSteps() >= ReadingSteps;
}

void ServiceArrivalWindow::UpdateKind() {
    TickPicture(InterfacePicture::NextArrow);
    // Hurrying means several steps in one frame. IsOpen is tested before each, so that none runs
    // after a step has closed the window.
    for (int left = CountHurriedSteps(); left > 0 && IsOpen(); --left) Step();
}

void ServiceArrivalWindow::Step() {
    // These two clocks advance before the return below, so people keep walking while the heading
    // is still being revealed.
    ++steps;
    if (guestSteps) ++*guestSteps;
    headingBox->UpdateReveal();
    if (!headingBox->IsRevealComplete()) return;
    // Confirm is ignored until the page is whole, so one press can't skip a page that has just
    // begun.
    if (!IsPageWhole())
        ++pageSteps;
    else if (ConfirmPressed())
        GoOn();
}

void ServiceArrivalWindow::GoOn() {
    if (arrival.guest == Nobody) return CloseWindow();
    const CharacterDefinition& guest = context.tables.characters[arrival.guest];
    // An empty `guestSteps` also tells that the guest's page hasn't been shown. Setting it to 0
    // starts both that page and the guest's walk.
    if (!guestSteps) {
        guestSteps = 0;
        return BeginPage(GuestHeading, FormatLocalized(GuestText, guest.name));
    }
    if (guest.state == CharacterState::Unknown) context.scripts.RunEventScript(ScriptId::GuestComing);
    CloseWindow();
}

void ServiceArrivalWindow::DrawKind(Graphics2D& g) {
    const DrawingGuard fade = SlideInPanel(g, {Panel.width, Panel.height}, steps);
    DrawLayeredFrame(g, Panel, Palette::Notice);
    pictures->DrawAnimationAtTime(g, Scene.x, Scene.y, ScenePicture::ArrivalScene, 0);
    DrawPeople(g);

    DrawLayeredFrame(g, HeadingPlate, {Palette::Green, Palette::Sage});
    headingBox->Draw(g, HeadingPlate.x, HeadingPlate.y);
    DrawMessage(g);
    DrawGoOnArrow(g, 208, 124, IsPageWhole());
}

void ServiceArrivalWindow::DrawPeople(Graphics2D& g) const {
    constexpr int32_t Walking = Pose::Walk + FacingLeft;
    const DrawingGuard clip = ClipTo(g, Scene);
    // Centres the group: for four riders the way is (48 + 230) / 2 + 8 = 147, so the leader stops
    // at x 103 and the last rider stands at 139, around the scene's middle at 120.
    const int wayToMiddle = (RiderSpacing * arrival.count + Scene.width) / 2 + 8;
    const int leaderX = EntranceX - std::min(wayToMiddle, WalkSpeed * steps);
    // Goes from the last rider to the leader, so that those ahead overlap those behind. Adding `i`
    // to the time keeps them out of step with each other.
    for (int i = arrival.count - 1; i >= 0; --i)
        DrawCharacterSprite(g, leaderX + RiderSpacing * i, 93, Walking, steps + i, GetRider());
    if (steps >= FirstGreetingStep && steps <= LastGreetingStep)
        DrawLabelText(g, Greeting, leaderX, 67 + Bob(steps), Palette::Ink);

    // The guest covers 123 pixels at 2 a step, stopping at x 127 after 62 steps. Drawn last and 4
    // pixels lower, the guest appears in front of the riders.
    if (guestSteps)
        DrawCharacterSprite(
            g, EntranceX - std::min(WalkSpeed * *guestSteps, 123), 97, Walking, steps, arrival.guest);
}

void ServiceArrivalWindow::DrawMessage(Graphics2D& g) const {
    DrawLayeredFrame(g, MessagePlate, {Palette::Bottle, Palette::Mint});
    const DrawingGuard clip = ClipTo(g, Inset(MessagePlate, 1));
    const DrawingGuard font = g.PushFontSize(10);
    // The offset goes from -32 to 0, so the text moves from y 85, above the plate and hidden by
    // the clip, to the plate's middle at 117.
    const int slide = vorel::IntCurveMath::EaseValue(-MessagePlate.height, 0, SlideSteps, GetSlideSteps(), 0);
    g.SetColor(Palette::Ink);
    g.DrawStringInBox(message, MessagePlate.x + 4, 117 + slide, MessagePlate.width - 8, Anchor::Center);
}

vorel::Ref<ServiceArrivalWindow> CreateServiceArrival(const ServiceArrival& arrival) {
    return vorel::MakeRef<ServiceArrivalWindow>(arrival);
}

}  // namespace game
