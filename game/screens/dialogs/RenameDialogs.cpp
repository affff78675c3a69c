/*
 * Lets the player rename a station or a train through one shared dialog. Each function supplies
 * the present name and a callback that stores the new one; AskForName builds the caption and calls
 * back only if the name has changed.
 */
#include "game/screens/dialogs/RenameDialogs.h"

#include <functional>

#include "game/context/GameContext.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/Formatting.h"
#include "game/screens/dialogs/GameTextEntryDialog.h"
#include "game/simulation/trains/TrainFormation.h"
#include "library/device/canvas/DeviceCanvas.h"

using vorel::Text;

namespace game {
namespace {

constexpr int32_t LongestName = 10;
constexpr Text StationPrompt = u"Name the station", TrainPrompt = u"Name the train";
// Translators: follows the question for a name. Narrow letters take less room, so that more of them fit.
constexpr Text LengthNote = u"(about {0} letters)";

void AskForName(const Text& prompt, const Text& name, std::function<void(const Text&)> store) {
    // Only the hint differs, 5 letters or 10. The dialog's limit is `LongestName` in every
    // language.
    const int32_t letters = IsBaseLanguage() ? LongestName / 2 : LongestName;  // wide ones count twice
    const Text caption = Localize(prompt) + u" " + FormatLocalizedNumber(LengthNote, letters);
    // Owns copies of the old name and the callback, as it may run after AskForName has returned. A
    // null text or an unchanged name stores nothing.
    const auto onEntered = [name, store = std::move(store)](const Text& entered) {
        if (!entered.IsNull() && entered != name) store(entered);
    };
    vorel::MakeRef<GameTextEntryDialog>(caption, name, LongestName)
        ->Begin(*vorel::DeviceCanvas::GetInstance(), onEntered);
}

}  // namespace

void OpenStageRenameDialog(GameContext& context, int32_t stage) {
    // Holds `context` by reference, so the context must outlive the dialog.
    AskForName(StationPrompt, context.stages.GetStageRecordName(stage), [&context, stage](const Text& name) {
        context.stages.SetStageRecordName(stage, name);
        context.saves.StoreProfile();  // at the title, nothing else would
    });
}

void OpenFormationRenameDialog(const vorel::Ref<TrainFormation>& formation) {
    // The weak reference doesn't keep the train alive. If it is gone by the time a name is
    // entered, the name is dropped.
    AskForName(
        TrainPrompt, formation->GetName(), [weak = vorel::Weak<TrainFormation>(formation)](const Text& name) {
            if (const vorel::Ref<TrainFormation> renamed = weak.lock()) renamed->SetName(name);
        });
}

}  // namespace game
