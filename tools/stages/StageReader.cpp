/*
 * Reads the legend and the stages, both written as lines of words, and builds the plans that the
 * checks and the writer work on. The first word of a stage's line decides what it is: a sign, a
 * heading, an object or else a row. A heading starts a new plan, and the rows and objects that
 * follow go there. Words are taken from left to right, and whatever is left over at the end of a
 * line is refused. An object can cover only rows that have been read before it.
 */
#include "tools/stages/StageReader.h"

#include <charconv>
#include <optional>
#include <sstream>
#include <utility>

namespace stages {

namespace {

constexpr std::string_view Remark = "//";  // '#' is the sign of the track
constexpr int NoMarker = -1;

/// The words of one line of a source.
class Line {
public:
    Line(const SourceFile& source, int number, const std::string& text) : source(&source), number(number) {
        std::istringstream stream(text);
        // A remark must begin a word: after a space it ends the line, but within a word, as in
        // "a//b", it is part of that word.
        for (std::string word; stream >> word && !word.starts_with(Remark);) words.push_back(word);
    }

    int GetNumber() const { return number; }
    bool AtEnd() const { return next == words.size(); }
    [[noreturn]] void Refuse(const std::string& fault) const { source->Refuse(number, fault); }

    // Moves on only if the word fits, so callers can try one word after another.
    bool Take(std::string_view word) {
        if (AtEnd() || words[next] != word) return false;
        ++next;
        return true;
    }
    void Expect(const std::string& word) {
        if (!Take(word)) Refuse("`" + word + "` is missing");
    }
    void ExpectEnd() const {
        if (!AtEnd()) Refuse("`" + words[next] + "` is one word too many");
    }
    const std::string& NextWord(const std::string& what) {
        if (AtEnd()) Refuse(what + " is missing");
        return words[next++];
    }

    std::optional<int> TakeNumber() {
        if (AtEnd()) return std::nullopt;
        const char *first = words[next].data(), *last = first + words[next].size();
        uint8_t value = 0;
        // Leaves the word in place if it isn't a whole number that fits a byte: 256, -1 and 12a
        // all give nothing.
        if (const auto [end, error] = std::from_chars(first, last, value);
            error != std::errc() || end != last)
            return std::nullopt;
        ++next;
        return value;
    }
    int NextNumber(const std::string& what) {
        const std::optional<int> value = TakeNumber();
        if (!value) Refuse(what + " is missing: write a number from 0 to 255");
        return *value;
    }
    // Braces are evaluated from left to right, so the column is taken before the row.
    Place NextPlace() { return {NextNumber("the column"), NextNumber("the row")}; }

private:
    const SourceFile* source;
    int number;
    std::vector<std::string> words;
    size_t next = 0;
};

std::vector<Line> ReadLines(const SourceFile& source) {
    std::vector<Line> lines;
    std::istringstream stream{std::string(source.AsText())};
    int number = 0;
    for (std::string text; std::getline(stream, text);) {
        // Blank lines and remarks are counted but not kept, so refusals name the true line. The
        // line keeps a pointer to `source`, which must outlive it.
        if (Line line(source, ++number, text); !line.AtEnd()) lines.push_back(std::move(line));
    }
    return lines;
}

Piece ReadPiece(Line& line, const StageObjects& objects) {
    const std::string& name = line.NextWord("the name of an object");
    const auto found = objects.find(name);
    if (found == objects.end())
        line.Refuse("no object is called `" + name + "`: write `BookingHall` for `booking-hall`");

    // The rotation may be left out. A number too large for TakeNumber also gives 0 here, but it
    // stays behind as a word and is refused by whatever reads on.
    const Piece piece{name, found->second, line.TakeNumber().value_or(0)};
    if (piece.record.rotations > 0 && piece.rotation >= piece.record.rotations)
        line.Refuse("`" + name + "` has only the rotations 0 to " +
                    std::to_string(piece.record.rotations - 1));
    return piece;
}

Piece ReadObject(Line& line, const StageObjects& objects) {
    const Piece object = ReadPiece(line, objects);
    if (!object.record.Has(ObjectFlag::IsObject))
        line.Refuse("`" + object.name + "` is a tile, and can't stand on another");
    return object;
}

void RequireFloorFor(const Line& line, const Piece& object, const PlanCell& cell) {
    if (!cell.tile.record.Has(ObjectFlag::StaysBeneath))
        line.Refuse("`" + object.name + "` can't stand on `" + cell.tile.name +
                    "`, which lacks `stays-beneath`");
}

char ReadSign(Line& line) {
    const std::string& sign = line.NextWord("the sign");
    // The size counts bytes, so a letter that takes two in UTF-8 is refused; AddRow looks its
    // signs up byte by byte.
    if (sign.size() != 1) line.Refuse("`" + sign + "` is no sign: take one plain character");
    return sign.front();
}

// Takes a tile, its rotation, the word "entrance", then "with" and an object, in this order; all
// but the tile may be left out. The cell's line stays 0 until AddRow copies the cell into a row.
PlanCell ReadMeaning(Line& line, const StageObjects& objects) {
    PlanCell cell;
    cell.tile = ReadPiece(line, objects);
    if (cell.tile.record.Has(ObjectFlag::IsObject))
        line.Refuse("`" + cell.tile.name + "` needs a tile: write `TILE with` before it");
    cell.isEntrance = line.Take("entrance");
    if (line.Take("with")) {
        cell.object = ReadObject(line, objects);
        RequireFloorFor(line, cell.object, cell);
    }
    line.ExpectEnd();
    return cell;
}

/// Collects the blocks of a stage's source.
class StageReader {
public:
    StageReader(const Legend& legend, const StageObjects& objects) : legend(legend), objects(objects) {}

    void Read(Line& line) {
        if (line.Take("sign"))
            DefineSign(line);
        else if (line.Take("main"))
            BeginMain(line);
        else if (line.Take("site"))
            BeginSite(line);
        else if (line.Take("before"))
            plan = &stage.before.emplace_back(line.GetNumber());
        else if (line.Take("after"))
            plan = &stage.after.emplace_back(line.GetNumber());
        else if (!plan)
            line.Refuse("begin with a heading: `main`, `site`, `before` or `after`");
        else if (line.Take("object"))
            AddObject(line);
        else
            AddRow(line);
        line.ExpectEnd();
    }

    Stage TakeStage() { return std::move(stage); }

private:
    void DefineSign(Line& line) {
        const char sign = ReadSign(line);
        // Replaces a sign of the legend, whereas ReadLegend refuses a second meaning. Rows above
        // keep the old one, since they hold copies.
        legend[sign] = ReadMeaning(line, objects);
    }

    void BeginMain(const Line& line) {
        if (stage.main.GetLine() > 0)
            line.Refuse("a stage has one main layout; only sites and expansions grow");
        stage.main = Plan(line.GetNumber());
        plan = &stage.main;
    }

    static Side ReadSide(Line& line) {
        if (!line.Take("side") || line.Take("OnSite")) return Side::OnSite;
        if (line.Take("Before")) return Side::Before;
        if (line.Take("After")) return Side::After;
        line.Refuse("the side is `Before`, `After` or `OnSite`");
    }

    void BeginSite(Line& line) {
        const auto number = static_cast<size_t>(line.NextNumber("the site's number"));
        line.Expect("at");
        const Place at = line.NextPlace();
        line.Expect("origin");
        const Place origin = line.NextPlace();
        const Side side = ReadSide(line);

        // The next free number opens a site, a smaller one adds a step: with two sites there, 2 is
        // new, 0 and 1 grow, and 3 is refused.
        if (number > stage.sites.size())
            line.Refuse("sites are numbered from 0: the next is " + std::to_string(stage.sites.size()));
        if (number == stage.sites.size()) stage.sites.push_back({at, side, {}});
        Site& site = stage.sites[number];
        if (site.at != at || site.side != side)
            line.Refuse("a site keeps its place and its side in all steps");
        // Reached for new sites too, so each has at least one step, which CheckPlace counts on.
        plan = &site.steps.emplace_back(SiteStep{Plan(line.GetNumber()), origin}).plan;
    }

    void AddRow(Line& line) {
        const int marker = plan == &stage.main ? line.NextNumber("the key of the row's area") : NoMarker;
        std::vector<PlanCell> cells;
        for (const char sign : line.NextWord("the row")) {
            const auto found = legend.find(sign);
            if (found == legend.end()) line.Refuse(std::string("the legend has no sign `") + sign + "`");
            cells.emplace_back(found->second).line = line.GetNumber();
        }
        // The first row sets the width for those below it; GetWidth looks at that row alone.
        if (plan->GetHeight() > 0 && std::ssize(cells) != plan->GetWidth()) {
            line.Refuse("this row has " + std::to_string(cells.size()) + " cells, those above it " +
                        std::to_string(plan->GetWidth()));
        }
        plan->AddRow(marker, std::move(cells));

        // The row has to be in the plan by now, as PlaceObject writes to its cells. The object is
        // taken off its cell first, or it would stand in its own way. Its sign marks the greatest
        // x and y and is drawn once: with an object 2 wide, signs at both 2 and 3 would cover
        // column 2 twice and are refused.
        for (Place at{0, plan->GetHeight() - 1}; at.x < plan->GetWidth(); ++at.x) {
            if (const Piece object = std::exchange((*plan)[at].object, {})) PlaceObject(line, object, at);
        }
    }

    void AddObject(Line& line) {
        const Piece object = ReadObject(line, objects);
        line.Expect("at");
        PlaceObject(line, object, line.NextPlace());
    }

    void PlaceObject(const Line& line, const Piece& object, Place anchor) {
        // The anchor is the corner with the greatest x and y: 2 wide and 3 deep at 4 6 covers
        // columns 3 to 4 and rows 4 to 6.
        for (int y = anchor.y - object.record.depth + 1; y <= anchor.y; ++y) {
            for (int x = anchor.x - object.record.width + 1; x <= anchor.x; ++x) {
                if (!plan->Contains({x, y}))
                    line.Refuse("it reaches outside the rows above: give its greatest x and y");
                PlanCell& cell = (*plan)[{x, y}];
                if (cell.object)
                    line.Refuse("`" + cell.object.name + "` stands at " + ToText({x, y}) + " already");
                RequireFloorFor(line, object, cell);
                cell.object = object;
            }
        }
        (*plan)[anchor].isAnchor = true;
    }

    Legend legend;  // with the stage's own signs
    const StageObjects& objects;
    Stage stage;
    // Points into `stage`, whose vectors may move their elements as they grow; each heading that
    // adds one sets it anew.
    Plan* plan = nullptr;  // of the last heading
};

}  // namespace

Legend ReadLegend(const SourceFile& source, const StageObjects& objects) {
    Legend legend;
    for (Line& line : ReadLines(source)) {
        const char sign = ReadSign(line);
        // emplace keeps the first meaning and reports false for a sign that is there already.
        if (!legend.emplace(sign, ReadMeaning(line, objects)).second)
            line.Refuse("the sign `" + std::string(1, sign) + "` is taken");
    }
    return legend;
}

Stage ReadStage(const SourceFile& source, const Legend& legend, const StageObjects& objects) {
    StageReader reader(legend, objects);
    // What is missing goes unnoticed here: a source without headings gives an empty stage, which
    // CheckLayouts refuses.
    for (Line& line : ReadLines(source)) reader.Read(line);
    return reader.TakeStage();
}

}  // namespace stages
