#include <algorithm>
#include <string_view>

#include "library/foundation/text/Lines.h"
#include "library/foundation/text/Text.h"
#include "tools/Converters.h"

/// The line feed at the end of the file goes: the game would take it for one more line, an empty one.
void ConvertText(const SourceFile& source, PackWriter& pack) {
    std::string_view rest = source.AsText();
    for (int line = 1; !rest.empty(); ++line) {
        const std::string_view text = vorel::TakeLine(rest);
        if (vorel::Text::FromUtf8(text).ToUtf8() != text) source.Refuse(line, "not UTF-8");
        if (text.ends_with('\r'))
            source.Refuse(line, "ends in a carriage return: save it with plain line feeds");
        if (std::any_of(text.begin(), text.end(), [](char c) { return c >= 0 && c < ' ' && c != '\t'; }))
            source.Refuse(line, "holds a control character");
    }

    std::span<const uint8_t> content(source.bytes);
    if (!content.empty() && content.back() == '\n') content = content.first(content.size() - 1);
    pack.Add(source, source.name, content);
}
