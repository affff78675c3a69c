#include "game/data/messages/HintDefinition.h"

#include "game/data/ids/HintId.h"
#include "game/data/tables/TokenReader.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;
using vorel::Text;

namespace {

/// The hints that speak of the program's controls. Null for the others.
Text FindBuiltInHint(int hint) {
    switch (hint) {
        case HintId::Build:
            return u"Build something: Menu, Build.";
        case HintId::Extend:
            return u"Extend a platform for more room.";
        case HintId::LengthenTrain:
            return u"Add a car: Menu, Manage, Trains.";
        case HintId::StartProject:
            return u"Hire someone and start a project.";
        case HintId::StartMission:
            return u"Start today's mission in the menu.";
        case HintId::StartRush:
            return u"The meter is full: start a rush!";
        case HintId::VisitShop:
            return u"The shop is open. Have a look.";
        case HintId::OpenArea:
            return u"Open a new area for the station.";
        default:
            return nullptr;
    }
}

}  // namespace

void HintDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    text = reader.NextString();
    startConditions = ToScriptRows<Condition>(reader.NextIntArray2());
    endConditions = ToScriptRows<Condition>(reader.NextIntArray2());
    pointer = reader.NextEnum<HintPointer>();
    menuEntry = reader.NextEnum<MenuEntry>();
    if (const Text builtIn = FindBuiltInHint(id); !builtIn.IsNull()) text = builtIn;
}

void HintDefinition::WriteProfileState(vorel::OutputStream& output) const {
    BinarySerializer::WriteValue(output, state);
}

void HintDefinition::ReadProfileState(vorel::InputStream& input) {
    state = BinarySerializer::ReadValue<HintState>(input);
    if (TellsLack()) state = HintState::Waiting;  // it may have had an end when the game was saved
}

}  // namespace game
