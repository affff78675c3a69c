#pragma once

#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

class RatedMapObject;

/// All facilities of the station, a page for each floor that has any.
class FacilitiesByFloorWindow : public GameWindow {
public:
    FacilitiesByFloorWindow();

private:
    struct Page {
        int floor;
        std::vector<vorel::Weak<RatedMapObject>> facilities;
    };

    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void FillPages();
    int CountRows() const;
    vorel::Ref<RatedMapObject> FindFacility(int row) const;  // null: there is none, or it has gone
    void DrawFacilityRow(vorel::Graphics2D& g, const RatedMapObject& facility, int x, int y) const;

    std::vector<Page> pages;  // from the lowest floor up
    bool showsRent = false;   // else visits and shelves
};

}  // namespace game
