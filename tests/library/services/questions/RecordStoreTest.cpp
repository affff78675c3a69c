/*
 * Records go to the server as parts made of numbers and of texts with their length in front, and
 * come back the same way. The tests build such parts by hand, let a local server return them, and
 * compare both the request it heard and the records read from the reply. Others pin the packing of
 * values by their key and the handing over of files by a code. The last test cuts each kind of
 * reply at each length and turns each of its bits, to show that only library errors come out.
 */
#include <gtest/gtest.h>

#include <functional>
#include <string>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/questions/RecordStore.h"
#include "library/services/questions/StoredFiles.h"
#include "library/services/questions/StoredValues.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/records/BinarySerializer.h"
#include "tests/ScriptedWeb.h"
#include "tests/TextBytes.h"
#include "tests/server/GameServer.h"

namespace vorel {
namespace {

/// Numbers and texts as the server writes them.
class Part {
public:
    // Returns itself so that a part can be written as one chain in the order of its bytes.
    Part& Add(int32_t number) {
        BinarySerializer::WriteInt32(output, number);
        return *this;
    }
    Part& Add(std::string_view text) {
        BinarySerializer::WriteByteArray(output, ToBytes(text));
        return *this;
    }
    // Lets a finished chain stand wherever a std::string is expected, as in the replies.
    operator std::string() const { return ToString(output.ToByteArray()); }

private:
    ByteArrayOutputStream output;
};

class RecordStoreTest : public testing::Test {
protected:
    class Client : public WebResourceClient {
    public:
        explicit Client(const Text& address) {
            // The session is already logged in, so no login comes before the request under test.
            // The user number 5 is the owner in the expected bodies.
            SetSession({.baseAddress = address, .isLoggedIn = true, .userNumber = u"5"});
        }
    };

    GameRequest heard;
    std::vector<std::string> reply;
    // The handler uses the two members above, so they must be declared before the server and
    // outlive it. The client needs the server's address and comes last.
    GameServer server{[this](const GameRequest& request) {
        heard = request;
        return GameServer::Parts(reply);
    }};
    Client client{server.GetAddress()};
};

TEST(ServerRecord, AnswersBeforeItsOwnValues) {
    ServerRecord record(3, 4);
    // Spaces around a key are dropped and those of a value are kept, so c is " x". Without "=" the
    // b is a key that has no value yet.
    record.ParseText(u"a=1, b ,c= x");
    record.SetLong(u"a", 2);
    // The key is there as a value already, and GetKeys names it once.
    record.AddKey(u"a");
    EXPECT_EQ(record.GetKeys(), (std::vector<Text>{u"a", u"b", u"c"}));
    EXPECT_EQ(record.GetInt(u"a"), 2);
    // The answer goes before the record's own 2 but doesn't replace it: the text below lists both.
    record.SetAnswer(u"a", ToBytes("7"));
    EXPECT_EQ(record.GetInt(u"a"), 7);
    EXPECT_EQ(record.GetText(u"c"), u" x");
    EXPECT_FALSE(record.Has(u"b"));
    // A missing number reads as the smallest int32, so it can't be mistaken for a stored 0.
    EXPECT_EQ(record.GetInt(u"b"), std::numeric_limits<int32_t>::min());

    EXPECT_EQ(record.ToText(),
              u"record -1, owner 3, kind 4\nvalue a: 2\nkey b: (none)\nvalue c:  x\nkey a: 7");

    ByteArrayOutputStream output;
    record.Write(output);
    ByteArrayInputStream input(output.ToByteArray());
    ServerRecord copy;
    copy.Read(input);
    EXPECT_EQ(copy.GetOwner(), 3);
    EXPECT_EQ(copy.GetInt(u"a"), 7);
    EXPECT_EQ(copy.GetKeys(), record.GetKeys());
}

TEST_F(RecordStoreTest, StoresValuesAndReadsOthersInOneExchange) {
    ServerRecord late = ServerRecord::ForCurrentUser(3, false);
    late.SetText(u"name", u" O'Hare ");
    // This key never reaches the server: the expected body has only the name for this record.
    late.SetText(u"own.note", u"stays here");
    ServerRecord early = ServerRecord::ForCurrentUser(1, true);
    early.SetLong(u"year", 12);
    early.AddKey(u"file");

    const std::string packed =
        ToString(StoredValues::EncodeValue(RecordKey::MainTable, u"file", ToBytes(std::string(500, 'x'))));
    reply = {Part().Add(-1).Add(5).Add(1).Add(1).Add("file").Add(packed), ""};
    const auto stored = RecordStore::StoreRecords(std::vector{late, early});
    // One request carries three actions. The record that replaces goes first although it was
    // passed second, then comes the one that is added, then the key to read.
    EXPECT_EQ(heard.Get(RequestParameter::Action), "replace,add,read");
    // Texts are trimmed, quoted and have their quotes doubled, so " O'Hare " becomes 'O''Hare',
    // while the number 12 goes without quotes.
    const std::string body = Part()
                                 .Add(1)
                                 .Add(-1)
                                 .Add(5)
                                 .Add(1)
                                 .Add(1)
                                 .Add("year")
                                 .Add("12")
                                 .Add(1)
                                 .Add(-1)
                                 .Add(5)
                                 .Add(3)
                                 .Add(1)
                                 .Add("name")
                                 .Add("'O''Hare'")
                                 .Add(1)
                                 .Add(-1)
                                 .Add(5)
                                 .Add(1)
                                 .Add(1)
                                 .Add("file")
                                 .Add(-1);
    EXPECT_EQ(std::string(heard.body.begin(), heard.body.end()), body);
    ASSERT_EQ(stored.size(), 2u);
    // The results are in the order of the arguments, not in that of the body.
    EXPECT_FALSE(stored[0].IsAnswered());
    EXPECT_TRUE(stored[1].IsAnswered());
    EXPECT_EQ(stored[1].GetBytes(u"file").Length(), 500);

    // The first reply is too short for a number. The second tells of a record of owner 6, who
    // wasn't asked about.
    for (const std::string& wrong :
         {std::string("\0\0", 2), std::string(Part().Add(-7).Add(6).Add(1).Add(0))}) {
        reply = {wrong};
        EXPECT_THROW(RecordStore::StoreRecord(early), Error);
    }
}

TEST_F(RecordStoreTest, AsksForThoseInARange) {
    // The values follow the owner 9 and the kind 2 in the order of the keys asked for. The length
    // -1 stands for the missing year, which reads as null.
    reply = {Part().Add(9).Add(2).Add("Kyoto").Add(-1)};
    const auto found = RecordStore::QueryRecords({.table = u"stations",
                                                  .keys = u" name , year",
                                                  .condition = u"name=a'b,year=1",
                                                  .mode = 2,
                                                  .rangeKey = u"year",
                                                  .minimum = 10,
                                                  .maximum = 20});
    // The limits 10 and 20 arrive as one number, 15, halfway between them.
    EXPECT_EQ(heard.Get(RequestParameter::Range), "year,15");
    EXPECT_EQ(heard.Get(RequestParameter::Keys), "name,year");
    // The text value is quoted, and the quote in it doubled, but the number stays bare. The keys
    // lose their spaces.
    EXPECT_EQ(heard.Get(RequestParameter::Condition), "name='a''b',year=1");
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0].GetOwner() * 10 + found[0].GetKind(), 92);
    EXPECT_EQ(found[0].GetText(u"name"), u"Kyoto");
    EXPECT_TRUE(found[0].GetText(u"year").IsNull());
}

TEST_F(RecordStoreTest, RanksInTwoLists) {
    // One record: owner 9, kind 2, rank 31, then the name.
    const std::string list = Part().Add(1).Add(9).Add(2).Add(31).Add("Kyoto");
    reply = {list};
    const auto ranked = RecordStore::QueryRanked({.owner = u"5", .keys = u"name"});
    EXPECT_EQ(ranked[0].at(0).GetInt(RecordKey::Rank), 31);
    // A reply with one list leaves the second empty, while a third list has no place and throws.
    EXPECT_TRUE(ranked[1].empty());
    reply = {list, list, list};
    EXPECT_THROW(RecordStore::QueryRanked({.keys = u"name"}), IndexError);
}

TEST_F(RecordStoreTest, HandsFilesOverByACode) {
    std::string stored;
    // Keeps the body of an upload and answers with a code. Otherwise it puts the file parameter
    // before what is stored, which shows the code that was sent.
    GameServer files([&](const GameRequest& request) {
        if (request.hasBody) stored.assign(request.body.begin(), request.body.end());
        return GameServer::Payload(request.hasBody ? "K7" : request.Get(RequestParameter::File) + stored);
    });
    // Made after the fixture's client, so the static calls now go to this one and its server.
    const Client other(files.GetAddress());
    const Bytes data = ToBytes(std::string(10'000, 'x'));
    EXPECT_EQ(StoredFiles::UploadStoredFile(StoredFiles::PackIfSmaller(data)), u"K7");
    EXPECT_LT(stored.size(), 2000u);
    EXPECT_EQ(ToString(StoredFiles::DownloadStoredFile(u"")), ToString(data));
    stored = "12";
    // The code "3" before the stored "12" reads as the number 312.
    EXPECT_EQ(StoredFiles::MarkStoredFileUsed(u"3"), 312);
    // Here the reply is "x12", which is no number. This call throws, while the one below answers
    // -1.
    EXPECT_THROW(StoredFiles::WithdrawStoredFile(u"x"), FormatError);
    EXPECT_EQ(StoredFiles::GetStoredFileLong(u"x", 1), -1);
}

// The table and the trimmed key decide how a value is written. A "t" needs a number before the
// colon to mean text, so "t12:x" is one and "tx:x" isn't. A key unknown to the text table, or a
// null table, gives Unknown.
TEST(StoredValues, ArePackedByTheirKey) {
    using enum StoredValues::ValueKind;
    const struct {
        Text table, key;
        StoredValues::ValueKind kind;
    } cases[] = {
        {RecordKey::MainTable, u" name ", TextValue},
        {RecordKey::MainTable, u"t12:x", TextValue},
        {RecordKey::MainTable, u"tx:x", Plain},
        {RecordKey::MainTable, u"picture:1", Packed},
        {RecordKey::MainTable, u"year", Plain},
        {RecordKey::TextTable, u"text", TextValue},
        {RecordKey::TextTable, u"name", Unknown},
        {nullptr, u"name", Unknown},
    };
    for (const auto& c : cases) EXPECT_EQ(StoredValues::ClassifyValue(c.table, c.key), c.kind) << c.key;

    const auto encode = [](const Text& key, std::string_view value) {
        return ToString(StoredValues::EncodeValue(RecordKey::MainTable, key, ToBytes(value)));
    };
    EXPECT_EQ(encode(u"name", " null "), " null ");
    // Too short to gain from packing, the value is kept as it is behind a zero byte. The length 4
    // is needed, since the literal would otherwise end at that zero.
    EXPECT_EQ(encode(u"file", "abc"), std::string("\0abc", 4));
    // The three letters have nothing behind them to unpack, so they come back unchanged.
    EXPECT_EQ(ToString(StoredFiles::UnpackTagged(ToBytes("ZIP"))), "ZIP");
    EXPECT_EQ(ToString(StoredFiles::PackIfSmaller(ToBytes("abc"))), "abc");
}

TEST_F(RecordStoreTest, RefusesPartsThatAreCutAndSurvivesTurnedBits) {
    ServerRecord question(5, 1);
    question.AddKey(u"file");
    const std::string packed =
        ToString(StoredValues::EncodeValue(RecordKey::MainTable, u"file", ToBytes(std::string(200, 'x'))));
    const struct {
        const char* name;
        std::string part;
        std::function<void()> ask;
    } cases[] = {
        {"store",
         Part().Add(7).Add(5).Add(1).Add(1).Add("file").Add(packed),
         [&] { RecordStore::StoreRecord(question); }},
        {"query", Part().Add(5).Add(1).Add("Kyoto"), [] { RecordStore::QueryRecords({.keys = u"name"}); }},
        {"ranking",
         Part().Add(1).Add(5).Add(1).Add(3).Add("Kyoto"),
         [] { RecordStore::QueryRanked({.keys = u"name"}); }},
    };
    std::string part;
    const ScriptedWeb web(
        [&](const engine::WebMessage&) { return ScriptedReply{"OK\n" + std::string(Part().Add(part))}; });
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        part = c.part;
        // The undamaged part must pass first, or the failures below would prove nothing.
        EXPECT_NO_THROW(c.ask());
        // Starts at 1, so an empty part isn't tried. Each shorter form must throw, as none may
        // pass for a whole record.
        for (size_t length = 1; length < c.part.size(); ++length) {
            part = c.part.substr(0, length);
            EXPECT_THROW(c.ask(), Error) << length;
        }
        for (size_t bit = 0; bit < 8 * c.part.size(); ++bit) {
            part = c.part;
            // Turns one bit: for bit 17 that is bit 1 of byte 2. The remainder is taken before the
            // shift.
            part[bit / 8] ^= static_cast<char>(1 << bit % 8);
            // A turned bit may still give a readable part, such as another letter in a name, so
            // both a result and an Error are accepted.
            try {
                c.ask();
            } catch (const Error&) {  // any other exception fails the test
            }
        }
    }
}

}  // namespace
}  // namespace vorel
