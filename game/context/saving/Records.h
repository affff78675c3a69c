#pragma once

#include <cstdint>
#include <utility>

#include "game/context/saving/RecordSlots.h"
#include "library/storage/records/TypedRecord.h"

// Keep no reference to a slot, and no `StageSummary`: loading replaces the arrays.

namespace game {

/// What the profile knows of one station without loading it.
class StageSummary {
public:
    // In `SaveDate`
    static constexpr int32_t NeverSaved = -1;
    static constexpr int32_t SavedElsewhere = 1;  // or on the very first day

    explicit StageSummary(vorel::TypedRecord& stored) : stored(stored) {}

    int32_t& operator[](StageInt slot) const { return stored.Ints()[static_cast<int>(slot)]; }
    vorel::Text& operator[](StageText slot) const { return stored.Texts()[static_cast<int>(slot)]; }
    vorel::Bytes& operator[](StageBlock slot) const { return stored.ByteArrays()[static_cast<int>(slot)]; }

    /// Takes in a station that was saved with another profile. What that had unlocked follows as it is
    /// entered.
    void Adopt(const vorel::Bytes& station) const;
    /// Notes that the profile and these bytes are saved as one.
    void NoteSave(const vorel::Bytes& station) const;
    bool WasSavedWith(const vorel::Bytes& station) const;

private:
    vorel::TypedRecord& stored;
};

/// The stored values that all stations share, by name.
class Profile {
public:
    // These raise an error until a record is installed.
    int32_t& operator[](ProfileInt slot) const { return Stored().Ints()[static_cast<int>(slot)]; }
    int64_t& operator[](ProfileLong slot) const { return Stored().Longs()[static_cast<int>(slot)]; }
    vorel::Text& operator[](ProfileText slot) const { return Stored().Texts()[static_cast<int>(slot)]; }
    vorel::Bytes& operator[](ProfileBlock slot) const {
        return Stored().ByteArrays()[static_cast<int>(slot)];
    }
    StageSummary GetStage(int stage) const { return StageSummary(*Stored().Records()[stage]); }

    bool IsLoaded() const { return stored != nullptr; }
    /// Whether a game was saved with it.
    bool HasPlay() const { return (*this)[ProfileBlock::Objects].Length() > 0; }
    static vorel::Ref<vorel::TypedRecord> MakeFresh();  // with the start values
    /// Raises an error when the bytes are no profile.
    static vorel::Ref<vorel::TypedRecord> Parse(const vorel::Bytes& bytes);
    void Install(vorel::Ref<vorel::TypedRecord> record) { stored = std::move(record); }
    const vorel::Ref<vorel::TypedRecord>& GetRecord() const { return stored; }  // null: none yet

private:
    vorel::TypedRecord& Stored() const {
        if (!stored) RaiseMissing();
        return *stored;
    }
    [[noreturn]] static void RaiseMissing();

    vorel::Ref<vorel::TypedRecord> stored;
};

/// The stored values of the running game, by name.
class GameRecord {
public:
    // These raise an error while no game runs.
    int32_t& operator[](GameInt slot) const { return Stored().Ints()[static_cast<int>(slot)]; }
    vorel::Text& operator[](GameText slot) const { return Stored().Texts()[static_cast<int>(slot)]; }
    vorel::Bytes& operator[](GameBlock slot) const { return Stored().ByteArrays()[static_cast<int>(slot)]; }

    void SetGameFlags(GameFlag flag) const { (*this)[GameInt::Flags] |= static_cast<int32_t>(flag); }
    /// Whether it was set; it no longer is.
    bool TakeGameFlag(GameFlag flag) const {
        const bool wasSet = HasGameFlags(flag);
        (*this)[GameInt::Flags] &= ~static_cast<int32_t>(flag);
        return wasSet;
    }
    bool HasGameFlags(GameFlag flag) const { return (*this)[GameInt::Flags] & static_cast<int32_t>(flag); }

    bool IsRunning() const { return stored != nullptr; }
    static vorel::Ref<vorel::TypedRecord> MakeFresh();  // with the start values
    /// Raises an error when the bytes are no saved game.
    static vorel::Ref<vorel::TypedRecord> Parse(const vorel::Bytes& bytes);
    void Install(vorel::Ref<vorel::TypedRecord> record) { stored = std::move(record); }
    const vorel::Ref<vorel::TypedRecord>& GetRecord() const { return stored; }  // null: no game runs

private:
    vorel::TypedRecord& Stored() const {
        if (!stored) RaiseMissing();
        return *stored;
    }
    [[noreturn]] static void RaiseMissing();

    vorel::Ref<vorel::TypedRecord> stored;
};

// Null bytes are neither
bool IsProfile(const vorel::Bytes& bytes);
bool IsSavedGame(const vorel::Bytes& bytes);

}  // namespace game
