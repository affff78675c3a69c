#pragma once

#include <cstdint>

#include "library/host/WidgetScreen.h"

namespace vorel {

class LibraryMessageWindow;

/// A dark screen with a train on it, while the platform gets ready; then the next screen takes its place. A
/// platform that needs the player's help takes it through the stages that ask.
class PlatformStartScreen : public WidgetScreen {
public:
    static constexpr int32_t Id = 204;

    enum class Stage {
        Loading = 0,
        FadingIn = 1,
        AskingToGoOn = 6,  // without the platform
        TellingOfLoss = 8,
        Finished = 9,
        ExplainingSignIn = 10
    };

    /// `followUp` may be null: then only this screen closes.
    explicit PlatformStartScreen(const Ref<LibraryScreen>& followUp) : WidgetScreen(Id), followUp(followUp) {}

    void SetStage(Stage newStage);
    Stage GetStage() const { return stage; }
    /// The platform tells how many statistics it keeps for the player; -1: it has failed, and none are made.
    static void OnPlatformResult(int32_t count);

    bool OnEnter() override;
    bool OnStep() override;
    void OnDraw(Graphics2D& g) override;

private:
    /// Shows a message once, and returns the answer when it has come; until then that of an open window.
    int32_t AskPlayer(int32_t kind, const Text& text);
    void Finish();

    const Ref<LibraryScreen> followUp;
    Stage stage = Stage::Loading;
    int32_t stepsInStage = 0;
    Ref<LibraryMessageWindow> dialog;  // null: nothing is asked
};

}  // namespace vorel
