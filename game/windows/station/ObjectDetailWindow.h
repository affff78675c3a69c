#pragma once

#include <vector>

#include "game/windows/GameWindow.h"
#include "game/windows/station/RatingLines.h"

namespace game {

class MapCell;
struct ObjectDefinition;

/// One object on the map, or only its type. Of a facility it shows the figures and the shelves, which are
/// filled here, and on a second page what makes up its ratings. `cursor` is the shelf.
class ObjectDetailWindow : public GameWindow {
public:
    /// `cell` may be null.
    ObjectDetailWindow(const ObjectDefinition& definition, const MapCell* cell);

private:
    enum Page { Shelves, Sources };
    static constexpr int ShelvesPerRow = 5;

    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnCursorSet() override { Preview(nullptr); }
    bool WheelLeavesList(bool down) const override;

    // ObjectDetailWindow.cpp
    vorel::Ref<RatedMapObject> FindObject() const;  // null: there is none, or it has gone
    bool HasRatings() const;
    int CountShelves() const;
    GoodsDefinition* FindGoodsOn(int shelf) const;
    bool ShowsTenant() const;
    void DescribeRatings();
    void Preview(GoodsDefinition* goods);
    void UpdateRatedObject();
    bool MoveOnShelves();
    bool ScrollSources();
    void ShowOtherPage();
    void ChooseShelf();
    void FillShelf(GoodsDefinition& goods);
    void EmptyShelf();
    void ChangeTenant();
    void PayForChange();
    void OnChangePaid();

    // ObjectDetailDrawing.cpp
    void DrawPicture(vorel::Graphics2D& g, int width) const;
    vorel::Text GetPictureCaption() const;
    void DrawPictureMarks(vorel::Graphics2D& g) const;
    void DrawPlainObject(vorel::Graphics2D& g) const;
    void DrawFigures(vorel::Graphics2D& g) const;
    void DrawShelvesPage(vorel::Graphics2D& g) const;
    void DrawShelf(vorel::Graphics2D& g, int shelf) const;
    void DrawLevelNote(vorel::Graphics2D& g) const;
    void DrawSourcesPage(vorel::Graphics2D& g) const;
    void DrawSourceRow(vorel::Graphics2D& g, int row, int x, int y) const;
    void DrawPageControls(vorel::Graphics2D& g) const;

    const ObjectDefinition& definition;
    const vorel::Weak<RatedMapObject> object;
    const vorel::Text floorLabel;  // empty without a cell
    std::vector<RatingSource> sources;
    std::vector<RatingGain> shelfGains, previewGains;
    GoodsDefinition* previewed = nullptr;  // on the shelf at the cursor
};

vorel::Ref<ObjectDetailWindow> CreateObjectDetailForCell(const MapCell& cell);
vorel::Ref<ObjectDetailWindow> CreateObjectDetailForDefinition(const ObjectDefinition& definition);
/// For an object that stands on the map.
vorel::Ref<ObjectDetailWindow> CreateObjectDetailFromHolder(const RatedMapObject& holder);

}  // namespace game
