/*
 * Packs bytes with Huffman codes and unpacks them again. Compress counts the bytes, builds a tree
 * from the counts, derives the codes from it and writes bit count, tree and codes. Decompress
 * checks the bit count against the data and leaves the rest to a Decoder, which rebuilds the tree
 * and then walks it, through a lookup table when there is much to read. WriteTree, CountTreeBits
 * and ReadTree have to agree on the form of the tree, and CodeWriter and BitReader on the order of
 * bits.
 */
#include "library/storage/packing/HuffmanCodec.h"

#include <algorithm>
#include <array>
#include <limits>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "engine/program/Clock.h"
#include "library/foundation/lists/GrowableArray.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/EndianBytes.h"
#include "library/foundation/values/Error.h"

namespace vorel {

namespace {

// A stream is the number of its bits in four bytes, then the tree, then the codes of all bytes. Bits fill
// each byte from the lowest up.
constexpr int32_t HeaderBytes = 4;
// A tree with 256 leaves has 255 inner nodes, so 255 * 2 + 1 = 511 places hold the largest one.
constexpr int MaxInnerNodes = 255;

struct HuffmanNode {
    const HuffmanNode* left = nullptr;   // behind bit 0; null: this is a leaf
    const HuffmanNode* right = nullptr;  // behind bit 1
    int32_t weight = 0;                  // how often the bytes below it occur
    uint8_t symbol = 0;                  // of a leaf
};

using HuffmanNodes = std::array<HuffmanNode, MaxInnerNodes * 2 + 1>;

struct Code {
    uint64_t bits = 0;
    int length = 0;  // below 46, since the weights add up to less than 2^31
};

class CodeWriter {
public:
    explicit CodeWriter(uint8_t* target) : target(target) {}

    void WriteBit(int bit) { Write(static_cast<uint64_t>(bit), 1); }
    void WriteByteBits(uint8_t value) { Write(value, 8); }
    void Write(uint64_t bits, int count) {
        // At most 7 bits wait here from before, and a code adds at most 45, so 64 bits are enough.
        // Bits above count have to be 0, or they would mix with the next code.
        pending |= bits << pendingCount;
        pendingCount += count;
        for (; pendingCount >= 8; pendingCount -= 8, pending >>= 8) *target++ = static_cast<uint8_t>(pending);
    }
    void Finish() {
        if (pendingCount > 0) *target = static_cast<uint8_t>(pending);
    }

private:
    uint8_t* target;
    uint64_t pending = 0;
    int pendingCount = 0;
};

class BitReader {
public:
    BitReader(std::span<const uint8_t> data, int64_t position) : data(data), position(position) {}

    int ReadBit() {
        const size_t byte = static_cast<size_t>(position / 8);
        if (byte >= data.size()) throw IndexError("Huffman data: ends too early");
        return data[byte] >> (position++ % 8) & 1;
    }
    uint8_t ReadByteBits() {
        int value = 0;
        for (int i = 0; i < 8; ++i) value |= ReadBit() << i;
        return static_cast<uint8_t>(value);
    }

    int64_t Position() const { return position; }
    void Skip(int bits) { position += bits; }
    /// At least 57 bits from the position on, of data that still has 64.
    uint64_t Peek() const {
        return EndianBytes::ToUInt64(data.subspan(static_cast<size_t>(position / 8)), std::endian::little) >>
               (position % 8);
    }

private:
    std::span<const uint8_t> data;
    int64_t position;  // in bits
};

/// The places of the lightest node and of the next, the later one where two weigh the same.
std::pair<int32_t, int32_t> FindTwoMinimum(const GrowableArray<const HuffmanNode*>& nodes) {
    const auto find = [&](int32_t except) {
        int32_t best = -1;
        for (int32_t i = 0; i < nodes.Count(); ++i) {
            if (i == except) continue;
            if (best < 0 || nodes.ElementAt(i)->weight <= nodes.ElementAt(best)->weight) best = i;
        }
        return best;
    };
    const int32_t lightest = find(-1);
    return {lightest, find(lightest)};
}

/// Returns the root.
const HuffmanNode* BuildTree(const std::array<int32_t, 256>& counts, HuffmanNodes& nodes) {
    // The nodes point at one another, so the caller's array has to stay in place while the root is
    // used.
    HuffmanNode* next = nodes.data();
    GrowableArray<const HuffmanNode*> open(256);
    for (int symbol = 0; symbol < 256; ++symbol) {
        const int32_t count = counts[static_cast<size_t>(symbol)];
        if (count == 0) continue;
        *next = {nullptr, nullptr, count, static_cast<uint8_t>(symbol)};
        open.Add(next++);
    }
    // A single distinct byte gets an inner node with its leaf on both sides, so that its code has
    // one bit. A lone leaf would have a code of no bits, which the Decoder refuses.
    if (open.Count() == 1) {
        *next = {open.ElementAt(0), open.ElementAt(0), 0, 0};
        return next;
    }
    // With a five times, b twice and c once, b and c join first into a node of weight 3, which
    // then joins a. The root has a on its left and that node on its right, with b left and c right
    // below it. At least one count must be above 0; Compress returns early for empty data.
    while (open.Count() > 1) {
        const auto [lightest, second] = FindTwoMinimum(open);
        const HuffmanNode* left = open.ElementAt(second);
        const HuffmanNode* right = open.ElementAt(lightest);
        *next = {left, right, left->weight + right->weight, 0};
        open.Add(next++);
        open.Remove(left);
        open.Remove(right);
    }
    return open.ElementAt(0);
}

// The branch at the root goes into the lowest bit, since CodeWriter sends that one first. In the
// example of BuildTree, a gets 0, b gets 1 then 0, and c gets 1 then 1.
void AssignCodes(const HuffmanNode& node, Code code, std::array<Code, 256>& codes) {
    if (!node.left) {
        codes[node.symbol] = code;
        return;
    }
    // The left side last: a byte that stands alone is on both, and its code is 0.
    AssignCodes(*node.right, {code.bits | uint64_t{1} << code.length, code.length + 1}, codes);
    AssignCodes(*node.left, {code.bits, code.length + 1}, codes);
}

int CountTreeBits(const HuffmanNode& node) {
    // A leaf takes a 1 and its 8 bits; an inner node takes a 0 in front of each of its two sides.
    return node.left ? 2 + CountTreeBits(*node.left) + CountTreeBits(*node.right) : 9;
}

void WriteTree(const HuffmanNode& node, CodeWriter& writer) {
    if (!node.left) {
        writer.WriteBit(1);
        writer.WriteByteBits(node.symbol);
        return;
    }
    writer.WriteBit(0);
    WriteTree(*node.left, writer);
    writer.WriteBit(0);
    WriteTree(*node.right, writer);
}

/// Reads the tree in front of the codes, and then the codes.
class Decoder {
public:
    Decoder(std::span<const uint8_t> data, int64_t end) : reader(data, HeaderBytes * 8), end(end) {
        root = ReadTree(0);
        // A root without branches would make shortestCode 0, by which ReadCodes divides.
        if (!root->left) throw FormatError("Huffman data: a tree without codes");
    }

    Bytes ReadCodes() {
        const int64_t bits = end - reader.Position();
        if (bits <= 0) return Bytes(0);

        // Filled in steps of four bytes, of which only some may count.
        const auto buffer =
            std::make_unique_for_overwrite<uint8_t[]>(static_cast<size_t>(bits / shortestCode + 4));
        // No code is shorter than shortestCode, so 100 bits with a shortest code of 3 give at most
        // 33 bytes; the 4 more leave room for the last step of the table.
        uint8_t* target = buffer.get();
        if (bits >= BitsWorthATable) target = ReadByTable(target);
        while (reader.Position() < end) *target++ = ReadSymbol();
        return Bytes::Of({buffer.get(), target});
    }

private:
    static constexpr int TableBits = 11;
    static constexpr int64_t BitsWorthATable = 1 << 14;

    /// The whole codes at the start of some bits.
    struct alignas(8) Step {
        std::array<uint8_t, 4> symbols;
        uint8_t count;  // 0: the first code is longer than the bits, or wrong
        uint8_t bits;   // of these codes together
    };

    const HuffmanNode* ReadTree(int depth) {
        HuffmanNode& node = nodes[static_cast<size_t>(nodeCount++)];
        if (reader.ReadBit() == 1) {
            node.symbol = reader.ReadByteBits();
            shortestCode = std::min(shortestCode, depth);
            return &node;
        }
        // This many hold all bytes. It also limits the depth, and with it the recursion.
        if (++innerCount > MaxInnerNodes) throw FormatError("Huffman data: the tree is too large");
        node.left = ReadTree(depth + 1);
        // A 1 here means that there is no right side. The pointer stays null, and a code that
        // leads there raises an error.
        if (reader.ReadBit() == 0) node.right = ReadTree(depth + 1);
        return &node;
    }

    uint8_t ReadSymbol() {
        const HuffmanNode* node = root;
        while (node->left) {
            // The reader knows only where the data ends. Without this check it would take the fill
            // bits of the last byte for codes.
            if (reader.Position() == end) throw IndexError("Huffman data: ends inside a code");
            node = reader.ReadBit() == 1 ? node->right : node->left;
            if (!node) throw FormatError("Huffman data: a code that is not in the tree");
        }
        return node->symbol;
    }

    std::vector<Step> MakeTable() const {
        std::vector<Step> table(1 << TableBits);
        // The index is the next 11 bits, the first of them lowest. With the codes a = 0, b = 1
        // then 0, and c = 1 then 1, index 2 gives a, b, a, a and uses 5 bits.
        for (size_t bits = 0; bits < table.size(); ++bits) {
            Step& step = table[bits];
            const HuffmanNode* node = root;
            for (int used = 0; used < TableBits && step.count < step.symbols.size();) {
                node = bits >> used++ & 1 ? node->right : node->left;
                if (!node) break;
                if (node->left) continue;
                step.symbols[step.count++] = node->symbol;
                step.bits = static_cast<uint8_t>(used);
                node = root;
            }
        }
        return table;
    }

    /// Reads until fewer than 64 bits are left.
    uint8_t* ReadByTable(uint8_t* target) {
        const std::vector<Step> table = MakeTable();
        while (reader.Position() + 64 <= end) {
            uint64_t bits = reader.Peek();
            int used = 0;
            bool known = true;
            for (int i = 0; i < 57 / TableBits; ++i) {
                const Step& step = table[bits & (table.size() - 1)];
                // Copies four bytes whatever the count; the next step overwrites those that do not
                // count.
                std::copy_n(step.symbols.begin(), 4, target);
                target += step.count;
                bits >>= step.bits;
                used += step.bits;
                // An entry without a code moves nothing, so the remaining rounds meet it again and
                // known stays false.
                known = step.count > 0;
            }
            reader.Skip(used);
            // Walks the tree for a code longer than 11 bits, and raises the error for one that is
            // not in the tree. Without it the loop would stand still here.
            if (!known) *target++ = ReadSymbol();
        }
        return target;
    }

    BitReader reader;
    int64_t end;
    HuffmanNodes nodes;
    int nodeCount = 0, innerCount = 0;
    int shortestCode = MaxInnerNodes;
    const HuffmanNode* root;
};

void LogTime(const Text& call, int64_t start) {
    if (!GameConfig::LoggingEnabled || !GameConfig::CodecTimingSwitch) return;
    const int64_t milliseconds = (engine::Clock::SteadyNanoseconds() - start) / 1'000'000;
    DebugLog::Log(call + Text::FromUtf8(": " + std::to_string(milliseconds) + " ms"));
}

}  // namespace

Bytes HuffmanCodec::Compress(const Bytes& data) {
    if (data.IsNull() || data.Length() == 0) return data;
    const int64_t start = engine::Clock::SteadyNanoseconds();

    std::array<int32_t, 256> counts{};
    for (const uint8_t byte : data) ++counts[byte];
    HuffmanNodes nodes;
    const HuffmanNode& root = *BuildTree(counts, nodes);
    std::array<Code, 256> codes;
    AssignCodes(root, {}, codes);

    // The count covers the tree and the codes but not the four bytes in front. In the example of
    // BuildTree that is 31 + 11 = 42 bits, so 6 bytes follow the header.
    int64_t bits = CountTreeBits(root);
    for (size_t symbol = 0; symbol < 256; ++symbol) bits += int64_t{counts[symbol]} * codes[symbol].length;
    if (bits > std::numeric_limits<int32_t>::max()) throw Error("Huffman codec: too much data");

    const Bytes result = Bytes::Uninitialized(HeaderBytes + static_cast<int32_t>((bits + 7) / 8));
    EndianBytes::FromInt32Into(static_cast<int32_t>(bits), std::endian::big, result);
    CodeWriter writer(result.begin() + HeaderBytes);
    WriteTree(root, writer);
    for (const uint8_t byte : data) writer.Write(codes[byte].bits, codes[byte].length);
    writer.Finish();

    LogTime(u"Huffman codec, compress", start);
    return result;
}

Bytes HuffmanCodec::Decompress(const Bytes& data) {
    if (data.IsNull() || data.Length() == 0) return data;
    const int64_t start = engine::Clock::SteadyNanoseconds();

    const int64_t end = HeaderBytes * 8 + int64_t{EndianBytes::ToInt32(data, std::endian::big)};
    // ReadByTable compares its position only with end, so end must lie within the data for the 8
    // bytes that Peek takes.
    if (end > int64_t{data.Length()} * 8) throw IndexError("Huffman data: announces more than there is");
    const Bytes result = Decoder(data, end).ReadCodes();

    LogTime(u"Huffman codec, decompress", start);
    return result;
}

}  // namespace vorel
