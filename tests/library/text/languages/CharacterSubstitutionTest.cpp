#include <gtest/gtest.h>

#include "library/text/languages/CharacterSubstitution.h"

namespace vorel {
namespace {

// Letters stand for marks: "i" belongs before its character, "+" joins, "r+" belongs behind its cluster.
CharacterSubstitution MakeSubstitution() {
    return CharacterSubstitution({
        .languageCode = u"xx",
        .trailingMark = u"i",
        .leadingForm = u"I",
        .joiner = u'+',
        .prefixMark = u"r+",
        .endMark = u"R",
        .clusterMarks = u"",
        .endGuard = u"  ",
        .early = {},
        .forms = {{Text(u"kk"), Text(u"A")}, {Text(u"t"), Text(u"#")}, {Text(u"7"), Text(u"7")}},
        .late = {},
        .excluded = u"#",
    });
}

TEST(CharacterSubstitution, MovesMarksToWhereTheyAreShown) {
    const struct {
        const char* name;
        Text text, converted;
    } cases[] = {
        {"no marks", u"12 3", u"12 3"},
        {"mark behind its character", u"1ki", u"1Ik"},
        {"mark behind joined characters", u"1s+ki", u"1Is+k"},
        {"mark before a cluster", u"1r+k2", u"1kR2"},
        {"nothing before it to move behind", u"r+k", u"r+k"},
        {"form of the font", u"kk", u"\u0101"},
        {"form that the font lacks", u"t", u"t"},
        {"form that is what it replaces", u"7", u"7"},
        {"mark without a character", u"ikk", u"ikk"},
    };
    CharacterSubstitution substitution = MakeSubstitution();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(substitution.Convert(c.text, 1), c.converted);
        EXPECT_EQ(substitution.Convert(c.text, 30), c.converted);
    }
}

}  // namespace
}  // namespace vorel
