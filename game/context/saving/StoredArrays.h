#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "library/foundation/lists/Array.h"

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

// How saves hold lists of numbers. The readers believe no count that the data left can't hold.

namespace game {

using IntRows = std::vector<std::vector<int32_t>>;

/// The number of elements that follow, each at least `elementBytes` long.
int32_t ReadCount(vorel::InputStream& input, int32_t elementBytes = 1);
void WriteCount(vorel::OutputStream& output, size_t count);
/// A number that must lie between two others, both included. `what` names it in the error.
int32_t ReadInRange(vorel::InputStream& input, int32_t least, int32_t most, const char* what);
int32_t CheckRange(int32_t value, int32_t least, int32_t most, const char* what);

// The count, then the elements

void WriteIntArrayBare(vorel::OutputStream& output, std::span<const int32_t> values);
std::vector<int32_t> ReadIntArrayBare(vorel::InputStream& input);
/// Raises an error unless just as many are stored.
void ReadIntArrayBareInto(vorel::InputStream& input, std::span<int32_t> values);
void WriteLongArrayBare(vorel::OutputStream& output, std::span<const int64_t> values);
std::vector<int64_t> ReadLongArrayBare(vorel::InputStream& input);
void WriteJaggedIntArrayBare(vorel::OutputStream& output, const IntRows& rows);
IntRows ReadJaggedIntArrayBare(vorel::InputStream& input);

// Each behind a byte that tells whether there is a list at all

void WriteIntArray(vorel::OutputStream& output, std::optional<std::span<const int32_t>> values);
std::optional<std::vector<int32_t>> ReadIntArray(vorel::InputStream& input);
void WriteJaggedIntArray(vorel::OutputStream& output, const IntRows* rows);
std::optional<IntRows> ReadJaggedIntArray(vorel::InputStream& input);

// A block of its own; a count of -1, or no bytes, for none

vorel::Bytes IntArrayToBytes(std::optional<std::span<const int32_t>> values);
std::optional<std::vector<int32_t>> BytesToIntArray(const vorel::Bytes& block);

// Nothing asks for these now

// Each behind a byte that tells whether there is a list at all
void WriteLongArray(vorel::OutputStream& output, std::optional<std::span<const int64_t>> values);
std::optional<std::vector<int64_t>> ReadLongArray(vorel::InputStream& input);

}  // namespace game
