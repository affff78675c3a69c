#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <type_traits>

#include "library/foundation/lists/Array.h"

namespace vorel {

/// Builds arrays of arrays.
class ArrayFactory {
public:
    /// One size for each level, from the outside: `NewJaggedArray<Array<Array<int32_t>>>({2, 3})` gives two
    /// arrays of three zeros. The arrays of levels without a size are null; sizes without a level count for
    /// nothing.
    template <typename Nested>
    static Nested NewJaggedArray(std::initializer_list<int32_t> sizes) {
        if (sizes.size() == 0) return nullptr;
        return BuildLevel<Nested>({sizes.begin(), sizes.size()});
    }

private:
    template <typename Level>
    static Level BuildLevel(std::span<const int32_t> sizes) {
        Level level(sizes.front());
        if constexpr (requires { level[0].IsNull(), level[0].Span(); }) {
            if (sizes.size() > 1)
                for (auto& inner : level)
                    inner = BuildLevel<std::remove_reference_t<decltype(inner)>>(sizes.subspan(1));
        }
        return level;
    }
};

}  // namespace vorel
