#include "game/data/messages/DialogTextTemplate.h"

#include "game/data/ids/DialogId.h"
#include "game/data/tables/TokenReader.h"
#include "library/storage/files/TextTools.h"

namespace game {

using vorel::Text;

namespace {

/// The dialogs that speak of the program's controls and rules. Null for the others.
Text FindBuiltInDialog(int dialog) {
    switch (dialog) {
        case DialogId::LookAround:
            return u"Drag the map or use the direction keys to look around. Zoom with the wheel, + "
                   u"and -, or two fingers.";
        case DialogId::AreaFinishedUp1:
            return u"The new area one floor up is ready. Stairs or a lift will take people there.";
        case DialogId::AreaFinishedUp2:
            return u"The new area two floors up is ready. A lift spares everyone the climb.";
        case DialogId::CarCollection:
            return u"Here is every car we know. Projects add more to the collection.";
        case DialogId::FindTheMenu:
            return u"Everything starts from Menu, in the corner. Let's build something for our passengers.";
        case DialogId::MissionStarted:
            return u"The mission is on! Finish it soon: each real day brings new ones.";
        case DialogId::ServicesOrdered:
            return u"Charter trains ordered: {0}. Each will come in its month.";
        case DialogId::ServicesDeclined:
            return u"No charter trains this season, then. I'll ask again in three months.";
        case DialogId::FloorHidden:
            return u"That floor is only out of sight; life there goes on. Its button brings it back.";
        case DialogId::FastSpeed:
            return u"Waiting for something? The speed button in the menu makes the clock run faster.";
        case DialogId::Saving:
            return u"I save every night at one, unless you turn Autosave off.|Save does it at any time.";
        case DialogId::Thanks:
            return u"Thank you for playing {game}. The trains keep running for as long as you like.";
        default:
            return nullptr;
    }
}

}  // namespace

void DialogTextTemplate::Parse(TokenReader& reader) {
    id = reader.NextInt();
    speaker = reader.NextInt();
    text = vorel::TextTools::Join(u"\t", vorel::Array<Text>::Of(reader.NextStringArray()));
    if (const Text builtIn = FindBuiltInDialog(id); !builtIn.IsNull()) text = builtIn;
}

}  // namespace game
