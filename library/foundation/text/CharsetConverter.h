#pragma once

#include <iconv.h>

#include <string>
#include <string_view>

#include "library/foundation/text/Text.h"

namespace vorel {

/// The C library's converter from one encoding to another. An unknown one raises a `FormatError`.
class CharsetConverter {
public:
    static constexpr const char* Units = "UTF-16LE";  // the texts' own form
    /// In capitals, as the C library knows it. "Shift_JIS" stands for code page 932.
    static std::string EncodingName(const Text& charset);

    CharsetConverter(const std::string& from, const std::string& to);
    ~CharsetConverter() { iconv_close(handle); }
    CharsetConverter(const CharsetConverter&) = delete;
    CharsetConverter& operator=(const CharsetConverter&) = delete;

    /// Takes from `input` what can be converted: what is left begins with a fault.
    void Convert(std::string_view& input, std::string& output);
    /// Writes what ends a text in encodings that shift between character sets.
    void Finish(std::string& output) { Run(nullptr, nullptr, output); }

private:
    void Run(char** position, size_t* left, std::string& output);

    iconv_t handle;
};

}  // namespace vorel
