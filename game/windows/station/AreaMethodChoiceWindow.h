#pragma once

#include "game/simulation/building/Building.h"
#include "game/windows/GameWindow.h"

namespace game {

class MapCell;

/// What a closed area is to become: a platform, which is laid out on the map next, or a hall.
class AreaMethodChoiceWindow : public GameWindow {
public:
    AreaMethodChoiceWindow(int floor, int areaKey, Opens opens);

private:
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    int64_t GetPrice() const;
    void LayOutPlatform();
    void PayForHall();
    void BuildHall();
    void DrawOption(vorel::Graphics2D& g, int option) const;

    const int floor, areaKey;
    const Opens opens;
};

vorel::Ref<AreaMethodChoiceWindow> CreateAreaMethodChoice(int floor, int areaKey, Opens opens);
/// For the closed area that the cell lies in.
vorel::Ref<AreaMethodChoiceWindow> CreateAreaMethodChoiceForCell(const MapCell& cell);

}  // namespace game
