#pragma once

#include "game/context/saving/StageRecords.h"
#include "game/windows/GameWindow.h"

namespace vorel {
class ImagePack;
}

namespace game {

/// Sums up the year and scores it. The ranking follows.
class YearEndWindow : public GameWindow {
public:
    explicit YearEndWindow(const YearFigures& figures) : GameWindow(WindowKind::YearEnd), figures(figures) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void DrawSheet(vorel::Graphics2D& g) const;
    void DrawRegulars(vorel::Graphics2D& g) const;

    const YearFigures figures;
    YearScore score{};
    vorel::Ref<vorel::ImagePack> scenes;
};

vorel::Ref<YearEndWindow> CreateYearEndWindow(const YearFigures& figures);

}  // namespace game
