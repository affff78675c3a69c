#include "tools/SourceFile.h"

#include "library/foundation/values/Error.h"
#include "library/storage/files/TextTools.h"

using vorel::Text;

std::filesystem::path SourceFile::PackFolder() const {
    std::filesystem::path folder = path;
    for ([[maybe_unused]] const auto& part : std::filesystem::path(name)) folder = folder.parent_path();
    return folder;
}

void SourceFile::Refuse(int line, const std::string& fault) const {
    throw vorel::FormatError(path.string() + (line > 0 ? ":" + std::to_string(line) : "") + ": " + fault);
}

void CheckName(const SourceFile& source, const std::string& name) {
    const Text text = Text::FromUtf8(name);
    if (text.ToUtf8() != name) source.Refuse(0, "its name is not UTF-8");
    if (text.Contains(u"\\")) source.Refuse(0, "the game takes the \\ in its name for a /");
    if (text.EndsWith(u"scrambled")) source.Refuse(0, "the game would unscramble what has such a name");
    // The game looks for trimmed parts.
    if (vorel::TextTools::Join(u"/", vorel::TextTools::SplitText(text, u"/")) != text)
        source.Refuse(0, "there is white space at an end of its name");
}
