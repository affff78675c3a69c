/*
 * Keeps the first of equal texts in a set that only grows.
 */
#include "library/storage/names/StringPool.h"

#include <unordered_set>

namespace vorel {

Text StringPool::Intern(const Text& text) {
    static std::unordered_set<Text> pool;
    return text.IsNull() ? text : *pool.insert(text).first;
}

}  // namespace vorel
