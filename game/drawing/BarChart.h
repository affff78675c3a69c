#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/maths/Vectors.h"

namespace vorel {
class Graphics2D;
}

namespace game {

/// Up to twelve bars, above and below a line, that grow in one after another.
class BarChart {
public:
    explicit BarChart(std::vector<int32_t> values = {}, vorel::IntPair place = {});

    /// Answers the scale: the value that fills the chart.
    int32_t SetValues(std::vector<int32_t> newValues);
    BarChart& SetSelected(int index);

    BarChart& Restart();
    void Tick();
    void Finish();

    int GrowPercent(int index) const;
    /// When it is fully grown.
    int BarLength(int32_t value) const;

    void DrawAt(vorel::Graphics2D& g, int x, int y) const;

    // Nothing asks for these now

    void Draw(vorel::Graphics2D& g) const { DrawAt(g, place.x, place.y); }

private:
    void DrawBar(vorel::Graphics2D& g, int index, int x, int baseline) const;

    std::vector<int32_t> values;
    int32_t scale = 0;
    int selected = 0;
    vorel::IntPair place;
    int time = 0;  // ticks
};

}  // namespace game
