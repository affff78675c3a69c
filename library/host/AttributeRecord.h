#pragma once

#include <cstdint>
#include <map>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"

namespace vorel {

/// Named values out of one line of text: `name=harbour size=3, title="Old \"Harbour\""`. Spaces, "=" and ","
/// separate. What is asked for and isn't there raises an `Error`.
class AttributeRecord {
public:
    AttributeRecord() = default;
    /// Of several values for a key the last counts; a key at the end has an empty one.
    explicit AttributeRecord(const Text& text);

    bool Has(const Text& key) const { return values.contains(key); }
    Text GetString(const Text& key) const;
    Text GetString(const Text& key, const Text& missing) const { return Has(key) ? GetString(key) : missing; }

    int32_t GetInt(const Text& key) const { return BoxedInt::Parse(GetString(key)); }
    int64_t GetLong(const Text& key) const { return BoxedLong::Parse(GetString(key)); }
    float GetFloat(const Text& key) const { return BoxedFloat::Parse(GetString(key)); }
    // With what stands for a value that is no number
    int32_t GetInt(const Text& key, int32_t other) const { return ParseOr<BoxedInt>(key, other); }
    int64_t GetLongOrZero(const Text& key) const { return ParseOr<BoxedLong>(key, int64_t{0}); }
    float GetFloat(const Text& key, float other) const { return ParseOr<BoxedFloat>(key, other); }

    bool IsEmpty() const { return values.empty(); }
    void Clear() { values.clear(); }

private:
    template <typename Boxed, typename Number>
    Number ParseOr(const Text& key, Number other) const {
        const Text value = GetString(key);
        try {
            return Boxed::Parse(value);
        } catch (const FormatError&) {
            return other;
        }
    }

    std::map<Text, Text> values;
};

}  // namespace vorel
