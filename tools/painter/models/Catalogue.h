#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

#include "tools/BuildCache.h"
#include "tools/SourceFile.h"
#include "tools/painter/Vector.h"
#include "tools/painter/models/Words.h"

namespace painter {

using Names = std::set<std::string>;

/// All colours and model sources by their names.
class Catalogue {
public:
    void ReadPalette(const SourceFile& source);
    void ReadModels(const SourceFile& source);

    std::optional<Color> FindColor(const std::string& name) const;  // makes up a missing -light or -shade
    const Line* FindModel(const std::string& name) const;

    /// Changes with what the names stand for, but not with remarks, or with where a model is written.
    Digest DigestOf(const Names& names) const;

private:
    struct Source {
        Line line;
        Digest digest;
    };

    std::map<std::string, Color> colors;
    std::map<std::string, Source> models;
};

/// Asks a catalogue and notes what it found there: a picture is painted again only when one of these changes.
class Lookup {
public:
    explicit Lookup(const Catalogue& catalogue) : catalogue(catalogue) {}

    std::optional<Color> FindColor(const std::string& name);
    const Line* FindModel(const std::string& name);
    const Names& Used() const { return used; }

private:
    const Catalogue& catalogue;
    Names used;
};

constexpr Color Paler(Color c) {
    return Mix(c, Color{1, 0.98f, 0.9f}, 0.36f);
}
constexpr Color Darker(Color c) {
    return c * Mix(c, White, 0.7f) * Color{0.8f, 0.77f, 0.8f};
}

}  // namespace painter
