#pragma once

#include <map>
#include <string>
#include <vector>

#include "tools/painter/models/Catalogue.h"
#include "tools/painter/models/Model.h"

namespace painter {

using Values = std::map<std::string, std::string>;
enum class Mode { Add, Cut, Paint };

/// One of the places to which `row`, `around`, `mirror` and `scatter` repeat a line.
struct Copy {
    Frame outside{};  // applies to the line's place
    Frame inside{};   // applies at its place
};

/// What a line of the model language says, once its `$names` and chances are filled in.
struct Statement {
    Statement(const Words& words, Lookup& lookup, const Material& inherited);

    Mode mode = Mode::Add;
    std::string name;  // of a shape, a command or a model
    std::string kind;  // of a point or a layer
    Words arguments;   // the numbers and texts behind the name
    Values values;     // name=value
    Material material;
    Vector at, to;
    Frame pose;  // turned, scaled and slanted around `at`
    float round = 0.7f, corner = 0, taperX = 1, taperY = 1;
    bool isWanted = true, isMerged = false, isOutlined = true;
    std::vector<Copy> copies{Copy{}};

    float Number(size_t index) const;
    float Number(size_t index, float otherwise) const {
        return index < arguments.size() ? Number(index) : otherwise;
    }

private:
    bool ReadPlace(const std::string& word, const std::vector<float>& numbers);
    bool ReadCopies(const std::string& word, const std::vector<float>& numbers);
    bool ReadLook(const std::string& word, const std::vector<float>& numbers, Lookup& lookup);

    bool wantsSecondColor = false;
};

}  // namespace painter
