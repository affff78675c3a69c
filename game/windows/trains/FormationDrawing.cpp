/*
 * Draws cars, trains and platforms as cards and value lines, and works out the values they show.
 * TrainValues::Of turns one car or a whole train into speed, seats and passenger mix, which
 * DrawCarTypeValueLines lays out. The card functions draw from the back forward: ground, picture,
 * marks, then text, with any paling over a finished card. Platforms are passed around as zone
 * keys, and FindLineOf is the way from a key to its line. Apart from the view that ChooseView
 * flips and the wasShown flag that DrawCarTypeRow sets, callers' data is just read.
 */
#include "game/windows/trains/FormationDrawing.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/zones/Zones.h"
#include "game/screens/views/Keys.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/simulation/trains/TrainFleet.h"
#include "game/simulation/trains/TrainFormation.h"
#include "game/windows/WindowDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pointer/LayoutOptionPool.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::ColorArgb;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text CarTab = u"Car", TrainTab = u"Train";
constexpr Text PlatformName = u"{0} platform {1}";
constexpr Text Interval = u"Every {0} min";
constexpr Text MostPerTrain = u"Up to {0} a train";
constexpr Text NotPlaced = u"No platform";
constexpr Text EmptySlot = u"Empty slot", NoLine = u"No line yet", NoTrain = u"No train yet";

// A lower bound for display alone: an interval of 25 minutes is shown as 40, one of 55 as it is.
constexpr int LeastShownMinutes = 40;
constexpr int UniformBlinkFrames = 20;
constexpr int TextLeft = 74, TextRoom = 143;  // on a card

ValueView Other(ValueView view) {
    return view == ValueView::Car ? ValueView::Train : ValueView::Car;
}

uint32_t GetTabKey(ValueView tab) {
    return tab == ValueView::Car ? ButtonKey::Secondary : ButtonKey::Third;
}

void DrawViewTab(Graphics2D& g, int x, int y, ValueView tab, ValueView view) {
    constexpr int Width = 44;
    const bool isCar = tab == ValueView::Car;
    // The second tab starts one pixel early, so the two share a rim: at x = 75 they begin at 75
    // and 118.
    const IntRect box = {isCar ? x : x + Width - 1, y, Width, 14};
    DrawFramedCentredText(g, isCar ? CarTab : TrainTab, Palette::Blue, box, Palette::ListRow);
    // The tab in view stays bright and takes no touch; the rest of the function dims the other one
    // and makes it respond.
    if (tab == view) return;

    FillRectAlpha(g, Palette::Black, box, 64);
    Touch touch = Touch::Key(GetTabKey(tab));
    touch.options = vorel::LayoutOptionPool::Get()->SetPadding(0, 2, 0, 2);
    touch.AddTo(g, box);
}

// One pixel inside the card's rim on the left, top and bottom. It ends at x + 71, clear of the
// text at x + 74.
IntRect GetPictureBox(int x, int y) {
    return {x + 1, y + 1, 70, CardHeight - 2};
}

void DrawCardGround(Graphics2D& g, int x, int y, ColorArgb pictureGround, ColorArgb fill = Palette::Linen) {
    DrawLayeredFrame(g, {x, y, CardWidth, CardHeight}, {Palette::Sand, fill});
    DrawLayeredFrame(g, GetPictureBox(x, y), {pictureGround});
}

void DrawEmptyCard(Graphics2D& g, int x, int y) {
    DrawCardGround(g, x, y, Palette::Parchment);
    DrawInterfacePicture(g, x + 7, y + 18, InterfacePicture::EmptyFormation);
}

void DrawCardNote(Graphics2D& g, int x, int y, const Text& note) {
    DrawTextColoured(g, note, x + 146, y + 24, Anchor::HCenter, Palette::Quiet);
}

void DrawCardCar(Graphics2D& g, int x, int y, const CarTypeDefinition& car) {
    // The clip keeps a car that is larger than the picture box from running into the text.
    const DrawingGuard clip = ClipTo(g, GetPictureBox(x, y));
    DrawObjectImageTile(g, x + 49, y + 52, car, ShownCarFrame, 50);
}

void DrawCardTrain(Graphics2D& g, int x, int y, const TrainFormation& formation, const CardLook& look) {
    DrawCardGround(g, x, y, formation.IsUsed() ? look.ground : Palette::Sand);
    // A formation without cars has no first car to ask for, so just its ground is drawn.
    if (formation.GetCarCount() > 0) DrawCardCar(g, x, y, formation.GetCarDefinition(0));
    if (look.warns) DrawMisfitMark(g, x + 36, y + 21, GetFloorFit(formation), look.frames);
}

void DrawCardValues(Graphics2D& g, int x, int y, const TrainFormation& formation) {
    DrawCarTypeValueLines(
        g, x + TextLeft, y + 21, TrainValues::Of(formation.GetCarDefinitions(), formation.GetKey()));
}

void DrawHeadingLine(Graphics2D& g, int x, int y, const Text& name, const Text& note, ColorArgb noteColor) {
    // The note has a fixed 72 and the name gets what is left: 143 - 72 - 4 = 67.
    constexpr int NoteWidth = 72, Gap = 4;
    const DrawingGuard font = g.PushFontSize(10);
    g.SetColor(Palette::Ink);
    g.DrawStringInBox(name, x, y, TextRoom - NoteWidth - Gap, Anchor::LeftTop);
    g.SetColor(noteColor);
    g.DrawStringInBox(note, x + TextRoom - NoteWidth - 1, y, NoteWidth, Anchor::Right);
}

/// How often it comes, over its picture.
void DrawTimetable(Graphics2D& g, int x, int y, const TrainFormation& formation, int frames) {
    // Shown for frames 0 to 19, hidden for 20 to 39, and so on. It comes before the line is looked
    // up, so the bonus also blinks at a platform that has no line.
    if (formation.IsUniformLong() && frames / UniformBlinkFrames % 2 == 0)
        DrawInterfacePicture(g, x + 36, y + 1, InterfacePicture::UniformBonus, 2);

    const MapSpotDefinition* line = FindLineOf(formation.GetKey());
    if (!line) return;
    const int steps = TrainFleet::DispatchInterval(formation, line);
    // The interval comes in simulation steps and is turned into game time before the lower bound
    // applies.
    const int minutes = std::max(SecondsToMinutes(StepsToGameSeconds(steps)), LeastShownMinutes);
    const DrawingGuard font = g.PushFontSize(9);
    FillRectAlpha(g, Palette::White, {x + 1, y + 48, 70, 11}, 208);
    g.SetColor(Palette::Ink);
    g.DrawStringInBox(FormatLocalizedNumber(Interval, minutes), x + 2, y + 49, 68, Anchor::HCenter);
}

}  // namespace

// Values

TrainValues TrainValues::Of(const CarTypeDefinition& car, Fit fit) {
    return {car.GetSpeed(fit), car.GetCapacity(fit), car.GetPassengerMix(fit)};
}

// The sum starts from the mix of the platform's line, or from zero if there is none, and each car
// adds to it: a line with 2 for some group and cars with 1 and 3 give 6. The fit is looked up for
// each car, so the same train can have other values at another platform.
TrainValues TrainValues::Of(std::span<CarTypeDefinition* const> cars, int zoneKey) {
    GameContext& context = GameContext::Instance();
    TrainValues sum;
    if (const PassengerMix* ofLine = GetZoneDefinitionValue(context.FirstMap(), zoneKey)) sum.mix = *ofLine;
    for (const CarTypeDefinition* car : cars) {
        const TrainValues values = Of(*car, CarTypeFitsZone(context, car->id, zoneKey));
        sum.speed += values.speed;
        sum.capacity += values.capacity;
        AddMix(sum.mix, values.mix);
    }
    return sum;
}

void DrawCarTypeValueLines(Graphics2D& g, int x, int y, const TrainValues& values) {
    const DrawingGuard font = g.PushFontSize(10);
    g.SetColor(Palette::Blue);
    g.DrawString(PowerLabel, x, y);
    g.DrawString(CapacityLabel, x + 80, y);
    g.DrawString(MixLabel, x, y + 18);
    g.SetColor(Palette::Ink);
    g.DrawString(FormatGrouped(values.speed), x + 66, y, Anchor::Right);
    g.DrawString(FormatGrouped(values.capacity), x + 140, y, Anchor::Right);

    // The tag moves right by its own width of 20 after each gender, so the first stands at x + 22
    // and the third at x + 62. Groups without weight keep their place and are shaded, which leaves
    // every group at the same spot on all cards.
    IntRect tag = {x + 22, y + 12, 20, 22};
    for (const PassengerGroup group : MixGroups) {
        for (const Gender gender : AllGenders) {
            const int32_t weight = values.mix[group][gender];
            DrawNumberTag(g, tag.x, tag.y, group, gender, weight);
            if (weight <= 0) ShadeRect(g, tag);
            tag.x += tag.width;
        }
    }
}

void DrawCarTypeValues(Graphics2D& g, int x, int y, const CarTypeDefinition& car, Fit fit) {
    DrawCarTypeValueLines(g, x, y, TrainValues::Of(car, fit));
}

void DrawViewTabs(Graphics2D& g, int x, int y, ValueView view) {
    {
        const DrawingGuard font = g.PushFontSize(9);
        DrawViewTab(g, x, y, Other(view), view);
        // The current tab is drawn last, so that its rim lies over the dimmed neighbour on the
        // shared column.
        DrawViewTab(g, x, y, view, view);
    }
    DrawPadPrompt(g, x - 5, y, PadButton::LeftTrigger);
}

bool ChooseView(ValueView& view) {
    vorel::DeviceCanvas& device = *vorel::DeviceCanvas::GetInstance();
    // Soft3 flips the view either way, while a tab's own key works just when that tab is not in
    // view: in the Car view, Third switches to Train and Secondary does nothing.
    if (!device.keys.KeyPressed(vorel::VirtualKey::Soft3) && !device.keys.KeyPressed(GetTabKey(Other(view))))
        return false;
    view = Other(view);
    return true;
}

void DrawStockCount(Graphics2D& g, const CarTypeDefinition& car, int x, int y, int32_t anchor) {
    const int32_t font = car.GetOwned() > 0 ? DigitFont::Stock : DigitFont::OutOfStock;
    DrawTextBoxDefaultFont(g, u"x" + FormatNumber(car.GetOwned()), font, x, y, anchor);
}

// Warnings

Fit GetFloorFit(const CarTypeDefinition& car, int zoneKey) {
    // One id goes in, so one state comes back, and front() is that car's. The line is left out of
    // the check so that the result speaks for the floor alone.
    return CarTypeStatesForZone(GameContext::Instance(), {&car.id, 1}, zoneKey, {.line = false}).front();
}

// The search stops at the first misfit, so the order of the cars decides which one is reported. A
// train without cars fits.
Fit GetFloorFit(const TrainFormation& formation) {
    for (const CarTypeDefinition* car : formation.GetCarDefinitions())
        if (const Fit fit = GetFloorFit(*car, formation.GetKey()); fit != Fit::Fits) return fit;
    return Fit::Fits;
}

void DrawMisfitMark(Graphics2D& g, int x, int y, Fit fit, int frames) {
    DrawInterfacePicture(g, x, y + Bob(frames), InterfacePicture::Misfit, ToIndex(fit));
}

// Lines

const MapSpotDefinition* FindLineOf(int zoneKey) {
    const GameContext& context = GameContext::Instance();
    const StationZone* platform = context.FirstMap().zones.FindZoneByKey(zoneKey);
    // GetKind is used as an index just after HasLine has confirmed that there is a line. The
    // result points into the table, so callers don't own it.
    return platform && platform->HasLine() ? &context.tables.lines[platform->GetKind()] : nullptr;
}

Text DescribeMostPerTrain(const MapSpotDefinition& line) {
    return FormatLocalizedNumber(MostPerTrain, line.trainCapacityCap);
}

// Cards

Text DescribePlatform(int floor, int zoneKey) {
    const Text floorLabel = FloorLabel(GameContext::Instance().FirstMap(), floor);
    // Keys count from 0 and platforms from 1, so key 1 reads "platform 2".
    return FormatLocalized(PlatformName, floorLabel + u"\t" + FormatNumber(zoneKey + 1));
}

void DrawCarTypeRow(Graphics2D& g, int x, int y, CarTypeDefinition& car) {
    DrawCardGround(g, x, y, CardLook().ground);
    DrawCardCar(g, x, y, car);
    if (car.isNew) DrawInterfacePicture(g, x + 1, y + 1, InterfacePicture::NewMark);
    g.SetColor(Palette::Ink);
    g.DrawStringInBox(car.name, x + TextLeft, y + 6, TextRoom, Anchor::LeftTop);
    DrawCarTypeValues(g, x + TextLeft, y + 21, car);
    // Drawing is what marks a car as seen, so a row that was never scrolled into view stays
    // unmarked. This is why the car is not const here.
    car.wasShown = true;
}

void DrawFormationCard(Graphics2D& g, int x, int y, const TrainFormation* formation, const CardLook& look) {
    // A missing formation has to return here, because everything below reads from it.
    if (!formation) {
        DrawEmptyCard(g, x, y);
        return DrawCardNote(g, x, y, EmptySlot);
    }
    DrawCardTrain(g, x, y, *formation, look);
    DrawCardValues(g, x, y, *formation);
    if (formation->IsUsed()) DrawTimetable(g, x, y, *formation, look.frames);
    DrawTrainHeading(g, x + TextLeft, y + 6, formation->GetName(), formation);
}

void DrawZoneCard(Graphics2D& g, int x, int y, const StationZone& platform, const CardLook& look) {
    const vorel::Ref<TrainFormation> formation =
        GameContext::Instance().formations.FindByKey(platform.GetKey());
    if (formation)
        DrawCardTrain(g, x, y, *formation, look);
    else
        DrawEmptyCard(g, x, y);
    const Text name = DescribePlatform(platform.GetFloor(), platform.GetKey());
    DrawTextColoured(g, name, x + TextLeft, y + 6, Anchor::LeftTop, Palette::Ink);

    // A missing line comes first: a train at such a platform keeps its picture, but the note takes
    // the place of its values.
    if (!platform.HasLine())
        DrawCardNote(g, x, y, NoLine);
    else if (formation)
        DrawCardValues(g, x, y, *formation);
    else
        DrawCardNote(g, x, y, NoTrain);

    // The test for a formation matters when look.marked is null: without it, null would equal null
    // and every platform without a train would be marked.
    const bool isMarked = formation && formation.get() == look.marked;
    // The paling covers the finished card and the mark is drawn after it, so the mark keeps its
    // full colour. With needsLine off, a platform without a line is not paled, as it can be
    // chosen.
    if (isMarked || (look.needsLine && !platform.HasLine())) PaleRect(g, {x, y, CardWidth, CardHeight});
    if (isMarked)
        DrawPackEntryAnchored(
            g, x + 35, y + 31, Sheet::Interface, InterfacePicture::CurrentMark, Anchor::Center);
}

void DrawTrainHeading(Graphics2D& g, int x, int y, const Text& name, const TrainFormation* formation) {
    // A train that is not made yet and one that is not in use read the same: "No platform", in
    // red.
    const bool isPlaced = formation && formation->IsUsed();
    DrawHeadingLine(g,
                    x,
                    y,
                    name,
                    isPlaced ? DescribePlatform(formation->GetFloor(), formation->GetKey()) : NotPlaced,
                    isPlaced ? Palette::Quiet : Palette::Red);
}

void DrawLineHeading(Graphics2D& g, int x, int y, const MapSpotDefinition& line) {
    DrawHeadingLine(g, x, y, line.name, DescribeMostPerTrain(line), Palette::Quiet);
}

}  // namespace game
