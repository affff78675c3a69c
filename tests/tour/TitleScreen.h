#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/Geometry.h"
#include "library/foundation/Ref.h"
#include "tests/tour/Station.h"
#include "tests/tour/TourScreen.h"

namespace vorel {
class SelectionListScreen;
}

namespace tour {

class Sounds;

/// The menu in front of the station. Each entry opens another kind of the library's screens.
class TitleScreen : public TourScreen {
public:
    static constexpr int32_t Id = 1;

    explicit TitleScreen(Sounds& sounds);

private:
    bool OnEnter() override;
    bool OnStep() override;
    void OnDraw(vorel::Graphics2D& g) override;
    bool OnBackKey() override { return false; }
    bool IsTitle() const override { return true; }

    /// Whether the player does anything at all.
    bool IsPlayerActive();

    void CallTrain();
    void ChooseTime();
    void NameStation();
    void ChooseDeveloperMenu();
    /// Calls back once the player has chosen, and only then.
    void Choose(std::vector<vorel::Text> items, int32_t marked, std::function<void(int32_t)> then);

    Sounds& sounds;
    Station station;
    engine::Point pointer;                        // as last seen
    int32_t time = 0;                             // the place in the list of times
    vorel::Ref<vorel::SelectionListScreen> list;  // open, or just answered
    std::function<void(int32_t)> onChosen;
};

}  // namespace tour
