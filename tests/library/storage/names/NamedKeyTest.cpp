/*
 * Checks that a key equals another key, or a bare number, by its number alone, and that it regains
 * its names and the shortened class name in its text after a trip through a stream.
 */
#include <gtest/gtest.h>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/storage/names/NamedKey.h"

namespace vorel {
namespace {

TEST(NamedKey, KeepsItsNamesThroughAStream) {
    const NamedKey key(5, u"game.Recorder", u"Start");
    EXPECT_EQ(key, 5);
    EXPECT_EQ(key, NamedKey(5));
    EXPECT_EQ(key.ToText(), u"Recorder:Start(5)");

    ByteArrayOutputStream output;
    key.Write(output);
    ByteArrayInputStream input(output.ToByteArray());
    NamedKey read;
    read.Read(input);
    EXPECT_EQ(read, key);
    EXPECT_EQ(read.ToText(), key.ToText());
    // The addresses are compared because equal characters alone would not show that both keys
    // share one text.
    EXPECT_EQ(read.GetKeyText().View().data(), key.GetKeyText().View().data()) << "one instance for both";
}

}  // namespace
}  // namespace vorel
