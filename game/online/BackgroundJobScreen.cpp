/*
 * Runs one piece of work through a ServerJob and covers the view with a turning wheel until it
 * ends. Start hands the job three functions that share one record: the work fills it, and both
 * ways of ending pass it to End. Update polls the job or closes on Back, and Release cancels it,
 * since the two callbacks hold a bare pointer to the screen.
 */
#include "game/online/BackgroundJobScreen.h"

#include "game/drawing/Palette.h"
#include "game/drawing/Shapes.h"
#include "game/online/BusyScreen.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"

using vorel::AnchoredImageDrawing;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::Matrix3x3;

namespace game {
namespace {

constexpr vorel::Text WaitText = u"One moment";

void DrawWheel(Graphics2D& g, vorel::IntPair middle, int32_t frames) {
    const DrawingGuard size = g.PushTransform(Matrix3x3::ScalingAbout(0.5f, 0.5f));
    AnchoredImageDrawing::GetPattern(vorel::CommonPattern::Ring)->DrawAtTime(g, middle.x, middle.y, 0);
    // The ring is drawn before this turn is pushed, so it stands still while the wheel steps 30
    // degrees every two frames. At frame 7 that is 7 / 2 % 12 = 3 steps, or 90 degrees; after 24
    // frames it starts again.
    const DrawingGuard turn = g.PushTransform(Matrix3x3::Rotation(30.0f * (frames / 2 % 12)));
    AnchoredImageDrawing::GetPattern(vorel::CommonPattern::Wheel)->DrawAtTime(g, middle.x, middle.y, 0);
}

}  // namespace

BackgroundJobScreen::BackgroundJobScreen(Job work, Completion onDone, Failures failures)
    : ScreenBase(ScreenId::BackgroundJob),
      work(std::move(work)),
      onDone(std::move(onDone)),
      failures(failures) {}

bool BackgroundJobScreen::Start() {
    ScreenBase::Start();
    SetCommandLabels(CommandLabel::None, CommandLabel::Back);
    const auto record = vorel::MakeRef<BackgroundJobRecord>();
    // The work is copied into the worker's function, which holds nothing of the screen and so can
    // run on after it has gone.
    job.Start(
        [record, work = work] {
            if (work) work(*record);
        },
        [this, record] { End(*record); },
        [this, record](const JobFailure& failure) {
            record->failure = failure;
            End(*record);
        });
    return true;
}

bool BackgroundJobScreen::Update() {
    ScreenBase::Update();
    if (BackPressed())
        CloseChildWindow();
    else
        job.Poll();
    return true;
}

bool BackgroundJobScreen::Release() {
    job.Cancel();
    return true;
}

// A failure that is shown in a window doesn't reach onDone; under HandedOver it does, and the
// completion must look at record.failure itself.
void BackgroundJobScreen::End(const BackgroundJobRecord& record) {
    CloseChildWindow();
    if (record.failure && failures == Failures::Shown)
        OpenMessageWindow(record.failure->text);
    else if (onDone)
        onDone(record);
}

void BackgroundJobScreen::Draw(Graphics2D& g) {
    ScreenBase::Draw(g);
    if (!job.IsRunning()) return;
    const DrawingGuard origin = g.PushOrigin(0, 0);
    const vorel::IntPair middle = CentreInPlayArea({0, 0});
    FillView(g, Palette::Black, 128);
    DrawWheel(g, middle, updateCount);
    const DrawingGuard font = g.PushFontSize(10);
    g.SetColor(Palette::White);
    BusyScreen::DrawCaption(g, WaitText, middle.x, middle.y - 42, updateCount);
}

}  // namespace game
