#include "game/windows/station/LineDrawing.h"

#include <algorithm>
#include <ranges>

#include "game/context/GameContext.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/trains/MapSpotDefinition.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/windows/station/Stars.h"
#include "game/windows/trains/FormationDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text FareRange = u"{0} to {1}";
constexpr Text InUseText = u"Platform {0}, month {1} there";
constexpr Text LockedText = u"A new line opens at reputation {0}";

constexpr int PenniesPerCoin = 100;
constexpr int WeightPerFace = 25;
constexpr int FacesInFront = 2;
constexpr int FacePitch = 11;

enum class FaceRow { Behind, InFront };

void DrawFace(Graphics2D& g, PassengerGroup group, Gender gender, int x, int y) {
    DrawInterfacePicture(g, x, y, InterfacePicture::PassengerFace, ToIndex(gender) + 2 * ToIndex(group));
}

/// From x to the left.
void DrawFaces(Graphics2D& g, const PassengerMix& mix, FaceRow row, int x, int y) {
    for (const PassengerGroup group : std::views::reverse(MixGroups)) {
        for (const Gender gender : std::views::reverse(AllGenders)) {
            if (mix[group][gender] == 0) continue;
            const int faces = std::max(mix[group][gender] / WeightPerFace, 1);
            const int inFront = std::min(faces, FacesInFront);
            const int count = row == FaceRow::InFront ? inFront : faces - inFront;
            for (int face = 0; face < count; ++face) DrawFace(g, group, gender, x - FacePitch * face, y);
            x -= FacePitch * inFront;
        }
    }
}

void DrawEmblem(Graphics2D& g, const MapSpotDefinition& line, int x, int y) {
    DrawLayeredFrame(g, {x + 1, y + 1, 58, 38}, {Palette::Bottle, Palette::Green});
    DrawTwoToneFrame(g, {x + 2, y + 2, 56, 36}, Palette::White, Palette::Haze);
    DrawPanelPicture(g, x + 14, y + 24, PanelPicture::ToyCar);
    DrawDotGauge(g, x + 5, y + 25, line.stars, LineStars, -1);
    if (line.HasFlag(LineFlag::Underground)) DrawInterfacePicture(g, x, y, InterfacePicture::TunnelMark);
    if (line.isNew) DrawInterfacePicture(g, x + 3, y + 3, InterfacePicture::NewMark);
}

void DrawPassengers(Graphics2D& g, const PassengerMix& mix, int x, int y) {
    const DrawingGuard clip = ClipTo(g, {x + 62, y + 1, 154, 18});
    DrawFaces(g, mix, FaceRow::Behind, x + 208, y);
    DrawFaces(g, mix, FaceRow::InFront, x + 203, y + 6);
}

void DrawFares(Graphics2D& g, const MapSpotDefinition& line, int x, int y) {
    const Text fares = FormatMoney(line.GetLowFare() / PenniesPerCoin) + u"\t" +
                       FormatMoney(line.GetTopFare() / PenniesPerCoin);
    FillRectColor(g, {x + 62, y + 19, 154, 19}, Palette::Mist);
    DrawTextColoured(g, FormatLocalized(FareRange, fares), x + 212, y + 24, Anchor::Right, Palette::Ink);
}

void DrawInUse(Graphics2D& g, const MapSpotDefinition& line, int platform, Fit fit, const IntRect& row,
               int frames) {
    const IntRect plate = {row.x + 1, row.y + 21, 124, 16};
    const Text arguments = FormatNumber(platform + 1) + u"\t" + FormatNumber(line.GetDaysOnPlatform() + 1);
    PaleRect(g, row);
    DrawLayeredFrame(g, plate, {Palette::Bottle});
    DrawTextInBoxColoured(g, FormatLocalized(InUseText, arguments), plate, Anchor::Center, Palette::White);
    DrawInterfacePicture(g, row.x + 49, row.y + 4 + Bob(frames), InterfacePicture::Misfit, ToIndex(fit));
}

void DrawLockedRow(Graphics2D& g, const MapSpotDefinition& line, const IntRect& row) {
    const int32_t needed = line.reputationNeeded.at(GameContext::Instance().stages.GetCurrentStageId());
    DrawLayeredFrame(g, row, Palette::LockedRow);
    DrawPackEntryAnchored(
        g, row.x + 30, row.Center().y, Sheet::Interface, InterfacePicture::Lock, Anchor::Center);
    const IntRect room = {row.x + 62, row.y + 4, row.width - 66, row.height - 8};
    DrawTextInBoxColoured(g, FormatLocalizedNumber(LockedText, needed), room, Anchor::Center, Palette::Quiet);
}

}  // namespace

void DrawLineRow(Graphics2D& g, MapSpotDefinition& line, int x, int y, int frames) {
    const IntRect row = {x, y, LineRowWidth, LineRowHeight};
    const DrawingGuard font = g.PushFontSize(10);
    if (!line.IsUnlocked()) return DrawLockedRow(g, line, row);

    GameContext& context = GameContext::Instance();
    const Fit fit = CheckDefinitionZonePlacement(context, line);
    DrawLayeredFrame(g, row, {Palette::Sand, Palette::Linen});
    DrawEmblem(g, line, x, y);
    DrawPassengers(g, line.GetPassengerMix(fit), x, y);
    DrawTextOutlined(g, line.name, x + 63, y + 5, Anchor::LeftTop, Palette::Ink, Palette::White);
    DrawFares(g, line, x, y);
    if (const auto platform = context.formations.FindZoneKeyBySpot(line.id))
        DrawInUse(g, line, *platform, fit, row, frames);
    else
        DrawTextColoured(g, DescribeMostPerTrain(line), x + 66, y + 24, Anchor::LeftTop, Palette::Blue);
    line.wasShown = true;
}

void DrawPassengerLegend(Graphics2D& g, int x, int y) {
    for (const PassengerGroup group : MixGroups) {
        DrawInterfacePicture(g, x, y, InterfacePicture::LegendPlate);
        DrawPackEntryAtTimeAnchored(g,
                                    x + 23,
                                    y + 1,
                                    Sheet::Interface,
                                    InterfacePicture::GroupHeading,
                                    ToIndex(group),
                                    Anchor::HCenter);
        DrawInterfacePicture(g, x + 1, y + 24, InterfacePicture::GenderMark, ToIndex(Gender::Men));
        DrawFace(g, group, Gender::Men, x + 8, y + 16);
        DrawInterfacePicture(g, x + 38, y + 24, InterfacePicture::GenderMark, ToIndex(Gender::Women));
        DrawFace(g, group, Gender::Women, x + 26, y + 16);
        x += 48;
    }
}

}  // namespace game
