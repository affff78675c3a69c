/*
 * Turns a text with tags into runs of equal look, each with its place in the box. MarkupReader
 * takes out the tags and leaves plain letters with sections that index them. LineBreaker then
 * measures all sections, places letter after letter, breaks and aligns lines as they fill up, and
 * at last shifts the whole text down by its vertical anchor. Runs are views into the letters of
 * the finished layout, so they must not outlive those.
 */
#include "library/graphics/textboxes/TextLayout.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>

#include "engine/program/Utf16.h"
#include "library/foundation/maths/Anchor.h"
#include "library/graphics/textboxes/MarkupTag.h"

namespace vorel {
namespace {

constexpr char16_t ItemMark = u'\uFFFC';  // stands for an item among the letters
constexpr float Tolerance = 0.01f;        // what was measured to fit does, in whatever order it was added up

/// Japanese breaks between any two letters, but no line begins with one of these...
constexpr std::u16string_view NotAtBegin =
    u"\u3001\u3002\uFF0C\uFF0E\uFF1A\uFF1B\uFF01\uFF1F\u2026\u30FB\u30FC\u3005\u300D\u300F\u3011\uFF09"
    u"\u3041\u3043\u3045\u3047\u3049\u3063\u3083\u3085\u3087\u30A1\u30A3\u30A5\u30A7\u30A9\u30C3\u30E3\u30E5"
    u"\u30E7";
/// ... or ends with one of these.
constexpr std::u16string_view NotAtEnd = u"\u300C\u300E\u3010\uFF08";

// The first test spares Latin letters the search, as both lists hold only letters above U+00FF.
bool Holds(std::u16string_view letters, char16_t letter) {
    return letter > u'\u00FF' && letters.find(letter) != letters.npos;
}

/// Latin letters, digits and their marks: they make words and figures in Japanese, too.
bool IsOfWord(char16_t letter) {
    // Leaves out spaces and line breaks but takes in ASCII punctuation, so a figure such as 3.5%
    // stays in one piece.
    return letter > u' ' && letter < u'\u0370';
}

/// A part of the text between two tags, or an item.
struct TextSection {
    size_t begin, end;  // of the letters
    TextLook look;
    std::optional<TextItem> item;
    int32_t anchor;
    bool startsAtTop = false;  // alignment tags go back to the first line
};

// The order of the known letters decides, not that of the value: if it holds both l and r, the
// flag for r wins because it is tested last. If none is found, the given flag stays.
int32_t FlagOf(std::u16string_view value, std::u16string_view letters, std::array<int32_t, 3> flags,
               int32_t otherwise) {
    for (size_t i = 0; i < letters.size(); ++i)
        if (value.find(letters[i]) != value.npos) otherwise = flags[i];
    return otherwise;
}

/// Takes the tags out of a text and keeps what they say.
class MarkupReader {
public:
    // Starts with one empty section in the look of the rules, so that sections.back() is valid
    // throughout. End tags return to the base look and not to the tag before, so tags of one kind
    // do not nest.
    explicit MarkupReader(const TextLayoutRules& rules)
        : sections{{0, 0, rules.look, {}, rules.anchor}}, base(rules.look) {}

    void Read(std::u16string_view text) {
        letters.reserve(text.size());
        size_t bracket = 0;  // the next '>'
        for (size_t i = 0; i < text.size();) {
            if (text[i] == u'<') {
                if (const auto tag = MarkupTag::ReadAtStart(text.substr(i))) {
                    Apply(*tag);
                    i += tag->length;
                    continue;
                }
                // Searches only once the last '>' found has been passed. If there is none at all,
                // npos stays greater than i and the rest of the text is not searched again.
                if (bracket <= i) bracket = text.find(u'>', i);
                // A '<' that begins no tag is dropped if the next '>' is too far off. With a
                // nearer one, or none, it stays as a letter.
                if (bracket != text.npos && bracket - i > MarkupTag::MaxDistance) {
                    ++i;
                    continue;
                }
            }
            // Without the carriage return, a Windows line end breaks the line just once.
            if (text[i] != u'\r') letters += text[i];
            ++i;
        }
        // The last section is still open here, as a section is otherwise closed when the next one
        // begins.
        sections.back().end = letters.size();
    }

    std::u16string letters;
    std::vector<TextSection> sections;  // at least one

private:
    void Apply(const MarkupTag& tag) {
        using Kind = MarkupTag::Kind;
        TextLook look = sections.back().look;
        switch (tag.kind) {
            case Kind::Color:
                look.color = tag.Color();
                break;
            case Kind::EndColor:
                look.color = base.color;
                break;
            case Kind::Size:
                look.style.SetFontSize(tag.Number());
                break;
            case Kind::EndSize: {
                // The style holds size and weight together. To end the size alone, the whole style
                // is reset and the current weight is put back.
                const TextStyle::Weight weight = look.style.GetFontStyle();
                look.style = base.style;
                look.style.SetFontStyle(weight);
                break;
            }
            case Kind::Style:
                look.style.SetFontStyle(static_cast<TextStyle::Weight>(tag.Number()));
                break;
            case Kind::EndStyle:
                look.style.SetFontStyle(base.style.GetFontStyle());
                break;
            case Kind::Blink:
                look.blinkPeriod = std::max(tag.Number(), 0);
                break;
            case Kind::EndBlink:
                look.blinkPeriod = 0;
                break;
            case Kind::Outline:
                look.outline = tag.Color();
                break;
            case Kind::EndOutline:
                look.outline.reset();
                break;
            case Kind::Align:
                return Align(tag.value);
            case Kind::Animation:
            case Kind::Icon:
                return AddItem(tag);
            case Kind::LineBreak:
                // A break is a letter like others and needs no new section; PlaceLetter acts on
                // it.
                letters += u'\n';
                return;
        }
        StartSection(look);
    }

    // Closes the last section at the current letter. If it is still empty it just takes the new
    // look, so tags in a row leave no empty sections between them.
    void StartSection(const TextLook& look) {
        TextSection& last = sections.back();
        last.end = letters.size();
        if (last.begin == last.end)
            last.look = look;
        else
            sections.push_back({last.end, last.end, look, {}, last.anchor});
    }

    void Align(std::u16string_view value) {
        // Passes a copy, since the look lies in the very vector that StartSection changes.
        StartSection(TextLook(sections.back().look));
        TextSection& section = sections.back();
        // What the value doesn't name stays as it was: with c alone, the text is centred across
        // and keeps its vertical anchor.
        const int32_t across = section.anchor & Anchor::HorizontalMask;
        const int32_t down = section.anchor & Anchor::VerticalMask;
        section.anchor = FlagOf(value, u"lcr", {Anchor::Left, Anchor::HCenter, Anchor::Right}, across) |
                         FlagOf(value, u"tmb", {Anchor::Top, Anchor::VCenter, Anchor::Bottom}, down);
        section.startsAtTop = true;
    }

    void AddItem(const MarkupTag& tag) {
        const TextLook look = sections.back().look;
        // Leaves an empty section at the end, which becomes the item's own and holds just its
        // mark.
        StartSection(look);
        const bool moves = tag.kind == MarkupTag::Kind::Animation;
        sections.back().item = {.kind = moves ? TextItem::Kind::Animation : TextItem::Kind::Icon,
                                .name = Text(tag.FirstPart()),
                                .numbers = tag.numbers};
        letters += ItemMark;
        sections.back().end = letters.size();
        // Letters that follow need a section of their own, or they would be added to that of the
        // item.
        sections.push_back({letters.size(), letters.size(), look, {}, sections.back().anchor});
    }

    const TextLook base;
};

/// Breaks the letters into lines.
class LineBreaker {
public:
    LineBreaker(const TextLayoutRules& rules, std::u16string_view letters)
        : rules(rules),
          letters(letters),
          advances(letters.size()),
          wrapWords(rules.wrap && rules.wordsHaveSpaces && letters.find(u' ') != letters.npos),
          lineHeight(rules.look.style.GetPixelSize()) {}

    // Every section is measured before the first letter is placed, because words and unbreakable
    // groups are looked up beyond the end of their section.
    void Place(const std::vector<TextSection>& sections) {
        for (const TextSection& section : sections) Measure(section);
        for (const TextSection& section : sections) {
            if (section.startsAtTop) top = 0;
            anchor = section.anchor;
            beginsRun = true;
            for (size_t i = section.begin; i < section.end; ++i) PlaceLetter(section, i);
        }
        // Must be asked before FinishLine, which moves lineBegin past these runs. Without letters
        // in the last line, its height is not added.
        const bool endsInLetters = runs.size() > lineBegin;
        const int32_t height = top + (endsInLetters ? lineHeight : 0);
        FinishLine();
        MoveDown(static_cast<float>(height));
    }

    std::vector<TextRun> runs;
    float width = 0;

private:
    void Measure(const TextSection& section) {
        const size_t count = section.end - section.begin;
        if (count == 0) return;
        if (section.item)
            advances[section.begin] = section.item->Width(section.look.style.GetPixelSize());
        else
            rules.measure(section.look.style,
                          letters.substr(section.begin, count),
                          std::span(advances).subspan(section.begin, count));
    }

    void PlaceLetter(const TextSection& section, size_t i) {
        const char16_t letter = section.item ? ItemMark : letters[i];
        if (letter == u'\n') return BreakLine(section);

        const bool isSpace = IsSpace(letter);
        // Spaces may pass the edge: they vanish where a line breaks.
        if (!isSpace && !IsJoined(i) && IsFull(letter, i)) {
            // Spaces before a break would otherwise count in the width and push a centred or
            // right-aligned line to the left.
            DropSpaces();
            BreakLine(section);
        }
        beginsWord = isSpace;

        // A run ends with its section or its line. Between the two no letter is skipped, so the
        // view can grow by one unit at a time.
        if (beginsRun || runs.size() == lineBegin) {
            runs.push_back({.look = section.look, .item = section.item, .letters = letters.substr(i, 0)});
            lineHeight = std::max(lineHeight, section.look.style.GetPixelSize());
            beginsRun = false;
        }
        TextRun& run = runs.back();
        run.letters = {run.letters.data(), run.letters.size() + 1};
        run.width += advances[i];
        pen += advances[i];
    }

    static bool IsSpace(char16_t letter) { return letter == u' '; }

    /// Whether it belongs to the letter before it: an accent, or the second half of a pair.
    bool IsJoined(size_t i) const {
        // No line breaks before such a letter. An item of width 0 is no accent and may still begin
        // a line.
        if (i == 0 || letters[i] <= u'\u00FF') return false;
        return engine::SplitsPair(letters, i) || (advances[i] == 0 && letters[i] != ItemMark);
    }

    /// Whether the line has no room for this letter or, in word wrap, for the word that it begins.
    bool IsFull(char16_t letter, size_t i) {
        if (!rules.wrap || rules.width < 0) return false;
        // At a width of 100 with pen at 70, a word 40 wide makes 110 and moves to the next line.
        // If the line is still empty, the word stays and is broken letter by letter through the
        // test below.
        if (wrapWords && beginsWord && pen + WordWidth(i) > rules.width + Tolerance) {
            if (i > 0) return pen > 0;
            wrapWords = false;  // a text that begins with such a word breaks anywhere
        }
        // Requiring pen above 0 gives each line at least one letter with a width, however narrow
        // the box, so no break leaves an empty line behind.
        return pen > 0 && !Hangs(letter) && pen + WidthNeeded(i) > rules.width + Tolerance;
    }

    bool Hangs(char16_t letter) const {
        return rules.hangPunctuation && (letter == u'\u3001' || letter == u'\u3002');
    }

    /// Whether it goes on with a foreign word in a language without spaces.
    bool GoesOnWithWord(size_t i) const {
        return !rules.wordsHaveSpaces && i > 0 && IsOfWord(letters[i - 1]) && IsOfWord(letters[i]);
    }

    /// Of the letter with all that can't be parted from it, as far as a line can hold that.
    float WidthNeeded(size_t i) const {
        // Adds up letters until a break is allowed. With letters 20 wide, an opening bracket, a
        // kana and a full stop need 60, so at pen 50 in a width of 100 the bracket already goes to
        // the next line. If the full stop may hang, they need 40 and stay.
        float sum = advances[i], needed = sum;
        if (GoesOnWithWord(i)) return needed;  // the word's first letter has asked for its room
        for (size_t next = i + 1; next < letters.size(); ++next) {
            if (!Holds(NotAtEnd, letters[next - 1]) && !Holds(NotAtBegin, letters[next]) &&
                !GoesOnWithWord(next))
                break;
            if (!Hangs(letters[next])) sum += advances[next];
            // The group is wider than a whole line and can't be kept together. Only the part up to
            // the last word letter that fitted is asked for, so a word 120 wide may be split in a
            // line of 100.
            if (sum > rules.width) return needed;
            if (GoesOnWithWord(next)) needed = sum;
        }
        return sum;
    }

    float WordWidth(size_t i) const {
        float sum = 0;
        // Sections don't matter here: a word whose colour changes midway is still one word.
        for (; i < letters.size() && letters[i] != u' ' && letters[i] != u'\n'; ++i) sum += advances[i];
        return sum;
    }

    void BreakLine(const TextSection& section) {
        FinishLine();
        top += lineHeight + rules.lineSpacing;
        lineHeight = section.look.style.GetPixelSize();
        beginsWord = true;
    }

    void FinishLine() {
        // Here a line ends by a line break or with the text. Spaces within the width stay and
        // count in the alignment; those past the edge go.
        if (rules.wrap && rules.width >= 0 && pen > rules.width + Tolerance) DropSpaces();
        float x = 0;
        // The anchor is the one in force as the line ends. An unlimited width counts as 0, so a
        // centred line of 60 begins at -30 and a right-aligned one at -60.
        if (anchor & Anchor::HCenter)
            x = (std::max(rules.width, 0.0f) - pen) / 2;
        else if (anchor & Anchor::Right)
            x = std::max(rules.width, 0.0f) - pen;
        for (; lineBegin < runs.size(); ++lineBegin) {
            TextRun& run = runs[lineBegin];
            run.x = x;
            // Smaller letters are centred in the line: 16 pixels in a line of 24 begin 4 lower.
            run.y = static_cast<float>(top + (lineHeight - run.look.style.GetPixelSize()) / 2);
            x += run.width;
        }
        width = std::max(width, pen);
        pen = 0;
    }

    void DropSpaces() {
        // Goes back over several runs if need be, but not into the line before. Runs that become
        // empty are removed, so back() always has a letter to look at.
        while (runs.size() > lineBegin && !runs.back().item && IsSpace(runs.back().letters.back())) {
            TextRun& run = runs.back();
            // The view points into letters, so the distance between the addresses is the index of
            // the advance.
            const float space = advances[static_cast<size_t>(&run.letters.back() - letters.data())];
            run.letters.remove_suffix(1);
            run.width -= space;
            pen -= space;
            if (run.letters.empty()) runs.pop_back();
        }
    }

    void MoveDown(float height) {
        float offset = 0;
        // All runs move by the same amount: 60 of text in a box of 100 moves by 20 when centred
        // and by 40 at the bottom. With unlimited height, text at the bottom ends at 0.
        if (anchor & Anchor::VCenter)
            offset = (std::max(rules.height, 0.0f) - height) / 2;
        else if (anchor & Anchor::Bottom)
            offset = std::max(rules.height, 0.0f) - height;
        if (rules.height >= 0) offset = std::max(offset, 0.0f);  // too high a text begins at the top
        for (TextRun& run : runs) run.y += offset;
    }

    const TextLayoutRules& rules;
    const std::u16string_view letters;
    std::vector<float> advances;
    bool wrapWords;

    int32_t anchor = 0;
    size_t lineBegin = 0;  // the first run of the line
    float pen = 0;
    int32_t top = 0, lineHeight;
    bool beginsWord = true, beginsRun = true;
};

}  // namespace

TextLayout LayOutText(const Text& text, const TextLayoutRules& rules) {
    MarkupReader reader(rules);
    reader.Read(text.ViewOrEmpty());

    TextLayout layout = {.letters = Text(reader.letters)};
    // Breaks the layout's own copy of the letters, as the reader and its string are gone on
    // return. The sections hold indexes and so fit the copy too.
    LineBreaker breaker(rules, layout.letters.View());
    breaker.Place(reader.sections);
    layout.runs = std::move(breaker.runs);
    layout.width = breaker.width;
    return layout;
}

}  // namespace vorel
