#include "tools/languages/PictureWords.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <iterator>

#include "engine/files/Files.h"
#include "tools/languages/Translation.h"
#include "tools/painter/Lettering.h"

namespace languages {

namespace {

/// A `<text>` of a drawing, as it stands there.
struct Word {
    std::string_view tag;  // "<text x="…" … >"
    std::string_view text;
};

/// Takes the next word off the front, with what stands before it. Nothing: there is none.
std::optional<Word> TakeWord(std::string_view& svg, std::string_view& before) {
    constexpr std::string_view Begin = "<text ", End = "</text>";
    const size_t begin = svg.find(Begin), text = svg.find('>', begin), end = svg.find(End, text);
    if (end == svg.npos) return {};
    before = svg.substr(0, begin);
    const Word word{svg.substr(begin, text + 1 - begin), svg.substr(text + 1, end - text - 1)};
    svg.remove_prefix(end);
    return word;
}

bool IsWord(std::string_view text) {
    return std::ranges::any_of(text, [](unsigned char letter) { return std::isalpha(letter); });
}

/// Where the value of an attribute stands in the tag, such as that of `x`.
std::string_view FindValue(std::string_view tag, const std::string& attribute) {
    const std::string start = ' ' + attribute + "=\"";
    const size_t place = tag.find(start);
    if (place == tag.npos) return {};
    tag.remove_prefix(place + start.size());
    return tag.substr(0, tag.find('"'));
}

double ReadNumber(std::string_view value) {
    double number = 0;
    std::from_chars(value.data(), value.data() + value.size(), number);
    return number;
}

void SetNumber(std::string& tag, const std::string& attribute, double number) {
    const std::string_view value = FindValue(tag, attribute);
    if (value.empty()) return;
    char digits[32];
    char* const end = std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, 2).ptr;
    tag.replace(static_cast<size_t>(value.data() - tag.data()), value.size(), std::string_view(digits, end));
}

/// For letters of the size 1.
double MeasureWidth(const std::string& text) {
    constexpr double CapitalHeight = 0.75;
    return painter::Lettering(text).width * CapitalHeight / painter::CapitalPixels;
}

/// A longer word than the English one gets smaller letters, with their middle at the same height. Its room is
/// what `data-room` says in units, else that of the English word.
std::string MakeFit(const Word& word, const std::string& translated) {
    constexpr double MiddleOfCapitals = 0.37;  // above the base line, as a part of the size
    constexpr double TallLetters = 0.87;       // Japanese and accents are higher than plain capitals
    std::string tag(word.tag);
    const double size = ReadNumber(FindValue(tag, "font-size"));
    const std::string_view said = FindValue(tag, "data-room");
    const double room = said.empty() ? MeasureWidth(std::string(word.text)) * size : ReadNumber(said);
    const bool isTall = std::ranges::any_of(translated, [](char letter) { return letter & 0x80; });
    const double fitting = std::min(isTall ? size * TallLetters : size, room / MeasureWidth(translated));
    if (fitting < size) {
        SetNumber(tag, "y", ReadNumber(FindValue(tag, "y")) - (size - fitting) * MiddleOfCapitals);
        SetNumber(tag, "font-size", fitting);
    }
    return tag + translated;
}

/// Points each use of a shape to the one that the language has in its place.
void ExchangeShapes(std::string& svg, const std::string& code) {
    constexpr std::string_view Use = "href=\"#";
    for (size_t i = svg.find(Use); i != svg.npos; i = svg.find(Use, i + 1)) {
        const size_t name = i + Use.size(), end = svg.find('"', name);
        if (end == svg.npos) return;
        const std::string own = svg.substr(name, end - name) + '-' + code;
        if (svg.find(" id=\"" + own + '"') != svg.npos) svg.replace(name, end - name, own);
    }
}

}  // namespace

GameTexts FindWordsInDrawing(std::string_view svg, const std::string& file) {
    GameTexts words;
    std::string_view before;
    while (const auto word = TakeWord(svg, before))
        if (IsWord(word->text))
            words.push_back({.text = std::string(word->text),
                             .file = file,
                             .remark = "Painted into a picture, in letters that shrink until it fits.",
                             .context = std::string(PictureContext)});
    return words;
}

GameTexts GatherPictureWords(const std::filesystem::path& sources) {
    GameTexts words;
    for (const std::filesystem::path& file : engine::Files::List(sources / "packs")) {
        if (file.extension() != ".svg") continue;
        const auto bytes = engine::Files::Read(sources / "packs" / file).value_or(std::vector<uint8_t>());
        for (GameText& word : FindWordsInDrawing({reinterpret_cast<const char*>(bytes.data()), bytes.size()},
                                                 "content/packs/" + file.generic_string()))
            words.push_back(std::move(word));
    }
    return words;
}

std::optional<std::string> TranslateDrawing(std::string_view svg, const Translation& translation) {
    std::string translated;
    std::string_view rest = svg, before;
    while (const auto word = TakeWord(rest, before)) {
        translated += before;
        const std::string* found = translation.Find(std::string(word->text), PictureContext);
        const bool differs = found && *found != word->text;
        translated += differs ? MakeFit(*word, *found) : std::string(word->tag) + std::string(word->text);
    }
    translated += rest;
    ExchangeShapes(translated, translation.GetCode());
    if (translated == svg) return {};
    return translated;
}

}  // namespace languages
