#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "game/field/editing/EditMode.h"
#include "game/map/zones/AreaWorkRecord.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/building/PlaceSearch.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class DeviceCanvas;
}

namespace game {

class FieldScreen;
class GameContext;
class GameWindow;
struct GoodsDefinition;
class MapCell;
class MapZone;
struct ObjectDefinition;
class RatedMapObject;
struct ZoneRecord;
enum class Request : int32_t;

/// What the player does to the map: the edit mode, what is being placed, and the question that is open. The
/// deeds themselves are those of `Building.h`.
class Editor {
public:
    static constexpr int AimHeight = 12;  // the cursor aims at the plane of platforms and halls

    Editor(FieldScreen& field, GameContext& context, vorel::DeviceCanvas& device)
        : field(field), context(context), device(device) {}

    // Modes
    EditMode GetMode() const { return mode; }
    void SetEditMode(EditMode newMode);
    /// Ends the mode. A view that went to a new area comes back.
    void GiveUp();
    void BeginPlacement(int definitionId);
    void BeginRemove();
    void BeginInspect(InspectTarget target);
    void BeginCellEdit(int areaKey, int floor, Opens newOpens);
    void BeginItemUse(GoodsDefinition& goods);
    /// Picks up what stands on the cell.
    void BeginMove(const MapCell& cell);

    /// One step of any mode but `Play`. True: the step ends here.
    bool Step();
    /// Since the mode began; what loops on the map goes by it.
    int32_t GetStepCounter() const { return stepCounter; }
    void CountStep();

    // The cell at a point: that of the highest floor which is shown and has one there
    MapCell* CellAtMapPoint(vorel::IntPair point, LandForSale land = LandForSale::Ignored) const;
    MapCell* GetCursorCell(LandForSale land = LandForSale::Ignored) const;
    /// The corner of that cell's box on the map. Beside all floors, it is where the ground floor would go on.
    vorel::IntPair GetCursorCellPoint() const;

    // What is being placed
    Placement GetPlacement() const;
    const ObjectDefinition& GetPlacedDefinition() const;
    /// Of its animation, as it would stand there.
    int GetPictureTime() const;
    /// From the chosen corner towards the cursor; none before there is a corner.
    std::vector<MapCell*> GetLineCells() const;
    /// Whether the object would cover that place, on whichever floor.
    bool IsInPlacementFootprint(const MapCell& cell) const;
    /// Where it could stand, while it doesn't fit where it is. Null: nowhere, or it fits.
    const PossiblePlace* FindBetterPlace() const { return betterPlace ? &*betterPlace : nullptr; }
    /// Takes it to the cell; or to the better place, if the cell is one of those shown there.
    void CarryTo(const MapCell& cell);
    bool IsGhostShown() const;
    void AdvanceBlink();

    // Trains, passengers and objects can be hidden so that the cursor's surroundings are seen
    bool IsSeeThroughOn() const { return seeThrough; }
    bool SeesThrough() const { return seeThrough && IsBuilding(mode); }
    void ToggleSeeThrough() { seeThrough = !seeThrough; }

    // Floor choice
    bool HasFloorChoice() const;
    void LeaveFloorChoice() { SetEditMode(previousMode); }
    void MoveFloorChoice();  // by the keys
    int GetChosenFloor() const { return floorChoices.at(floorChoiceIndex); }

    // Land, in EditorLand.cpp
    InspectTarget GetInspectTarget() const { return inspectTarget; }
    enum class Approach { AtOnce, PanFirst };
    /// Offers the extension or the area that the cell lies in, if it is for sale. True: it is.
    bool OfferLandAt(const MapCell& cell, Approach approach);
    /// The area of `EditMode::CellEdit`; null: none.
    const ZoneRecord* FindEditedArea() const;
    /// On the last area of the ground floor the track can only lie behind the platform.
    bool IsTrackSideFixed() const;
    int GetTrackSide() const { return trackSide; }
    /// Shows the area laid out so.
    void ChooseTrackSide(int side);
    void MoveTrackSide();  // by the keys, once a frame: two steps would turn it back

    // Questions, in EditorQuestions.cpp
    void AskPauseMission();
    void AskFinishWork(const AreaWorkRecord& work);
    bool IsAsking() const { return question != nullptr; }
    /// Acts on the answer, once the question has closed. True: the step ends here.
    bool TakeAnswer();

private:
    using Deed = std::function<void(Editor&)>;

    /// What the answer to "where would it fit" depends on.
    struct Lookout {
        const MapCell* cell = nullptr;
        int definitionId = 0, rotation = 0;
        uint32_t mapRevision = 0;

        friend bool operator==(const Lookout&, const Lookout&) = default;
    };

    // Editor.cpp
    void AimAt(const MapCell& cell);
    vorel::IntPair GetPlaceOnGround() const;  // the column and row at the cursor
    void LeaveMode();
    void EnterFloorChoice();
    void SetModeCommandLabels();
    bool IsUsable(const MapCell& cell) const;
    bool StepMode();
    enum class Range { Anywhere, BesideCursor };
    std::optional<PossiblePlace> FindPlaceNearCursor(Range range = Range::Anywhere) const;
    void LookForBetterPlace();
    void BeginWhereItFits();
    void WaitWhereItFits();
    void BringIntoSight();
    void TakeTo(const PossiblePlace& place);
    bool StepPlacing();
    void Rotate();
    bool OpenInformation(const ObjectDefinition& definition);
    void ConfirmPlacing(MapCell* cell);
    void Place(MapCell* cell, Pay pay);
    void ChooseLineStart(const MapCell& cell);
    void ShowTarget(MapCell* cell);
    bool StepRemoving();
    bool StepItemUse();
    void UsePendingItem();

    // EditorLand.cpp
    bool StepInspecting();
    bool StepCellEdit();
    bool OfferExtensionAt(const MapCell& cell, Approach approach);
    bool OfferAreaAt(const MapCell& cell, Approach approach);
    int ChooseFirstSide() const;
    void RefreshCellEditHint();
    void EndCellEdit();
    void BuyExtension();
    void BuyArea();
    void Charge(int64_t price, Deed deed);

    // EditorQuestions.cpp
    void Ask(Request request, const vorel::Text& text, int cursor = 0);
    void AskPayInTokens(int64_t coins);
    void AskExtension(const MapZone& zone, const MapCell& cell);
    void AskBuildArea();
    int64_t GetAreaPrice() const;
    void FinishWork();

    FieldScreen& field;
    GameContext& context;
    vorel::DeviceCanvas& device;

    EditMode mode = EditMode::Play;
    EditMode previousMode = EditMode::Play;  // before the floor choice
    int32_t stepCounter = 0;
    bool seeThrough = false;

    int placeDefinitionId = 0;
    int placeRotation = 0;
    int blinkPhase = 0;
    int32_t restsUntil = 0;  // the step: a double click builds only one
    Lookout lastLookout;     // for which `betterPlace` holds
    std::optional<PossiblePlace> betterPlace;
    const MapCell* lineStart = nullptr;
    vorel::Weak<RatedMapObject> movingObject;
    GoodsDefinition* pendingItem = nullptr;

    std::vector<int> floorChoices;  // from the top
    size_t floorChoiceIndex = 0;

    InspectTarget inspectTarget = InspectTarget::Extension;
    int editedAreaKey = -1, editedFloor = 0;
    std::optional<vorel::IntPair> cursorBeforeArea;
    Opens opens = Opens::Area;
    int trackSide = 0;

    vorel::Ref<GameWindow> question;
    AreaWorkRecord askedWork;
    const MapCell* askedCell = nullptr;  // of an extension
};

}  // namespace game
