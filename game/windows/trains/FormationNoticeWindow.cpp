/*
 * Composes its two lines once, from the train as it is when the window is built, and keeps only
 * the texts, not the train.
 */
#include "game/windows/trains/FormationNoticeWindow.h"

#include "game/context/values/Formatting.h"
#include "game/data/ids/Achievement.h"
#include "game/simulation/trains/TrainFormation.h"
#include "game/windows/trains/FormationDrawing.h"
#include "library/services/notices/AchievementManager.h"

namespace game {

using vorel::Text;

namespace {

constexpr Text SavedUnplaced = u"Saved. Now it needs a platform.";
constexpr Text SavedFor = u"Saved for {0}.", ComesNext = u"The next train there will be like this.";

Text DescribeSaving(const TrainFormation& formation) {
    // Floor and key are read only for a train in use, so an unplaced one has to be dealt with
    // first.
    if (!formation.IsUsed()) return SavedUnplaced;
    return FormatLocalized(SavedFor, DescribePlatform(formation.GetFloor(), formation.GetKey()));
}

}  // namespace

FormationNoticeWindow::FormationNoticeWindow(const TrainFormation& formation)
    : FadeNoticeWindow(WindowKind::FormationNotice),
      heading(DescribeSaving(formation)),
      detail(formation.IsUsed() ? ComesNext : Text()) {}

void FormationNoticeWindow::OnShown() {
    // Tied to the notice, not to the creation of a train, so saving a changed train sets it as
    // well.
    vorel::AchievementManager::SetAchievement(Achievement::OwnTrain);
}

void FormationNoticeWindow::DrawNotice(vorel::Graphics2D& g) const {
    DrawLines(g, heading, detail);
}

vorel::Ref<FormationNoticeWindow> CreateFormationNotice(const TrainFormation& formation) {
    return vorel::MakeRef<FormationNoticeWindow>(formation);
}

}  // namespace game
