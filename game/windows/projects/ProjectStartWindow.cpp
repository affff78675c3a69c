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

constexpr struct {
    CampaignEffect effect;
    Text label;
} EffectTags[] = {
    {CampaignEffect::Wealth, u"Richer passengers"},
    {CampaignEffect::NewPassenger, u"A new face"},
    {CampaignEffect::Points, u"Points +{0}"},
    {CampaignEffect::Reputation, u"Reputation +{0}"},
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
    DrawHeader(g, ChooseCampaignLabel, 71, 211, ButtonWidth, Touch::Key(vorel::VirtualKey::Confirm, 10));
    DrawCursorOnTop(g, 71, 223);

    const vorel::DrawingGuard font = g.PushFontSize(10);
    DrawTextInBoxColoured(g, project.description, {14, 89, 208, 78}, Anchor::Center, Palette::Quiet, 4);
    DrawEffects(g);
}

void ProjectStartWindow::DrawEffects(Graphics2D& g) const {
    for (int i = 0; i < std::ssize(EffectTags); ++i) {
        const IntRect tag = {10 + 108 * (i % 2), 171 + 18 * (i / 2), 107, 15};
        if (const int32_t gain = project.campaignEffects[EffectTags[i].effect]; gain > 0)
            DrawFramedCentredText(g,
                                  FormatLocalized(EffectTags[i].label, FormatGrouped(gain)),
                                  Palette::Brown,
                                  tag,
                                  {Palette::Brass, Palette::BrassLight});
        else
            DrawLayeredFrame(g, tag, {Palette::Parchment, Palette::Linen});
    }
}

vorel::Ref<ProjectStartWindow> CreateProjectStart(int position, ProjectDefinition& project) {
    return vorel::MakeRef<ProjectStartWindow>(position, project);
}

}  // namespace game
