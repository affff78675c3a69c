/*
 * Writes quoted key and value lines, with a record's number on its first line and an empty key on
 * the lines that continue it.
 */
#include "library/text/translation/TranslationFileWriter.h"

#include "library/storage/files/TextTools.h"

namespace vorel {

void TranslationFileWriter::AddRecord(int32_t id, const std::vector<Text>& translations) {
    Text key = u"#" + TextTools::PadNumberLeft(id, 5, u'0');
    for (const Text& translation : translations) {
        AddLine(key, translation.Replace(u"\"", u"\"\""));
        key = u"";
    }
}

void TranslationFileWriter::AddLine(const Text& key, const Text& value) {
    // Put in front, so the text doesn't end in an empty line.
    if (!lines.empty()) lines += u'\n';
    lines += (u"\"" + key + u"\",\"" + value + u"\"").View();
}

}  // namespace vorel
