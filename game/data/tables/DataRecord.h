#pragma once

#include <cstdint>

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

class GameContext;
class TokenReader;

/// One line of a table: its columns, and what play has made of it. Texts are kept untranslated.
struct DataRecord {
    virtual ~DataRecord() = default;

    virtual void Parse(TokenReader& reader) = 0;

    /// For a new game. What the profile keeps is read back afterwards.
    virtual void Reset() {}
    virtual void AfterProfileRead() {}

    virtual void WriteGameState(vorel::OutputStream&) const {}
    virtual void ReadGameState(vorel::InputStream&) {}
    virtual void WriteProfileState(vorel::OutputStream&) const {}
    virtual void ReadProfileState(vorel::InputStream&) {}

    GameContext* context = nullptr;  // whose tables hold it
    int32_t id = -1;
    bool isNew = false;     // lists mark it
    bool wasShown = false;  // a list has drawn it, so its mark can go
};

/// A record with a column of flags.
template <typename Flag>
struct FlaggedRecord : DataRecord {
    bool HasFlag(Flag flag) const { return (flags & static_cast<int32_t>(flag)) != 0; }

    int32_t flags = 0;
};

}  // namespace game
