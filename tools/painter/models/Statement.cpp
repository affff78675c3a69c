/*
 * Turns the words of one line into a Statement. The constructor reads from left to right: an
 * optional mode, the name, its arguments, then keys with the numbers behind them. It offers a key
 * to ReadPlace, ReadCopies and ReadLook in turn until one returns true, and a key that none of
 * them takes ends in a FormatError. Order counts, because pose, copies and material build on what
 * earlier words left there.
 */
#include "tools/painter/models/Statement.h"

#include "library/foundation/values/Error.h"

namespace painter {

namespace {

// ReadLook searches here and in Patterns before it asks for a colour, so a palette colour with one
// of these names can't be reached.
const std::map<std::string, Finish> Finishes = {{"matt", Finish::Matt},
                                                {"gloss", Finish::Gloss},
                                                {"metal", Finish::Metal},
                                                {"soft", Finish::Soft},
                                                {"leafy", Finish::Leafy},
                                                {"glass", Finish::Glass},
                                                {"pane", Finish::Pane},
                                                {"glow", Finish::Glow}};
const std::map<std::string, Pattern> Patterns = {{"stripes", Pattern::Stripes},
                                                 {"bands", Pattern::Bands},
                                                 {"checks", Pattern::Checks},
                                                 {"tiles", Pattern::Tiles},
                                                 {"bricks", Pattern::Bricks},
                                                 {"dots", Pattern::Dots},
                                                 {"turf", Pattern::Turf}};

constexpr size_t MostCopies = 2000;

// Numbers left out at the end of a list fall back to `otherwise`: `at 4` becomes 4, 0, 0.
float Get(const std::vector<float>& numbers, size_t index, float otherwise = 0) {
    return index < numbers.size() ? numbers[index] : otherwise;
}

Vector GetVector(const std::vector<float>& numbers, size_t first = 0) {
    return {Get(numbers, first), Get(numbers, first + 1), Get(numbers, first + 2)};
}

/// One of `count` places spread evenly over the upper three quarters of an egg, pointing outwards.
Frame OnEgg(int index, int count, Vector size) {
    // Of 4 places the first has z = 1 - 1.5 * 0.5 / 4 = 0.8125 and the last -0.3125. Steps of
    // about 137.5 degrees keep neighbours from lining up.
    const float z = 1 - 1.5f * (float(index) + 0.5f) / float(count), angle = 2.39996f * float(index);
    // The root makes `out` one unit long at whatever height z gives.
    const Vector out{std::sqrt(1 - z * z) * std::cos(angle), std::sqrt(1 - z * z) * std::sin(angle), z};
    return Frame::Moved(out * size * 0.5f) * Frame::Along(out);
}

}  // namespace

// Only colour and finish are inherited; a pattern has to be named on the line itself. `words` must
// hold at least one word, as the first is read unchecked.
Statement::Statement(const Words& words, Lookup& lookup, const Material& inherited)
    : material{inherited.color, inherited.finish} {
    auto word = words.begin();
    if (*word == "cut" || *word == "paint") mode = *word++ == "cut" ? Mode::Cut : Mode::Paint;
    if (word == words.end()) throw vorel::FormatError("say which shape, such as \"cut box 4 4 4\"");
    name = *word++;
    // The next word becomes the kind even if it looks like a number. After that, quoted texts and
    // numbers are collected as arguments up to the first other word.
    if ((name == "point" || name == "layer") && word != words.end()) kind = *word++;
    while (word != words.end() && (word->starts_with('"') || Calculate(*word))) arguments.push_back(*word++);

    while (word != words.end()) {
        const std::string& key = *word++;
        std::vector<float> numbers;
        // Calculate gives nothing for a word that doesn't begin like a number, which ends the
        // list. A word like `3x` throws instead.
        for (std::optional<float> number; word != words.end() && (number = Calculate(*word)); ++word)
            numbers.push_back(*number);

        // Only the first = splits, so `a=b=c` stores `b=c` under `a`. For `if`, one 0 is enough to
        // make the line unwanted, and so is a missing number; the words behind it are still
        // checked.
        if (const size_t sign = key.find('='); sign != key.npos)
            values[key.substr(0, sign)] = key.substr(sign + 1);
        else if (key == "if")
            isWanted &= Get(numbers, 0) != 0;
        else if (!ReadPlace(key, numbers) && !ReadCopies(key, numbers) && !ReadLook(key, numbers, lookup))
            throw vorel::FormatError("\"" + key +
                                     "\" is neither a word of content/README.md nor a colour of a palette");
    }
}

float Statement::Number(size_t index) const {
    // A quoted text counts as no number, so it throws just like an argument that is missing.
    const std::optional<float> number = index < arguments.size() ? Calculate(arguments[index]) : std::nullopt;
    if (!number) throw vorel::FormatError("\"" + name + "\" needs more numbers");
    return *number;
}

bool Statement::ReadPlace(const std::string& word, const std::vector<float>& numbers) {
    // `at`, `to`, `round`, `corner` and `taper` replace an earlier value, while the words for the
    // pose multiply onto it, so that `turn` before `scale` differs from `scale` before `turn`.
    // `scale 2` stretches all three axes by 2, `scale 2 1` gives 2, 1, 2.
    const float first = Get(numbers, 0);
    if (word == "at")
        at = GetVector(numbers);
    else if (word == "to")
        to = GetVector(numbers);
    else if (word == "turn")
        pose = pose * Frame::Turned(first);
    else if (word == "tip")
        pose = pose * Frame::Turned({-1, 0, 0}, first);
    else if (word == "roll")
        pose = pose * Frame::Turned({0, 1, 0}, first);
    else if (word == "scale")
        pose = pose * Frame::Scaled({first, Get(numbers, 1, first), Get(numbers, 2, first)});
    else if (word == "slope")
        pose = pose * Frame{.y = {0, 1, -first}};
    else if (word == "round")
        round = first;
    else if (word == "corner")
        corner = first;
    else if (word == "taper")
        taperX = first, taperY = Get(numbers, 1, first);
    else
        return false;
    return true;
}

bool Statement::ReadCopies(const std::string& word, const std::vector<float>& numbers) {
    // The clamp comes before the conversion, as a huge float doesn't fit an int. It lets through
    // one more than MostCopies, so that too large a count still reaches the refusal below. A count
    // of 0 leaves `copies` empty.
    const int count = int(std::clamp(Get(numbers, 0, 2), 0.f, MostCopies + 1.f));
    std::vector<Copy> more;
    if (word == "mirror") {
        // The first, unchanged copy keeps the original beside its mirror image.
        more = {{}, {.outside = Frame::Scaled({-1, 1, 1})}};
    } else if (word == "mirror-y") {
        more = {{}, {.outside = Frame::Scaled({1, -1, 1})}};
    } else if (word == "row") {
        // Centred on the line's place: `row 3 4` moves by -4, 0 and 4.
        for (int i = 0; i < count; ++i)
            more.push_back(
                {.inside = Frame::Moved(GetVector(numbers, 1) * (float(i) - float(count - 1) / 2))});
    } else if (word == "around") {
        for (int i = 0; i < count; ++i)
            more.push_back({.outside = Frame::Turned({0, 0, 1}, 360.f * float(i) / float(count))});
    } else if (word == "scatter") {
        for (int i = 0; i < count; ++i) more.push_back({.inside = OnEgg(i, count, GetVector(numbers, 1))});
    } else {
        return false;
    }
    // Checks the product before anything is built, since several of these words on one line
    // multiply.
    if (more.size() * copies.size() > MostCopies)
        throw vorel::FormatError("makes too many copies: use a pattern");
    // Pairs each new place with each earlier one: `row 3 around 4` makes 12. The new frame stands
    // on the left, so a later word acts around what the earlier ones made. The list is built apart
    // because the loop still reads `copies`.
    std::vector<Copy> all;
    for (const Copy& added : more) {
        for (const Copy& copy : copies)
            all.push_back({added.outside * copy.outside, added.inside * copy.inside});
    }
    copies = std::move(all);
    return true;
}

bool Statement::ReadLook(const std::string& word, const std::vector<float>& numbers, Lookup& lookup) {
    if (const auto finish = Finishes.find(word); finish != Finishes.end()) {
        material.finish = finish->second;
    } else if (const auto pattern = Patterns.find(word); pattern != Patterns.end()) {
        material.pattern = pattern->second;
        // `bricks 6 3` sets both sizes, `checks 5` makes squares of 5. Sizes of 0 are refused
        // because Patterned divides by them.
        material.width = Get(numbers, 0, 4);
        material.height = Get(numbers, 1, material.width);
        if (material.width <= 0 || material.height <= 0)
            throw vorel::FormatError("a pattern needs a size above 0");
        // Until a colour follows, the second one is derived from the first. From here on colours
        // go to the second, so `red stripes blue` sets both, but `stripes red` keeps the inherited
        // first one.
        material.second = Mix(material.color, Darker(material.color), 0.6f);
        wantsSecondColor = true;
    } else if (const std::optional<Color> color = lookup.FindColor(word)) {
        (wantsSecondColor ? material.second : material.color) = *color;
    } else if (word == "paler")
        material.color = Paler(material.color);
    else if (word == "darker")
        material.color = Darker(material.color);
    else if (word == "merged")
        isMerged = true;
    else if (word == "bare")
        isOutlined = false;
    else
        return false;
    return true;
}

}  // namespace painter
