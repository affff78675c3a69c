#pragma once

#include "library/foundation/values/ColorArgb.h"

namespace game {

enum class SnowCover { None, Full };

/// The colours of the hour.
class Sky {
public:
    void UpdateSky(int secondOfDay, SnowCover snow);

    /// What lies in the open is multiplied with it.
    vorel::ColorArgb GetLight() const { return light; }
    /// The same for what lies in the open only in part.
    vorel::ColorArgb GetLight(int percentInTheOpen) const;
    /// People and trains are multiplied with it: a little brighter, so that they stand out at night.
    vorel::ColorArgb GetLightOnFigures() const { return {light.R() + 50, light.G() + 50, light.B() + 30}; }
    vorel::ColorArgb GetBackground() const { return background; }
    /// How bright the lamps are: 0 by day, 255 at night.
    int GetNightAlpha() const { return nightAlpha; }
    /// Whether the light changes in this hour.
    bool IsLightHour() const { return changing; }

private:
    vorel::ColorArgb light = {255, 255, 255}, background = {0, 0, 0};
    int nightAlpha = 0;
    bool changing = false;
};

}  // namespace game
