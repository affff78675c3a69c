#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "library/foundation/text/Text.h"

namespace vorel {

/// Writes a translation file as `ReadTranslationFile` reads it.
class TranslationFileWriter {
public:
    TranslationFileWriter() = default;
    /// Goes on after these lines.
    explicit TranslationFileWriter(const Text& lines) : lines(lines.View()) {}

    void AddDirective(const Text& name, const Text& value) { AddLine(name, value); }
    /// The translations of one record, a line for each.
    void AddRecord(int32_t id, const std::vector<Text>& translations);

    Text ToText() const { return Text(lines); }

private:
    void AddLine(const Text& key, const Text& value);

    std::u16string lines;
};

}  // namespace vorel
