#pragma once

#include <cstdint>

#include "game/screens/ScreenBase.h"
#include "game/screens/start/BootLoader.h"

namespace vorel {
class ImagePack;
class ImageTexture;
class ThreadJob;
}  // namespace vorel

namespace game {

enum class LoadResult;

/// The first screen: finds the player's profile, shows a train on its way while a worker loads the game, and
/// fades to the title.
class BootScreen : public ScreenBase {
public:
    enum class Phase {
        Blank,  // the player is asked about the profile
        Loading,
        Waiting,  // a moment with the gauge full
        Splash,
        Error,
    };

    BootScreen() : ScreenBase(ScreenId::Boot) {}
    ~BootScreen() override;

    Phase GetPhase() const { return phase; }
    /// The ground of the scenery, as a picture of its own.
    const vorel::Ref<vorel::ImageTexture>& CreateSplashTexture();

private:
    static constexpr int32_t SplashSteps = 40;

    /// Where its layers are, from the left.
    struct Scenery {
        int32_t scroll = 0;
        int32_t train = 26;
        int32_t biplane = -50, skyline = 276, tree = 412, windmill = 473;
    };

    bool Start() override;
    bool Update() override;
    void Draw(vorel::Graphics2D& g) override;
    bool Release() override;

    void LoadProfile();
    void BeginWithoutProfile(LoadResult failure);
    void OfferAnotherTry();
    void OfferToBeginAnew(const vorel::Text& problem);
    void BeginLoading();
    void StopWorker();
    void SetPhase(Phase newPhase);
    void WatchWorker();
    void TellError();
    void EndAfterError();

    // BootScenery.cpp
    void RunDueSteps();
    void StepAnimation();
    void DrawScenery(vorel::Graphics2D& g, vorel::IntPair size) const;
    void DrawStrip(vorel::Graphics2D& g, const vorel::IntRect& band, int32_t row) const;
    void DrawProgress(vorel::Graphics2D& g, int32_t width) const;

    Phase phase = Phase::Blank;
    int32_t phaseSteps = 0, steps = 0;  // of the animation
    int64_t lastStepTime = 0;           // ms since 1970

    vorel::Ref<BootLoader> loader;
    vorel::Ref<vorel::ThreadJob> worker;

    Scenery scenery;
    vorel::Ref<vorel::ImagePack> splashPack;
    vorel::Ref<vorel::ImageTexture> splashTexture;
};

}  // namespace game
