#pragma once

#include <array>
#include <vector>

#include "tools/Score.h"

/// Left and right, from -1 to 1.
using StereoSound = std::array<std::vector<float>, 2>;

constexpr int SampleRate = 44100;

/// Plays a score in the room that all our sounds share. Effects come out as loud as each other, and so does
/// music; the end of a loop leads into its beginning.
StereoSound Synthesise(const Score& score);
