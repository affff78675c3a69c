#include <gtest/gtest.h>

#include <string>

#include "library/foundation/values/Error.h"
#include "tools/painter/models/ModelBuilder.h"

using namespace painter;

namespace {

/// Builds the model `thing` of a source.
Model Build(const std::string& text, const Values& values = {}) {
    Catalogue catalogue;
    catalogue.ReadModels({"a.model", "a.model", {text.begin(), text.end()}});
    Lookup lookup(catalogue);
    const Stance stance{.values = values};
    return BuildModel({{"thing"}, "a.table:7"}, stance, lookup);
}

/// Where its points are, in whole numbers.
std::string PointsOf(const Model& model) {
    std::string text;
    for (const Point& point : model.points) {
        const Vector at = point.frame.origin;
        text += "(" + std::to_string(std::lround(at.x)) + " " + std::to_string(std::lround(at.y)) + " " +
                std::to_string(std::lround(at.z)) + ")";
    }
    return text;
}

}  // namespace

TEST(ModelLanguage, PlacesAndRepeatsLines) {
    const struct {
        const char *name, *body, *points;
    } cases[] = {
        {"sums", "  point place at -(40-6)/2 7%4 2*(3>2)+(1=2)", "(-17 3 2)"},
        {"a turn brings the front to the right",
         "  group at 1 0 0 turn 90\n    point place at 0 10 0",
         "(11 0 0)"},
        {"rows are centred", "  point place at 0 0 $i row 3 4 0 0", "(-4 0 0)(0 0 1)(4 0 2)"},
        {"a mirror takes the place along", "  point place at 5 1 0 mirror", "(5 1 0)(-5 1 0)"},
        {"every if counts", "  point place if 0 if 1\n  point place at 1 0 0 if $frame", "(1 0 0)"},
        {"a pick goes round", "  point place at 1|2|3@$frame 0 0", "(2 0 0)"},
        {"an argument is worked out first",
         "  twice 3+4\nmodel twice n=1\n  point place at 2*$n 0 0",
         "(14 0 0)"},
        {"a parameter hides the caller's value",
         "  inner a=1 b=2\nmodel inner\n  innermost\nmodel innermost b=5\n  point place at $a $b 0",
         "(1 5 0)"},
        {"a value makes a name", "  part-$frame\nmodel part-4\n  point place", "(0 0 0)"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(PointsOf(Build("model thing\n" + std::string(c.body), {{"frame", "4"}})), c.points);
    }
}

TEST(ModelLanguage, TakesFootprintAndFramesOfTheModelNotOfItsProps) {
    const Model model = Build("model thing\n  ball 1\n  prop\nmodel prop\n  footprint 1\n  frames 4");
    EXPECT_FALSE(model.footprint);
    EXPECT_FALSE(model.frames);
}

TEST(ModelLanguage, NamesTheLineAtFault) {
    const struct {
        const char *body, *complaint;
    } cases[] = {
        {"  box 1 2", "a.model:2: \"box\" needs more numbers\n    used by a.table:7"},
        {"  part\nmodel part\n  ball 1 mauve", "a.model:4: \"mauve\" is neither"},
        {"  sofa", "a.model:2: \"sofa\" is neither"},
        {"  ball $size", "a.model:2: $size has no value"},
        {"  ball 1/0", "a.model:2: \"1/0\" is no number"},
        {"  ball 1 scale 0", "a.model:2: is squeezed to nothing"},
        {"  ball 1 row 99 1 row 99 0 1", "a.model:2: makes too many copies"},
        {"  ball 1|2@-1", "a.model:2: \"1|2@-1\" needs a number from 0"},
        {"  paint ball 1", "a.model:2: indent this below the shape"},
        {"  layer roof", "a.model:2: a layer is one of"},
        {"  thing", "a.model:2: a model uses itself"},
        {"   ball 1", "a.model:2: indent by two spaces"},
        {"ball 1", "a.model:2: write \"model NAME\""},
        {"model thing", "a.model:2: this name is taken by a.model:1"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.body);
        try {
            Build("model thing\n" + std::string(c.body));
            ADD_FAILURE() << "accepted";
        } catch (const vorel::FormatError& error) {
            EXPECT_TRUE(std::string(error.what()).starts_with(c.complaint)) << error.what();
        }
    }
}
