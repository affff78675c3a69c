/*
 * Checks how NameIdRegistry hands out numbers for names at run time, saves and restores them, and
 * reads fixed ones from a shipped table. The registry is static, so the fixture empties its
 * run-time part before and after each test; otherwise the expected numbers would depend on which
 * tests ran earlier.
 */
#include <gtest/gtest.h>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/names/NameIdRegistry.h"
#include "tools/PackWriter.h"

namespace vorel {
namespace {

class NameIdRegistryTest : public testing::Test {
protected:
    // Reading an empty stream replaces the run-time entries with none.
    static void Forget() {
        ByteArrayInputStream nothing(Bytes(0));
        NameIdRegistry::ReadRuntimeEntries(nothing);
        NameIdRegistry::SetContext(nullptr);
    }
    NameIdRegistryTest() { Forget(); }
    ~NameIdRegistryTest() override { Forget(); }
};

TEST_F(NameIdRegistryTest, GivesEachNameItsNumber) {
    EXPECT_EQ(NameIdRegistry::GetId(u"a"), 1'000'000);
    EXPECT_EQ(NameIdRegistry::GetId(u"b"), 1'000'001);
    EXPECT_EQ(NameIdRegistry::GetId(u"a"), 1'000'000);
    NameIdRegistry::SetContext(u"other");
    // The same name in another context is a name of its own and gets the next number.
    EXPECT_EQ(NameIdRegistry::GetId(u"a"), 1'000'002);

    ByteArrayOutputStream output;
    NameIdRegistry::WriteRuntimeEntries(output);
    NameIdRegistry::SetContext(nullptr);
    // Removes the entries of the context now set, which is null: a and b go, while the a of the
    // other context stays.
    NameIdRegistry::RemoveContextEntries();
    EXPECT_TRUE(NameIdRegistry::GetName(1'000'001).IsNull());
    EXPECT_EQ(NameIdRegistry::GetName(1'000'002), u"a");
    // The lowest free number is given out again.
    EXPECT_EQ(NameIdRegistry::GetId(u"c"), 1'000'000);

    ByteArrayInputStream input(output.ToByteArray());
    // The entries read replace the present ones, so c gives way and b is back at its number.
    NameIdRegistry::ReadRuntimeEntries(input);
    EXPECT_EQ(NameIdRegistry::GetName(1'000'001), u"b");
    EXPECT_TRUE(NameIdRegistry::GetName(-1).IsNull());

    // Announces one entry but ends four bytes later. The error must leave the present entries as
    // they were.
    ByteArrayInputStream damaged({0, 0, 0, 1, 0x7F, 0, 0, 0});
    EXPECT_THROW(NameIdRegistry::ReadRuntimeEntries(damaged), FormatError);
    EXPECT_EQ(NameIdRegistry::GetName(1'000'001), u"b");
}

TEST_F(NameIdRegistryTest, ReadsWhatIsShipped) {
    PackWriter writer;
    // Only the first row is usable, and its escape becomes a line break. The others lack columns,
    // have no number in front or use 1000000, which belongs to the run-time range; they are
    // skipped without an error.
    const std::string table = "5\tx\ta\\nb\nbad\n6\tx\n1000000\tx\ty\nz\tx\ty";
    writer.Add({}, "names.txt", std::vector<uint8_t>(table.begin(), table.end()));
    const ResourcePack pack = ResourcePack::OpenFromBytes(writer.ToBytes());
    NameIdRegistry::LoadTable(&pack);
    EXPECT_EQ(NameIdRegistry::GetName(5), u"a\nb");
    EXPECT_TRUE(NameIdRegistry::GetName(6).IsNull());
    EXPECT_TRUE(NameIdRegistry::GetName(1'000'000).IsNull());
    // A null pack empties the table, so nothing shipped here reaches a later test.
    NameIdRegistry::LoadTable(nullptr);
    EXPECT_TRUE(NameIdRegistry::GetName(5).IsNull());
}

}  // namespace
}  // namespace vorel
