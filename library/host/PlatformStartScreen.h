#pragma once

#include <cstdint>

#include "library/device/screens/WidgetScreen.h"

namespace vorel {

class LibraryMessageWindow;

/// A dark screen with a train on it, while the platform gets ready; then the next screen takes its place. A
/// platform that needs the player's help takes it through the stages that ask.
class PlatformStartScreen : public WidgetScreen {
public:
    static constexpr int32_t Id = 204;

    enum class Stage {
        Loading,
        FadingIn,
        Syncing,
        OfferingSignIn,  // after the sync. Goes on at once unless `Ask` has opened a window, like the next
        SigningIn,
        AskingToGoOn,  // without the platform
        ExplainingSignIn,
        TellingOfLoss,
        AwaitingPlatform,
        Ready,
        CheckingVersion,
        Finished
    };

    /// `followUp` may be null: then only this screen closes.
    explicit PlatformStartScreen(const Ref<LibraryScreen>& followUp) : WidgetScreen(Id), followUp(followUp) {}

    void SetStage(Stage newStage);
    Stage GetStage() const { return stage; }
    /// The platform tells how many statistics it keeps for the player; -1: it has failed, and none are made.
    void OnPlatformResult(int32_t count);
    /// Opens a `LibraryMessageWindow` of this kind, whose answer the stage gets.
    void Ask(int32_t kind, const Text& text);

    bool OnEnter() override;
    bool OnStep() override;
    void OnDraw(Graphics2D& g) override;

private:
    void StepStage();
    Stage GetStageAfter(int32_t answer) const;
    void CheckVersion();
    void AnswerVersion(int32_t answer);
    void Finish();

    const Ref<LibraryScreen> followUp;
    Stage stage = Stage::Loading;
    int32_t stepsInStage = 0;
    bool failureSeen = false;          // only developers are kept from the sync by it
    Ref<LibraryMessageWindow> dialog;  // null: nothing is asked
};

}  // namespace vorel
