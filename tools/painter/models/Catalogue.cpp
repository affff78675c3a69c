/*
 * Keeps the colours of palettes and the sources of models by name, and sums up in a digest what a
 * set of these names stands for. Reading fills the two maps and complains about a name that is
 * taken. A Lookup passes questions on to the catalogue and gathers the names, which DigestOf can
 * then turn into one digest.
 */
#include "tools/painter/models/Catalogue.h"

#include <charconv>

#include "library/foundation/text/Lines.h"
#include "library/foundation/values/Error.h"

namespace painter {

namespace {

Digest DigestOfLine(const Line& line) {
    Digest digest;
    for (const std::string& word : line.words) digest.Add(word);
    // Children go in as digests of their own, so the result also depends on how the lines are
    // nested.
    for (const Line& child : line.children) digest.Add(DigestOfLine(child));
    return digest;
}

/// Of a rule such as `{ fill: #ff8000 }`.
std::optional<Color> ReadFill(std::string_view rule) {
    constexpr std::string_view Start = "{ fill: #";
    if (!rule.starts_with(Start)) return std::nullopt;
    rule.remove_prefix(Start.size());
    unsigned rgb = 0;
    // Exactly six hex digits are needed: `#fff` stops after three and is no fill. `ff8000` splits
    // into 255, 128 and 0, which gives about 1, 0.5 and 0.
    if (std::from_chars(rule.data(), rule.data() + rule.size(), rgb, 16).ptr - rule.data() != 6)
        return std::nullopt;
    return Color{float(rgb >> 16), float(rgb >> 8 & 255), float(rgb & 255)} * (1.f / 255);
}

}  // namespace

void Catalogue::ReadPalette(const SourceFile& source) {
    std::string_view rest = source.AsText();
    for (int number = 1; !rest.empty(); ++number) {
        std::string_view line = vorel::TakeLine(rest);
        const std::string_view selector = vorel::TakeWord(line);
        const std::optional<Color> color = ReadFill(vorel::TrimBlanks(line));
        // Other lines of the style sheet are passed over without an error.
        if (!selector.starts_with('.') || !color) continue;
        if (!colors.emplace(selector.substr(1), *color).second)
            source.Refuse(number, "there is a colour of this name already");
    }
}

void Catalogue::ReadModels(const SourceFile& source) {
    for (const Line& line : ReadLines(source)) {
        if (line.words.size() < 2 || line.words[0] != "model")
            throw vorel::FormatError(line.place + ": write \"model NAME\", or indent this line below one");
        const auto [other, isNew] = models.emplace(line.words[1], Source{line, DigestOfLine(line)});
        if (!isNew)
            throw vorel::FormatError(line.place + ": this name is taken by " + other->second.line.place);
    }
}

std::optional<Color> Catalogue::FindColor(const std::string& name) const {
    if (const auto found = colors.find(name); found != colors.end()) return found->second;
    const bool isLight = name.ends_with("-light");
    if (!isLight && !name.ends_with("-shade")) return std::nullopt;
    // Endings come off one at a time: without entries of their own, `wall-light-shade` asks for
    // `wall-light` and that for `wall`, whose colour is made paler and then darker.
    const std::optional<Color> base = FindColor(name.substr(0, name.rfind('-')));
    if (!base) return std::nullopt;
    return isLight ? Paler(*base) : Darker(*base);
}

const Line* Catalogue::FindModel(const std::string& name) const {
    const auto found = models.find(name);
    return found == models.end() ? nullptr : &found->second.line;
}

Digest Catalogue::DigestOf(const Names& names) const {
    Digest digest;
    for (const std::string& name : names) {
        digest.Add(name);
        if (const auto found = models.find(name); found != models.end()) digest.Add(found->second.digest);
        if (const std::optional<Color> color = FindColor(name))
            digest.Add(Spell(color->x)).Add(Spell(color->y)).Add(Spell(color->z));
    }
    return digest;
}

std::optional<Color> Lookup::FindColor(const std::string& name) {
    const std::optional<Color> color = catalogue.FindColor(name);
    if (color) used.insert(name);
    return color;
}

const Line* Lookup::FindModel(const std::string& name) {
    // Noted before the search, so a missing model counts too: once one of that name is written,
    // the digest of the used names changes.
    used.insert(name);
    return catalogue.FindModel(name);
}

}  // namespace painter
