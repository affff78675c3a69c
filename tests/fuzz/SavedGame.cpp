/*
 * Damages the station record of a kept game as the input says, and tries it with the sound
 * profile.
 */
#include <cstddef>
#include <cstdint>

#include "game/context/saving/Records.h"
#include "tests/fuzz/DamagedSave.h"

using namespace game;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static SoundSave save;
    // The record is parsed anew in each run because Damage changes its blocks in place.
    save.Try(save.profile, Damage(*GameRecord::Parse(save.station), {data, size}));
    return 0;
}
