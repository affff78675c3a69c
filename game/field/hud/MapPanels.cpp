#include "game/field/hud/MapPanels.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/data/ids/CursorPicture.h"
#include "game/data/ids/Mark.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/field/editing/PlacementPreview.h"
#include "game/field/hud/IconDrawHelper.h"
#include "game/field/hud/PriceDrawing.h"
#include "game/field/painting/MapPainter.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/zones/Zones.h"
#include "game/screens/views/Keys.h"
#include "library/device/keys/VirtualKey.h"
#include "library/foundation/maths/Geometry2D.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {
namespace {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::GridDirection;
using vorel::IntPair;
using vorel::IntRect;
using vorel::Text;

constexpr Text ChooseLine = u"Choose a line";
constexpr Text TrackInFront = u"In front";
constexpr Text TrackBehind = u"Behind";

constexpr int CursorSlack = 20;     // by which it may miss a sign
constexpr int FinishWorksTime = 6;  // of `CursorPicture::RoundButton`

template <typename Box>
auto FindMeaningAt(const std::vector<Box>& boxes, IntPair point) -> std::optional<decltype(Box::meaning)> {
    for (const Box& box : boxes)
        if (vorel::Geometry2D::PointInRectExclusive(point.x, point.y, Inset(box.area, -CursorSlack)))
            return box.meaning;
    return std::nullopt;
}

}  // namespace

void MapPanels::Draw(Graphics2D& g) {
    zoneBoxes.clear();
    offerBoxes.clear();
    const vorel::DrawingGuard font = g.PushFontSize(12);
    const EditMode mode = field.editor.GetMode();
    if (mode == EditMode::Play) DrawZoneLabels(g);
    if (mode == EditMode::Inspect) DrawPrices(g);
    DrawOfferBoxes(g);
    if (mode == EditMode::CellEdit) DrawCellEditChoices(g);
}

std::optional<AreaWorkRecord> MapPanels::FindWorkAt(IntPair point) const {
    return FindMeaningAt(offerBoxes, point);
}

std::optional<int32_t> MapPanels::FindPlatformLabelAt(IntPair point) const {
    return FindMeaningAt(zoneBoxes, point);
}

std::optional<IntPair> MapPanels::FindMiddle(int floor, const GridRect& anchored) const {
    if (!context.shownFloors.IsFloorShown(floor)) return std::nullopt;
    return field.painter.GetOrigin() + context.FirstMap().GetMiddleOnScreen(floor, anchored);
}

// Platforms without a line

void MapPanels::DrawZoneLabels(Graphics2D& g) {
    for (const vorel::Ref<StationZone>& platform : context.FirstMap().zones.GetStationZones()) {
        if (platform->HasLine()) continue;
        const std::optional<IntPair> middle =
            FindMiddle(platform->GetFloor(), platform->GetRecord().anchored);
        if (!middle) continue;
        const IntRect area = {middle->x - 44, middle->y - 12, 88, 24};
        if (!field.painter.IsInView(area)) continue;

        DrawPackEntryAnchored(g, middle->x, middle->y, Sheet::Marks, Mark::PlatformSign, Anchor::Center);
        DrawTextInBoxColoured(g, ChooseLine, Inset(area, 3), Anchor::Center, Palette::Ink);
        const int32_t label = platform->GetFloor() * LabelsPerFloor + platform->GetRecordKey();
        zoneBoxes.push_back({area, label});
        field.painter.QueueWidget(RegionType::Choice, area, RegionGroup::ZoneLabel | label);
    }
}

// Land for sale

void MapPanels::DrawPrices(Graphics2D& g) const {
    const GridMap& map = context.FirstMap();
    if (field.editor.GetInspectTarget() == InspectTarget::Extension) {
        for (const auto& platform : map.zones.GetStationZones()) DrawExtensionPrices(g, *platform);
        for (const auto& hall : map.zones.GetTrackZones()) DrawExtensionPrices(g, *hall);
        return;
    }
    for (const ZoneRecord& area : map.zones.GetZoneRecords())
        if (area.key < map.GetFloor(area.floor).GetFloorValue())
            DrawPriceTag(g, area.floor, area.anchored, ComputeAreaPrice(map));
}

void MapPanels::DrawExtensionPrices(Graphics2D& g, const MapZone& zone) const {
    const GridMap& map = context.FirstMap();
    for (int side = 0; side < MapZone::SubRangeCount; ++side) {
        if (map.zones.CanGrow(zone, side))
            DrawPriceTag(
                g, zone.GetFloor(), zone.GetSubRange(side).ToInclusive(), ComputeExtensionPrice(map));
    }
}

void MapPanels::DrawPriceTag(Graphics2D& g, int floor, const GridRect& anchored, int64_t price) const {
    const std::optional<IntPair> middle = FindMiddle(floor, anchored);
    if (!middle) return;
    const int x = middle->x, y = middle->y;
    if (!field.painter.IsInView({x - 33, y - 55, 66, 73})) return;

    const int bob = Bob(field.GetFrameCounter());
    const int icon = field.editor.GetInspectTarget() == InspectTarget::Extension ? 0 : 1;
    DrawPackEntry(g, x, y, Sheet::Cursors, CursorPicture::Pointer);
    DrawPackEntryAtTimeAnchored(
        g, x + 1, y - 24 + bob, Sheet::Marks, Mark::LandIcon, icon, Anchor::HCenter | Anchor::Bottom);
    DrawFloorLabel(g, {x, y - 56 + bob}, floor);
    DrawCoinsCentred(g, price, GetPriceFont(price, PriceGround::Dark), x, y + 3);
}

// Works

void MapPanels::DrawOfferBoxes(Graphics2D& g) {
    // Meanwhile they can't be pressed, and may hide what is carried
    const vorel::DrawingGuard faded = g.PushOpacity(IsPlacing(field.editor.GetMode()) ? 128 : 255);
    for (const AreaWorkRecord& work : context.FirstMap().zones.GetZoneLinks()) {
        const std::optional<IntPair> middle = FindMiddle(work.floor, work.area.ToInclusive());
        if (!middle) continue;
        const IntRect bar = {middle->x - 21, middle->y - 21, 42, 7};
        const IntRect button = {middle->x - 12, middle->y - 51, 24, 24};
        if (!field.painter.IsInView(vorel::Geometry2D::Enclose(bar, button))) continue;

        DrawGaugeSprite(g,
                        GetPack(Sheet::Marks),
                        Mark::WorkBar,
                        bar.x,
                        bar.y,
                        work.counter * 100 / AreaWorkRecord::Duration);
        DrawPackEntryAtTimeAnchored(g,
                                    middle->x,
                                    button.y,
                                    Sheet::Cursors,
                                    CursorPicture::RoundButton,
                                    FinishWorksTime,
                                    Anchor::HCenter);
        offerBoxes.push_back({button, work});
        const auto options = vorel::LayoutOptionPool::GetForObject(
            {static_cast<int32_t>(work.zoneListKind), work.floor, work.areaKey, work.direction});
        options->flags |= vorel::LayoutOptions::PassThrough;  // from there, too, the map can be dragged
        field.painter.QueueWidget(RegionType::Button,
                                  button,
                                  KeyWidgetValue(ButtonKey::FinishWork),
                                  options->SetPadding(CursorSlack, CursorSlack, CursorSlack, CursorSlack));
    }
}

const AreaWorkRecord* MapPanels::FindWork(std::span<const int32_t> payload) const {
    if (payload.size() != 4) return nullptr;
    return context.FirstMap().zones.FindZoneLink(
        static_cast<LayoutKind>(payload[0]), payload[1], payload[2], payload[3]);
}

// The side of a new platform's track

void MapPanels::DrawCellEditChoices(Graphics2D& g) const {
    const ZoneRecord* area = field.editor.FindEditedArea();
    if (!area) return;

    const GridRect& rect = area->anchored;
    const IntPair floorOrigin =
        field.painter.GetOrigin() - IntPair{0, context.FirstMap().FloorOffsetPixels(area->floor)};
    DrawSideChoice(g, floorOrigin + IsoScreenPoint(rect.x + 1, rect.y + 1 - rect.height), GridDirection::Up);
    if (!field.editor.IsTrackSideFixed())
        DrawSideChoice(g, floorOrigin + IsoScreenPoint(rect.x + 1, rect.y), GridDirection::Down);
}

void MapPanels::DrawSideChoice(Graphics2D& g, IntPair cellOrigin, int side) const {
    const int x = cellOrigin.x, y = cellOrigin.y;
    const bool isChosen = side == field.editor.GetTrackSide();
    const int tip = y + 15 + (isChosen ? Bob(field.GetFrameCounter()) : 0);
    DrawPackEntryAtTime(g, x, y, Sheet::Cursors, CursorPicture::CellMarker, CellMarker::Cursor);
    {
        const vorel::DrawingGuard dimmed = g.PushBlend(0, isChosen ? 255 : 128, 0);
        DrawPackEntry(g, x + 30, tip, Sheet::Marks, Mark::ChoiceBalloon);
        const Text& label = side == GridDirection::Down ? TrackInFront : TrackBehind;
        DrawTextColoured(g, label, x + 30, tip - 27, Anchor::Center, Palette::Black);
    }
    field.painter.QueueWidget(RegionType::HeldChoice, {x - 7, y - 27, 70, 56}, RegionGroup::AreaSide | side);
    if (isChosen)
        field.icons.DrawIcon(
            g,
            {x + 30 - IconDrawHelper::Size / 2, tip - 71},
            {IconDrawHelper::Icon::Confirm, vorel::VirtualKey::Confirm, IconDrawHelper::Lies::OnMap});
}

}  // namespace game
