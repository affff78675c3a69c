#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

struct CharacterDefinition;
struct ProjectDefinition;
struct RewardDefinition;

/// An entry of the notice list: a finished project, a delay, a letter, a gift.
struct RewardEntry {
    const RewardDefinition& GetDefinition() const;
    CharacterDefinition& GetCharacterDefinition() const;
    ProjectDefinition* GetProjectDefinition() const;  // null: it is about none

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);
    bool NamesExistingRecords() const;

    int32_t year = 0, month = 0;  // of its making, from 0
    int32_t rewardIndex = 0;      // in `notices`
    int32_t characterIndex = 0;
    int32_t projectIndex = -1;
    vorel::Text text = {};  // may be null
    bool seen = false;
    bool granted = false;
};

}  // namespace game
