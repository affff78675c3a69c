#pragma once

#include <atomic>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <ostream>
#include <string>
#include <string_view>

namespace vorel {

/// An immutable UTF-16 text, cheap to copy, that can be null. Lengths and indexes count code units.
///
/// Literals convert by themselves and cost nothing: `Text name = u"Concourse";`. Joining and comparing take
/// null as it is (joining as empty); every other use of a null text raises `NullError`.
class Text {
public:
    constexpr Text() = default;
    constexpr Text(std::nullptr_t) {}

    template <size_t Size>
    consteval Text(const char16_t (&literal)[Size])
        : units(literal), length(static_cast<int32_t>(Size) - 1) {}

    explicit Text(std::u16string_view view);
    explicit Text(char16_t unit) : Text(std::u16string_view(&unit, 1)) {}

    /// Malformed bytes become U+FFFD.
    static Text FromUtf8(std::string_view bytes);

    constexpr Text(const Text& other) : units(other.units), length(other.length), owner(other.owner) {
        if (owner) Retain();
    }
    constexpr Text(Text&& other) noexcept : units(other.units), length(other.length), owner(other.owner) {
        other.owner = nullptr;
        other.units = nullptr;
        other.length = 0;
    }
    constexpr Text& operator=(Text other) noexcept {
        Swap(other);
        return *this;
    }
    constexpr ~Text() {
        if (owner) Release();
    }

    constexpr bool IsNull() const { return !units; }
    constexpr bool IsNullOrEmpty() const { return length == 0; }
    bool IsEmpty() const { return View().empty(); }
    int32_t Length() const { return static_cast<int32_t>(View().size()); }

    char16_t operator[](int32_t index) const;

    std::u16string_view View() const {
        if (!units) ThrowNull();
        return {units, static_cast<size_t>(length)};
    }
    /// As `View`, but null gives the empty view.
    constexpr std::u16string_view ViewOrEmpty() const { return {units, static_cast<size_t>(length)}; }

    /// Half a surrogate pair becomes U+FFFD.
    std::string ToUtf8() const;

    /// The units from `begin` up to, not including, `end`.
    Text Substring(int32_t begin, int32_t end) const;
    Text Substring(int32_t begin) const { return Substring(begin, Length()); }

    /// The position of the first match at or after `start`, or -1.
    int32_t IndexOf(const Text& part, int32_t start = 0) const;
    int32_t IndexOf(char16_t unit, int32_t start = 0) const;
    int32_t LastIndexOf(const Text& part) const;
    int32_t LastIndexOf(char16_t unit, int32_t start = INT32_MAX) const;  // at or before `start`
    bool Contains(const Text& part) const { return IndexOf(part) >= 0; }
    bool StartsWith(const Text& part) const { return View().starts_with(part.View()); }
    bool EndsWith(const Text& part) const { return View().ends_with(part.View()); }

    /// Every `from`, found from left to right, replaced by `to`.
    Text Replace(const Text& from, const Text& to) const;
    /// Without the white space at both ends.
    Text Trim() const;

    friend Text operator+(const Text& left, const Text& right);
    Text& operator+=(const Text& right) { return *this = *this + right; }

    friend constexpr bool operator==(const Text& left, const Text& right) {
        return left.IsNull() == right.IsNull() && left.ViewOrEmpty() == right.ViewOrEmpty();
    }
    /// For literals that went through a function first, as in the checks of tests.
    template <size_t Size>
    friend constexpr bool operator==(const Text& left, const char16_t (&right)[Size]) {
        return !left.IsNull() && left.ViewOrEmpty() == std::u16string_view(right, Size - 1);
    }
    /// By code units, null first.
    friend constexpr std::strong_ordering operator<=>(const Text& left, const Text& right) {
        if (left.IsNull() || right.IsNull()) return right.IsNull() <=> left.IsNull();
        return left.ViewOrEmpty() <=> right.ViewOrEmpty();
    }

private:
    struct Buffer;

    constexpr void Swap(Text& other) noexcept {
        std::swap(units, other.units);
        std::swap(length, other.length);
        std::swap(owner, other.owner);
    }
    void Retain() const;
    void Release();
    [[noreturn]] static void ThrowNull();

    const char16_t* units = nullptr;  // of a literal, or inside the owner
    int32_t length = 0;
    Buffer* owner = nullptr;  // null for literals
};

/// For messages of tests: the text as UTF-8, or "null".
std::ostream& operator<<(std::ostream& out, const Text& text);

}  // namespace vorel

template <>
struct std::hash<vorel::Text> {
    size_t operator()(const vorel::Text& text) const {
        return std::hash<std::u16string_view>()(text.ViewOrEmpty());
    }
};
