#pragma once

#include <cstdint>

#include "game/data/ids/RecordIds.h"
#include "library/foundation/text/Text.h"

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

class GameContext;
struct CharacterDefinition;
struct ProjectDefinition;
struct RewardDefinition;

/// An entry of the notice list: a finished project, a delay, a letter, a gift.
struct RewardEntry {
    static constexpr vorel::Text AfterHeadline = u"<br><br>";  // in the text of news

    const RewardDefinition& GetDefinition(const GameContext& context) const;
    CharacterDefinition& GetCharacterDefinition(const GameContext& context) const;
    ProjectDefinition* GetProjectDefinition(const GameContext& context) const;  // null: it is about none
    bool IsNews() const { return rewardIndex == NoticeId::News; }

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);
    bool NamesExistingRecords(const GameContext& context) const;

    int32_t year = 0, month = 0;  // of its making, from 0
    int32_t rewardIndex = 0;      // in `notices`
    int32_t characterIndex = 0;
    int32_t projectIndex = -1;
    vorel::Text text = {};  // may be null
    bool seen = false;
    bool granted = false;
};

}  // namespace game
