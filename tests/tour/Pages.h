#pragma once

#include <cstdint>

#include "library/foundation/Ref.h"
#include "library/presentation/TextBox.h"
#include "tests/tour/TourScreen.h"

namespace vorel {
class ImagePack;
}

namespace tour {

class Sounds;

/// A text that writes itself.
class LetterScreen : public TourScreen {
public:
    static constexpr int32_t Id = 2;

    explicit LetterScreen(const vorel::Text& station);

private:
    bool OnEnter() override;
    bool OnStep() override;
    void OnDraw(vorel::Graphics2D& g) override;

    const vorel::Text station;
    vorel::TextBox letter{true, true};
};

/// Animations, which the player can turn around.
class FigureScreen : public TourScreen {
public:
    static constexpr int32_t Id = 3;

    explicit FigureScreen(vorel::Ref<vorel::ImagePack> pictures);

private:
    bool OnEnter() override;
    bool OnStep() override;
    void OnDraw(vorel::Graphics2D& g) override;

    const vorel::Ref<vorel::ImagePack> pictures;
    int32_t frame = 0;
    uint32_t mirrored = 0;  // a bit for each
};

/// The volumes, and buttons that play the sounds of the game.
class SoundScreen : public TourScreen {
public:
    static constexpr int32_t Id = 4;

    explicit SoundScreen(Sounds& sounds) : TourScreen(Id), sounds(sounds) {}

private:
    bool OnEnter() override;
    bool OnStep() override;
    void OnDraw(vorel::Graphics2D& g) override;
    void SetWidgetValue(int32_t group, int32_t index) override;

    void DrawVolume(vorel::Graphics2D& g, int32_t channel, const vorel::IntRect& row) const;

    Sounds& sounds;
};

}  // namespace tour
