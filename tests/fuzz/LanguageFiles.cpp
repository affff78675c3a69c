/*
 * Splits the input at its first zero byte into a table of texts and a translation file, and hands
 * them to the parsers of the language code. Each group of calls has a Try of its own, so an Error
 * in one doesn't keep the next from running.
 */
#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "library/foundation/values/Error.h"
#include "library/text/languages/LanguageTable.h"
#include "library/text/languages/TextResources.h"
#include "library/text/translation/TranslationFiles.h"

using namespace vorel;

namespace {

template <typename Read>
void Try(Read read) {
    try {
        read();
    } catch (const Error&) {
    }
}

}  // namespace

/// A zero byte ends the table of texts, and the translation file follows. Each also serves as other files.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const uint8_t* const end = data + size;
    const uint8_t* const split = std::find(data, end, 0);
    const Bytes texts = Bytes::Of({data, split});
    // Without a zero byte the translations are empty and the texts get everything; otherwise the
    // zero itself belongs to neither half.
    const Bytes translations = Bytes::Of({split == end ? end : split + 1, end});
    Try([&] {
        const TextTable table = ReadTextTable(texts);
        LanguageProperties properties;
        // Works on the records that the table of texts has just filled, and the formulas are
        // expanded only after both were read.
        ReadTranslationFile(translations, table.records, properties);
        ExpandFormulas(table.records);
    });
    Try([&] { ParseTranslationRecords(DecodeTranslationFile(translations)); });
    Try([&] { TextResources::ReadLanguageFileInfo(translations); });
    Try([&] {
        LanguageTable table;
        table.Parse(texts);
        table.Resolve(u"de-DE");
    });
    return 0;
}
