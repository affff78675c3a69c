#pragma once

#include "game/windows/GameWindow.h"

namespace game {

class GridMap;

enum class FloorListMode {
    Open,  // a closed floor next to an open one, to buy it
    Pick,  // an open floor, for the opener
};

/// The floors of the station, from the top down.
class FloorListWindow : public GameWindow {
public:
    static constexpr int32_t Picked = 0, NonePicked = 1;  // the answers of `FloorListMode::Pick`

    explicit FloorListWindow(FloorListMode mode);

    int GetChosenFloor() const { return GetFloorOfRow(cursor); }

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    int GetFloorOfRow(int row) const { return floorCount - 1 - row; }
    bool CanBeChosen(int floor) const;
    bool HasNothingToOpen() const;
    void Choose();

    void DrawRow(vorel::Graphics2D& g, int row) const;
    void DrawFooter(vorel::Graphics2D& g) const;
    vorel::Text DescribeChoice() const;

    const FloorListMode mode;
    const GridMap& map;
    const int floorCount;
};

vorel::Ref<FloorListWindow> CreateFloorList(FloorListMode mode);

}  // namespace game
