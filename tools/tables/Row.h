#pragma once

#include <cstdint>
#include <string>
#include <type_traits>
#include <vector>

#include "game/data/scripts/ScriptRows.h"
#include "tools/tables/Record.h"

namespace tables {

using Ints = std::vector<int>;
using Grid = std::vector<Ints>;

/// The game reads 0 as true.
enum class InProfile { Yes = 0, No = 1 };

/// A record in the form that the game's `TokenReader` reads: tabs between the columns, and a count before
/// the elements of each list.
class Row {
public:
    explicit Row(int id) : line(std::to_string(id)) {}

    Row& operator<<(const std::string& text) {
        line += '\t' + text;
        return *this;
    }
    Row& operator<<(int number) { return *this << std::to_string(number); }
    template <typename Enum>
    Row& operator<<(Enum code) requires std::is_enum_v<Enum> {
        return *this << static_cast<int>(code);
    }
    Row& operator<<(Growth growth) { return *this << growth.first << growth.last; }

    template <class Element>
    Row& operator<<(const std::vector<Element>& list) {
        *this << static_cast<int>(list.size());
        for (const Element& element : list) *this << element;
        return *this;
    }

    template <typename Code>
    Row& operator<<(const game::ScriptRow<Code>& row) {
        *this << static_cast<int>(row.operands.size()) + 1 << row.code;
        for (const int operand : row.operands) *this << operand;
        return *this;
    }

    const std::string& GetLine() const { return line; }

private:
    std::string line;
};

using Table = std::vector<Row>;

/// For the columns that the game reads and drops.
constexpr int Unused = 0;
inline const std::string NoText;

}  // namespace tables
