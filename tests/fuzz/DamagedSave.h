#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "game/context/packs/DataFile.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/Saves.h"
#include "game/simulation/Simulation.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/records/TypedRecord.h"
#include "tests/saves/KeptGame.h"

// A save is far too long to be a fuzzer's input. The input is a list of blows that are dealt to a sound one.

namespace game {

/// Ten bytes of the input.
struct Blow {
    enum Kind { SetByte, SetNumber, SetSmallNumber, AddToNumber, CutOff, KindCount };
    static constexpr size_t Size = 10;

    explicit Blow(std::span<const uint8_t> stored)
        : block(stored[0]),
          kind(static_cast<Kind>(stored[1] % KindCount)),
          offset(NumberAt(stored.subspan(2))),
          value(NumberAt(stored.subspan(6))) {}

    void DealTo(vorel::Bytes& bytes) const {
        const int32_t length = bytes.Length();
        if (length == 0) return;
        const int32_t place = (offset % length + length) % length;
        const std::span<uint8_t> rest(bytes.begin() + place, bytes.end());
        const auto small = static_cast<int8_t>(value);

        if (kind == CutOff)
            bytes = vorel::Bytes::Of({bytes.begin(), static_cast<size_t>(place)});
        else if (kind == SetByte || rest.size() < sizeof(int32_t))
            rest[0] = static_cast<uint8_t>(value);
        else
            PutNumber(rest,
                      kind == SetNumber        ? value
                      : kind == SetSmallNumber ? small
                                               : NumberAt(rest) + small);
    }

    int block;  // beyond the last: the record as a whole
    Kind kind;
    int32_t offset;  // below 0: from the end
    int32_t value;

private:
    static int32_t NumberAt(std::span<const uint8_t> bytes) {
        return bytes[0] << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3];
    }
    static void PutNumber(std::span<uint8_t> bytes, int32_t number) {
        for (size_t i = 0; i < sizeof number; ++i) bytes[i] = static_cast<uint8_t>(number >> (24 - 8 * i));
    }
};

/// The bytes of a record after the blows.
inline vorel::Bytes Damage(const vorel::TypedRecord& record, std::span<const uint8_t> input) {
    const vorel::Array<vorel::Bytes>& blocks = record.ByteArrays();
    std::vector<Blow> atWhole;
    for (; input.size() >= Blow::Size; input = input.subspan(Blow::Size)) {
        const Blow blow(input);
        if (blow.block < blocks.Length())
            blow.DealTo(blocks[blow.block]);
        else
            atWhole.push_back(blow);
    }
    vorel::Bytes bytes = record.ToBytes();
    for (const Blow& blow : atWhole) blow.DealTo(bytes);
    return bytes;
}

/// The kept game, and its two files from behind their checksums.
struct SoundSave : KeptGame {
    /// Bytes are refused with an error, or else make a game that can be played for a day, saved and loaded.
    void Try(const vorel::Bytes& triedProfile, const vorel::Bytes& triedStation) {
        try {
            context.saves.LoadProfile(triedProfile);
            context.saves.LoadGame(Stage, triedStation);
        } catch (const vorel::Error&) {
            return;
        }
        game.Step(100);
        for (int hour = 0; hour < HoursPerDay; ++hour) {
            context.simulation.AdvanceClock(SecondsPerHour);
            game.Step();
        }
        game.SaveAndReload();
        game.ForgetShown();
    }

    const vorel::Bytes profile = Read(SaveFiles::OfProfile()), station = Read(SaveFiles::OfStage(Stage));

private:
    static vorel::Bytes Read(const SaveFiles& files) {
        return vorel::SaveDataFile::LoadData(SaveFileKind, files.GetMainFile());
    }
};

}  // namespace game
