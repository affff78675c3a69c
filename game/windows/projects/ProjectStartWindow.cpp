/*
 * Shows one campaign in full, with its row, its description and what it brings, and lets the
 * player go on or back. Confirm passes the project to AskToStart of the base class, which does the
 * asking and the rest, so nothing is paid or begun here. The project is held by reference and must
 * outlive the window.
 */
#include "game/windows/projects/ProjectStartWindow.h"

#include "game/context/GameContext.h"
#include "game/context/progress/Levels.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/projects/ProjectDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text ProjectStartTitle = u"Campaign";
constexpr Text ChooseCampaignLabel = u"Choose";  // the question that follows starts it

// Labels with {0} show the size of the gain, while the others only tell that there is one.
struct Effect {
    CampaignEffect effect;
    Text label;
};
/// A line each.
constexpr Effect Effects[][2] = {
    {{CampaignEffect::Wealth, u"Richer passengers"}, {CampaignEffect::NewPassenger, u"A new face"}},
    {{CampaignEffect::Points, u"Points +{0}"}, {CampaignEffect::Reputation, u"Reputation +{0}"}},
};

}  // namespace

void ProjectStartWindow::UpdateKind() {
    if (ConfirmPressed()) return AskToStart(project);
    CloseOnBack();
}

void ProjectStartWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, ProjectStartTitle);
    DrawStageHeading(g, 10, 31);
    DrawSheetAnimation(g, InterfacePicture::Gauge, 124, 32, context.levels.LevelProgressPercent());
    DrawLayeredFrame(g, {6, 46, 224, 161}, Palette::ListRow);
    DrawProjectRow(g, 10, 49, project, frameCount);
    // The touch region sends the Confirm key, so UpdateKind needs no separate case for it.
    DrawHeader(g, ChooseCampaignLabel, 71, 211, ButtonWidth, Touch::Key(vorel::VirtualKey::Confirm, 10));
    DrawCursorOnTop(g, 71, 223);

    const vorel::DrawingGuard font = g.PushFontSize(10);
    DrawTextInBoxColoured(g, project.description, {14, 89, 208, 78}, Anchor::Center, Palette::Quiet, 4);
    DrawEffects(g);
}

// Builds one line of text for each row of Effects from the gains above zero. With 50 points and no
// reputation, the second line reads "Points +50" and has no gap after it.
void ProjectStartWindow::DrawEffects(Graphics2D& g) const {
    IntRect line = {10, 171, 216, 15};
    for (const auto& effects : Effects) {
        Text words = u"";
        for (const auto& [effect, label] : effects) {
            const int32_t gain = project.campaignEffects[effect];
            if (gain <= 0) continue;
            // The gap goes in only when something already stands before it, so a skipped effect
            // leaves none behind.
            if (!words.IsEmpty()) words = words + u"     ";
            words = words + FormatLocalized(label, FormatGrouped(gain));
        }
        DrawTextInBoxColoured(g, words, line, Anchor::Center, Palette::Blue);
        // Moves on even after a line without words, so the second row stays at 189 whatever the
        // first one holds.
        line.y += 18;
    }
}

vorel::Ref<ProjectStartWindow> CreateProjectStart(int position, ProjectDefinition& project) {
    return vorel::MakeRef<ProjectStartWindow>(position, project);
}

}  // namespace game
