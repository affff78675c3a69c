/*
 * Checks how a ResourcePack finds and reads its entries, whether it was opened from bytes, a
 * resource folder, a shipped file or a code module. The first tests work on packs in memory, among
 * them SmallPack, whose fields are overwritten one at a time to see which damage is noticed when
 * the index is read and which when an entry is read. The later ones ship files into a temporary
 * content folder to see whether loose or packed data wins.
 */
#include <gtest/gtest.h>

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "engine/files/Files.h"
#include "engine/files/Resources.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/records/BinarySerializer.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"
#include "tools/PackWriter.h"

namespace vorel {
namespace {

struct NamedText {
    std::string name, content;
};

Bytes MakePack(const std::vector<NamedText>& entries) {
    PackWriter writer;
    for (const auto& [name, content] : entries)
        writer.Add({}, name, std::vector<uint8_t>(content.begin(), content.end()));
    return writer.ToBytes();
}

// Missing data reads as "none", which keeps it apart from an entry that exists but is empty.
std::string Read(const Bytes& bytes) {
    return bytes.IsNull() ? "none" : std::string(bytes.begin(), bytes.end());
}

std::string Read(const std::unique_ptr<InputStream>& stream) {
    return stream ? Read(BinarySerializer::ReadToEnd(*stream)) : "none";
}

// The entry "a" that holds "xyz", and where its fields begin.
const std::vector<uint8_t> SmallPack = {0, 0, 0, 0, 0, 0, 0, 7, 0, 0, 0, 1, 0, 0,   0,   1,  'a',
                                        0, 0, 0, 0, 0, 0, 0, 3, 0, 0, 0, 0, 3, 'x', 'y', 'z'};
// Positions in SmallPack, whose numbers have their highest byte first. The name is a single byte
// at 16, and a longer one would shift what follows. The data begins at 26 and is 7 bytes long: a
// four-byte length of its own and then the 3 bytes of content. Offsets of entries count from
// there.
enum Field : size_t {
    DataLength = 4,
    Count = 8,
    NameLength = 12,
    Offset = 17,
    Size = 21,
    Flags = 25,
    Length = 26
};

TEST(ResourcePack, FindsEntriesByAnyWayToWriteTheirNames) {
    const ResourcePack pack = ResourcePack::OpenFromBytes(MakePack({
        {"Title/Logo.PNG", "logo"},
        {"title/notes.txt", "notes"},
        {"title/en/notes.txt", "English notes"},
        {"title/320dpi/notes.txt", "notes for dense displays"},
        {"empty", ""},
    }));
    // Case and surrounding white space don't matter, but the folder has to be given, and with a
    // forward slash. Of the variants of title/notes.txt the 320dpi one goes before the English and
    // the plain one.
    const struct {
        Text name;
        std::string content;
    } cases[] = {
        {u"Title/Logo.PNG", "logo"},
        {u" title/logo.png\n", "logo"},
        {u"logo.png", "none"},
        {u"title\\logo.png", "none"},
        {u"title/notes.txt", "notes for dense displays"},
        {u"title/en/notes.txt", "English notes"},
        {u"empty", ""},
        {u"", "none"},
        {nullptr, "none"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Read(pack.ReadBytes(c.name)), c.content);
        EXPECT_EQ(Read(pack.OpenEntryStream(c.name)), c.content);
        EXPECT_EQ(pack.Exists(c.name), c.content != "none");
        // An empty entry has size 0 and a missing one -1, so the size alone tells them apart.
        EXPECT_EQ(pack.GetEntrySize(c.name), c.content == "none" ? -1 : static_cast<int>(c.content.size()));
    }
    // The names come back in lower case and in the order of the pack, with the variants listed
    // under their full names.
    EXPECT_EQ(TextTools::Join(u" ", pack.ListEntryNames()),
              u"title/logo.png title/notes.txt title/en/notes.txt title/320dpi/notes.txt empty");
}

TEST(ResourcePack, GivesTheLastOfTwoEntriesThatDifferInCase) {
    // The index holds the names first, then the offsets, sizes and flags, one column after the
    // other. An entry's data takes 5 bytes, a four-byte length and one letter, so the second
    // begins at 5 and the whole is 10 long.
    const ResourcePack pack =
        ResourcePack::OpenFromBytes({0, 0, 0, 0, 0,   0, 0, 10, 0, 0,   0, 2,  // two entries
                                     0, 0, 0, 1, 'a', 0, 0, 0,  1, 'A',        // names
                                     0, 0, 0, 0, 0,   0, 0, 5,                 // offsets
                                     0, 0, 0, 1, 0,   0, 0, 1,  0, 0,          // sizes, flags
                                     0, 0, 0, 1, 'x', 0, 0, 0,  1, 'y'});
    EXPECT_EQ(Read(pack.ReadBytes(u"a")), "y");
    EXPECT_EQ(Read(pack.ReadBytes(u"A")), "y");
    // Names are compared without case, so the two entries become one.
    EXPECT_EQ(pack.ListEntryNames().Length(), 1);
}

TEST(ResourcePack, KeepsItsEntriesWhenNewDataIsDamaged) {
    ResourcePack pack = ResourcePack::OpenFromBytes(Bytes::Of(SmallPack));
    const struct {
        const char* name;
        Field field;
        std::vector<uint8_t> value;
        // A number that is too large sends the reader past the end of the input, while a negative
        // one is refused as soon as it is seen.
        bool endsEarly;
    } cases[] = {
        {"data longer than the file", DataLength, {0x7F, 0xFF}, true},
        {"data of no length", DataLength, {0xFF, 0xFF, 0xFF, 0xFF}, false},
        {"more entries than the file holds", Count, {0x7F, 0xFF}, true},
        {"fewer than no entries", Count, {0x80}, false},
        {"name longer than the file", NameLength, {0x7F, 0xFF}, true},
        {"name of no length", NameLength, {0xFF, 0xFF, 0xFF, 0xFF}, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        std::vector<uint8_t> damaged = SmallPack;
        // Marks the new data: had the failed reading replaced the old entries, a would now give
        // "xy!" and not "xyz".
        damaged.back() = '!';
        // Shorter values overwrite just the high bytes of the field: 0x7F, 0xFF turns the data
        // length of 7 into 0x7FFF0007.
        std::copy(c.value.begin(), c.value.end(), damaged.begin() + c.field);
        ByteArrayInputStream input(Bytes::Of(damaged));
        if (c.endsEarly)
            EXPECT_THROW(pack.ReadIndex(input), EndOfStreamError);
        else
            EXPECT_THROW(pack.ReadIndex(input), FormatError);
        EXPECT_EQ(Read(pack.ReadBytes(u"a")), "xyz");
    }
    EXPECT_THROW(ResourcePack::OpenFromBytes(nullptr), NullError);
}

TEST(ResourcePack, RefusesEntriesThatAreNotInTheData) {
    const struct {
        const char* name;
        Field field;
        std::vector<uint8_t> value;
    } cases[] = {
        {"begins behind the data", Offset, {0, 0, 0, 4}},
        {"begins before the data", Offset, {0xFF, 0xFF, 0xFF, 0xFF}},
        {"ends behind the data", Length, {0, 0, 0, 4}},
        {"longer than can be counted", Length, {0x7F, 0xFF, 0xFF, 0xFF}},
        {"shorter than nothing", Length, {0xFF, 0xFF, 0xFF, 0xFF}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        std::vector<uint8_t> damaged = SmallPack;
        std::copy(c.value.begin(), c.value.end(), damaged.begin() + c.field);
        // Opening still succeeds, because the place of an entry is checked when that entry is
        // read.
        const ResourcePack pack = ResourcePack::OpenFromBytes(Bytes::Of(damaged));
        EXPECT_THROW(pack.ReadBytes(u"a"), IndexError);
    }
}

TEST(ResourcePack, RefusesForeignStoredForms) {
    std::vector<uint8_t> bytes = SmallPack;
    bytes[Flags] = 1;
    EXPECT_THROW(ResourcePack::OpenFromBytes(Bytes::Of(bytes)).ReadBytes(u"a"), FormatError);
    // Clears the low byte of the size, which makes it 0. The flag no longer matters then, and the
    // length in front of the data says how much to read.
    bytes[Size + 3] = 0;
    EXPECT_EQ(Read(ResourcePack::OpenFromBytes(Bytes::Of(bytes)).ReadBytes(u"a")), "xyz");
}

TEST(ResourcePack, HasNothingOnceClosed) {
    ResourcePack pack = ResourcePack::OpenFromBytes(Bytes::Of(SmallPack));
    // Once closed, the pack answers lookups as if the entry were missing, whereas listing the
    // names is an error.
    pack.Close();
    EXPECT_FALSE(pack.Exists(u"a"));
    EXPECT_EQ(pack.GetEntrySize(u"a"), -1);
    EXPECT_EQ(Read(pack.ReadBytes(u"a")), "none");
    EXPECT_THROW(pack.ListEntryNames(), Error);
}

TEST(ResourcePack, ReadsLines) {
    const ResourcePack pack = ResourcePack::OpenFromBytes(MakePack({{"lines.txt", "one\n\n three"}}));
    EXPECT_EQ(TextTools::Join(u"|", TextTools::ReadLines(pack, u"lines.txt")), u"one|| three");
    // The last argument drops the empty line; the space before "three" stays in both cases.
    EXPECT_EQ(TextTools::Join(u"|", TextTools::ReadPackLines(pack, u"lines.txt", true)), u"one| three");
    EXPECT_TRUE(TextTools::ReadLines(pack, u"other.txt").IsNull());
}

class ShippedPackTest : public testing::Test {
protected:
    void Ship(const std::string& name, const Bytes& bytes) {
        engine::Files::Write(content / name, bytes.Span());
        // Without this the next lookup might not know of the file just written.
        engine::Resources::Refresh();
    }
    void Ship(const std::string& name, std::string_view text) {
        Ship(name, Bytes::Of({reinterpret_cast<const uint8_t*>(text.data()), text.size()}));
    }

    const TemporaryFolder content;
    // Declared after content because it takes the path of that folder.
    const EnvironmentGuard folder{"CONCOURSE_CONTENT", content.Path().c_str()};
};

TEST_F(ShippedPackTest, LooseFilesBeatPackedEntries) {
    Ship("title.pack", MakePack({{"logo.png", "packed"}, {"sky.png", "packed sky"}}));
    Ship("title/logo.png", "loose");
    Ship("title/tables.bytes", "raw");

    for (const Text& name : {Text(u"title"), Text(u"title/")}) {
        SCOPED_TRACE(name);
        ResourcePack pack = ResourcePack::OpenFromResourceFolder(name);
        EXPECT_EQ(pack.GetResourcePrefix(), u"title/");
        // A pack opened from a folder has no list of names, which shows as null and not as an
        // error.
        EXPECT_TRUE(pack.ListEntryNames().IsNull());

        // The ending isn't compared, so the three names lead to the same loose file, which hides
        // the packed logo.
        for (const Text& logo : {Text(u"logo.png"), Text(u"logo.GIF"), Text(u"logo.bmp")}) {
            SCOPED_TRACE(logo);
            EXPECT_TRUE(pack.Exists(logo));
            EXPECT_EQ(pack.GetEntrySize(logo), 5);
            EXPECT_EQ(Read(pack.ReadBytes(logo)), "loose");
            EXPECT_EQ(Read(pack.OpenEntryStream(logo)), "loose");
        }
        // Exists asks for loose files alone, while the size and the bytes also come from
        // title.pack, where "packed sky" takes 10 bytes.
        EXPECT_FALSE(pack.Exists(u"sky.png"));
        EXPECT_EQ(pack.GetEntrySize(u"sky.png"), 10);
        EXPECT_EQ(Read(pack.ReadBytes(u"sky.png")), "packed sky");
        EXPECT_TRUE(pack.Exists(u"tables"));
        EXPECT_EQ(Read(pack.ReadBytes(u"tables")), "raw");

        pack.Close();
        EXPECT_EQ(Read(pack.ReadBytes(u"logo.png")), "none");
    }
    // Opening a folder that holds nothing succeeds, and its entries are simply missing.
    EXPECT_EQ(Read(ResourcePack::OpenFromResourceFolder(u"other").ReadBytes(u"logo.png")), "none");
}

TEST_F(ShippedPackTest, ErrorsNameTheFile) {
    const Bytes sound = MakePack({{"a", "shipped"}});
    Ship("sound.pack", sound);
    // The three names fail in different ways: this pack lacks its last byte, the next one claims
    // -1 entries, and the third doesn't exist. The message has to name the file in each case.
    Ship("torn.pack", Bytes::Of(sound.Range(0, sound.Length() - 1)));
    Ship("lying.pack", Bytes{0, 0, 0, 0, 0, 0, 0, 0, 255, 255, 255, 255});
    EXPECT_EQ(Read(ResourcePack::OpenShipped(u"sound.pack").ReadBytes(u"a")), "shipped");
    // Looking for a missing pack gives an empty answer, whereas OpenShipped throws.
    EXPECT_FALSE(ResourcePack::FindShipped(u"missing.pack"));

    for (const std::string name : {"torn.pack", "lying.pack", "missing.pack"}) {
        try {
            ResourcePack::OpenShipped(Text::FromUtf8(name));
            // Reached only if OpenShipped didn't throw, in which case the test has to fail.
            ADD_FAILURE() << name;
        } catch (const Error& error) {
            EXPECT_NE(std::string(error.what()).find(name), std::string::npos) << error.what();
        }
    }
}

// Offers two resources whose names both end in title.pack. The Logo.png in the pack carries the
// full name it was opened by.
class TestModule : public CodeModule {
public:
    Array<Text> ListResourceNames() const override { return {u"Module.Xtitle.pack", u"Module.title.pack"}; }
    std::unique_ptr<InputStream> OpenResource(const Text& name) const override {
        return std::make_unique<ByteArrayInputStream>(
            MakePack({{"Logo.png", "embedded " + name.ToUtf8()}, {"sky.png", "embedded sky"}}));
    }
};

TEST_F(ShippedPackTest, ModulesCarryPacksThatShippedFilesReplace) {
    // A loose file under overrides/title takes the place of one entry of the embedded title.pack,
    // and the others stay embedded. The size reported is that of the replacement, 8 bytes.
    Ship("overrides/title/Logo.png", "replaced");
    Ship("shipped.pack", MakePack({{"a", "shipped"}}));

    const ResourcePack embedded = ResourcePack::OpenFromModuleResource(TestModule(), u"title.pack");
    EXPECT_EQ(Read(embedded.ReadBytes(u"logo.png")), "replaced");
    EXPECT_EQ(embedded.GetEntrySize(u"logo.png"), 8);
    EXPECT_EQ(Read(embedded.ReadBytes(u"sky.png")), "embedded sky");

    // A shipped pack of the same name serves instead of the module's, even though this module
    // lists no such resource. If there is neither, opening throws.
    EXPECT_EQ(Read(ResourcePack::OpenFromModuleResource(TestModule(), u"shipped.pack").ReadBytes(u"a")),
              "shipped");
    EXPECT_THROW(ResourcePack::OpenFromModuleResource(TestModule(), u"none.pack"), IoError);
}

}  // namespace
}  // namespace vorel
