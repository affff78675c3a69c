/*
 * Parses images.txt into pictures and finds them again by word. A line may start with a number and
 * a tab; then come the name and, behind commas, options. The constructor first reads all lines and
 * then numbers those that have no number, so lookups meet only numbers from 0 up.
 */
#include "tools/pictures/PictureList.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <iterator>

#include "engine/files/Files.h"
#include "library/foundation/text/Lines.h"

namespace {

/// What stands before the separator. The text goes on behind it.
std::string_view Cut(std::string_view& text, char separator) {
    // "a,b" cut at a comma gives "a" and leaves "b". Without a separator the whole text is the
    // part, and min keeps the removal within the text.
    const std::string_view part = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(part.size() + 1, text.size()));
    return vorel::TrimBlanks(part);
}

bool ReadNumber(std::string_view text, int32_t& number) {
    // True only if the number reaches the end of the text: "12" passes, "12a" and "" do not.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
}

/// An option such as "64x32".
void ReadSize(std::string_view option, PictureList::Picture& picture) {
    int32_t width, height;
    // From "64x32" this takes "64" and leaves "32". Both must be numbers before either is stored,
    // so other options change nothing.
    const std::string_view first = Cut(option, 'x');
    if (!ReadNumber(first, width) || !ReadNumber(option, height)) return;
    picture.width = width;
    picture.height = height;
}

}  // namespace

PictureList::PictureList(const SourceFile& source) {
    const auto bytes = engine::Files::Read(source.PackFolder() / "images.txt");
    if (!bytes) return;

    std::string_view text(reinterpret_cast<const char*>(bytes->data()), bytes->size());
    while (!text.empty()) {
        std::string_view line = Cut(text, '\n');
        // Every line gets an entry, even an empty one, which then takes a number as well.
        Picture& picture = pictures.emplace_back();
        if (line.find('\t') != line.npos) ReadNumber(Cut(line, '\t'), picture.number);
        picture.name = Cut(line, ',');
        while (!line.empty()) ReadSize(Cut(line, ','), picture);
    }
    // Lines without a number take the smallest that is free.
    int32_t next = 0;
    // Runs after all lines are read, so that numbers given further down count as taken. With 0 and
    // 2 given, two lines without a number get 1 and 3. next never has to go back, as a number once
    // taken stays taken.
    for (Picture& picture : pictures) {
        if (picture.number >= 0) continue;
        while (std::ranges::find(pictures, next, &Picture::number) != pictures.end()) ++next;
        picture.number = next;
    }
}

const PictureList::Picture& PictureList::Get(std::string_view word, const SourceFile& source,
                                             int line) const {
    const Picture* found = nullptr;
    // No picture has a negative number by now, so -1 matches none when the word is not a number.
    int32_t number = -1;
    ReadNumber(word, number);
    for (const Picture& picture : pictures) {
        if (picture.number != number && picture.name != word &&
            std::filesystem::path(picture.name).stem() != word)
            continue;
        // The search goes on after a match to notice a second one: "cat" fits both "a/cat.png" and
        // "b/cat.png", and the build ends instead of picking one.
        if (found)
            source.Refuse(line,
                          "\"" + std::string(word) + "\" can be " + found->name + " and " + picture.name);
        found = &picture;
    }
    if (!found) source.Refuse(line, "there is no picture \"" + std::string(word) + "\" in images.txt");
    return *found;
}
