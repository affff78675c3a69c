#include "game/windows/projects/ProjectConfirmWindow.h"

#include "game/context/GameContext.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/projects/ProjectDrawing.h"
#include "game/windows/trains/FormationDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text ProjectConfirmTitle = u"Car project";
constexpr Text ChooseLabel = u"Choose";  // the question that follows starts it

}  // namespace

void ProjectConfirmWindow::UpdateKind() {
    if (ConfirmPressed()) return AskToStart(project);
    CloseOnBack();
}

void ProjectConfirmWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, ProjectConfirmTitle, TitleFlag::CloseButton);
    DrawLayeredFrame(g, {6, 32, 224, 177}, Palette::ListRow);
    DrawTerms(g);
    DrawCar(g);
    DrawHeader(g, ChooseLabel, 71, 212, ButtonWidth, Touch::Choice(0));
    DrawCursorOnTop(g, 71, 224);
}

void ProjectConfirmWindow::DrawTerms(Graphics2D& g) const {
    FillRectColor(g, {9, 36, 218, 38}, Palette::Linen);
    DrawTextColoured(g, FormatOrderNumber(project), 18, 40, Anchor::LeftTop, Palette::Ink);
    DrawTextInBoxColoured(g, project.name, {44, 39, 148, 14}, Anchor::Center, Palette::Ink);
    DrawTextColoured(g, FormatWorkHours(project), 18, 58, Anchor::LeftTop, Palette::Quiet);
    DrawStartCost(g, project, 215, 60);
}

void ProjectConfirmWindow::DrawCar(Graphics2D& g) const {
    constexpr vorel::IntRect Scene = {8, 76, 220, 87};
    const CarTypeDefinition& car = context.tables.cars[project.subject];
    DrawGradientBox(g, Scene, {Palette::Haze}, {Palette::Mist, Palette::Haze});
    {
        const vorel::DrawingGuard clip = ClipTo(g, Inset(Scene, 1));
        DrawObjectImageTile(g, 148, 160, car, ShownCarFrame, 100);
    }
    DrawTilePair(g, 118, 159, 185, PairPose::Standing, frameCount, PanelImage::Engineer);
    DrawLayeredFrame(g, {44, 165, 147, 41}, {Palette::Sand, Palette::Linen});
    DrawCarTypeValues(g, 46, 168, car);
}

vorel::Ref<ProjectConfirmWindow> CreateCarProjectConfirm(int position, const ProjectDefinition& project) {
    return vorel::MakeRef<ProjectConfirmWindow>(position, project);
}

}  // namespace game
