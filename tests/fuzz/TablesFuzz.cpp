/*
 * Fills the game's tables from lines of text and then uses what they define: scripts, projects and
 * staff bonuses. The loader asks for one table after another by number, and LinesOf picks the
 * lines for it. If loading throws, the records aren't used at all; once it succeeds, each use is
 * attempted by itself, so an Error in one doesn't hide the others.
 */
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "game/data/projects/ProjectBoard.h"
#include "game/data/scripts/Scripts.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/TextTools.h"
#include "tests/game/data/BareRules.h"

using namespace game;
using vorel::Text;

namespace {

/// Each line of the input begins with a letter that names its table: 'a' is the first.
std::vector<Text> LinesOf(const vorel::Array<Text>& input, int table) {
    std::vector<Text> lines;
    for (const Text& line : input) {
        // For table 2 the line "cxyz" matches, as 'a' + 2 is 'c', and "xyz" is kept. Looking at
        // line[0] relies on the split having removed empty lines.
        if (line[0] == u'a' + table) lines.push_back(line.Substring(1));
    }
    return lines;
}

void Attempt(auto&& action) {
    try {
        action();
    } catch (const vorel::Error&) {
    }
}

/// Sound lines can still name what isn't there: that may raise an error, and nothing worse.
void UseRecords(GameContext& context) {
    for (const EventScript& script : context.tables.scripts) {
        Attempt([&] { context.scripts.IsScriptDue(script.id); });
        Attempt([&] { context.scripts.RunEventScript(script.id); });
    }
    Attempt([&] { context.scripts.ResumeRequests(); });
    Attempt([&] { context.projects.Rebuild(UnlockProjects::Yes); });
    // One attempt for three steps that build on each other: if the slot can't be opened, nothing
    // is started or advanced.
    Attempt([&] {
        context.projects.OpenSlot(0, 0);
        context.projects.StartProject(0, 0);
        context.projects.AdvanceSlots(100'000);
    });
    for (const CharacterBonusDefinition& bonus : context.tables.staffBonuses)
        Attempt([&] { bonus.DescribeTargets(); });
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const Text text = Text::FromUtf8({reinterpret_cast<const char*>(data), size});
    const vorel::Array<Text> input = vorel::TextTools::Split(text, u"\n", {.removeEmpty = true});
    // Made anew for each input, so that no records are left over from the run before.
    BareRules rules;
    Attempt([&] {
        rules.tables.Load([&](int table) { return LinesOf(input, table); });
        UseRecords(rules.context);
    });
    return 0;
}
