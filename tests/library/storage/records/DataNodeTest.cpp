/*
 * Checks how trees of nodes are stored, read back and run frame by frame. A sequence holds a chain
 * of nodes, and groups opened with BeginGroup hang further chains beneath the last node. Run hands
 * the nodes that are due to a handler, which returns true when a node is finished and may change
 * the sequence meanwhile. Payload classes have to be registered by name before they are stored or
 * read.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/values/Error.h"
#include "library/storage/names/SerializableTypes.h"
#include "library/storage/records/BinarySerializer.h"
#include "library/storage/records/DataNodeSequence.h"

namespace vorel {
namespace {

const NamedKey Wait(1, u"Test", u"Wait");
const NamedKey Walk(2, u"Test", u"Walk");
const NamedKey Talk(3, u"Test", u"Talk");

struct Ticket : BinarySerializable {
    int32_t number = 0;
    void Write(OutputStream& output) const override { BinarySerializer::WriteInt32(output, number); }
    void Read(InputStream& input) override { number = BinarySerializer::ReadInt32(input); }
};
// It inherits all it needs to be written, yet it is not registered itself; the registration of
// Ticket does not extend to it.
struct Stranger : Ticket {};

Bytes Store(const DataNodeSequence& sequence) {
    ByteArrayOutputStream output;
    sequence.Write(output);
    return output.ToByteArray();
}

// Reads into the sequence it is given rather than a new one, so a test can see what a failed read
// leaves behind.
DataNodeSequence& Restore(DataNodeSequence& sequence, const Bytes& bytes) {
    ByteArrayInputStream input(bytes);
    sequence.Read(input);
    return sequence;
}

// Builds two nodes in the main chain, with one more beneath the first. The first uses number, long
// and text arrays, a null among the texts, a null array, a payload and the extra part.
DataNodeSequence& AddSample(DataNodeSequence& sequence) {
    SerializableTypes::Register<Ticket>(u"Ticket");
    const auto ticket = MakeRef<Ticket>();
    ticket->number = 77;
    const Ref<DataNode> first = sequence.Append(MakeRef<DataNode>(Wait,
                                                                  Array<int32_t>{5, -6},
                                                                  Array<int64_t>{1LL << 40},
                                                                  Array<Text>{u"駅", nullptr},
                                                                  nullptr,
                                                                  ticket));
    first->GetExtra().emplace().position = {1, 2, 3};
    first->GetExtra()->values = {8};
    sequence.BeginGroup();
    sequence.Append(MakeRef<DataNode>(Talk));
    sequence.EndGroup();
    sequence.Append(MakeRef<DataNode>(Walk));
    return sequence;
}

TEST(DataNode, ComesBackAsItWasStored) {
    DataNodeSequence original, copy;
    const Bytes bytes = Store(AddSample(original));
    Restore(copy, bytes);

    // The node inside the group is not counted here; FindAll below does find it.
    ASSERT_EQ(copy.Count(), 2);
    EXPECT_EQ(copy.Last()->GetTag(), Walk);
    const Ref<DataNode> head = copy.GetHead();
    EXPECT_EQ(head->ToText(), original.GetHead()->ToText());
    EXPECT_EQ(head->GetInt(1), -6);
    EXPECT_EQ(head->GetLongs()[0], 1LL << 40);
    EXPECT_EQ(head->GetTexts()[0], u"駅");
    EXPECT_TRUE(head->GetTexts()[1].IsNull());
    EXPECT_TRUE(head->GetBlocks().IsNull());
    EXPECT_EQ(dynamic_cast<const Ticket&>(*head->GetPayload()).number, 77);
    EXPECT_EQ(head->GetExtra()->position.z, 3);
    EXPECT_EQ(head->GetExtra()->values[0], 8);
    EXPECT_EQ(copy.FindAll(Talk.GetCode()).size(), 1u);

    // The data is cut off at every possible length, and each piece must be refused. The sequence
    // still holds the head of the complete read, so a read replaces the content only once it has
    // succeeded.
    for (int32_t length = 0; length < bytes.Length(); ++length)
        EXPECT_THROW(Restore(copy, Bytes::Of(bytes.Range(0, length))), Error) << length;
    EXPECT_EQ(copy.GetHead(), head) << "damaged data changes nothing";
}

TEST(DataNode, MakesOnlyObjectsOfRegisteredClasses) {
    DataNodeSequence sequence;
    sequence.Append(MakeRef<DataNode>(Wait, nullptr, nullptr, nullptr, nullptr, MakeRef<Stranger>()));
    // Storing already fails, so no data arises that could not be read later.
    EXPECT_THROW(Store(sequence), Error);

    ByteArrayOutputStream output;
    output.WriteByte(1);
    output.Write(std::vector<uint8_t>(1 + 4 + 4, 0));      // no tag, the counts
    output.Write(std::vector<uint8_t>(4 * 4, 0xFF));       // no arrays
    output.Write(std::vector<uint8_t>{1, 0x7F, 0, 0, 0});  // a payload of a class that nobody knows
    output.Write(std::vector<uint8_t>(100, 0));
    EXPECT_THROW(Restore(sequence, output.ToByteArray()), FormatError);
}

TEST(DataNode, BearsLongChainsAndRefusesDeepTrees) {
    DataNodeSequence chain, copy;
    // Long chains are ordinary, so their length must not use up the stack when they are stored,
    // read or destroyed.
    for (int i = 0; i < 50'000; ++i) chain.Append(MakeRef<DataNode>(Wait));
    EXPECT_EQ(Restore(copy, Store(chain)).Count(), 50'000);

    DataNodeSequence deep;
    // Each group is opened within the one before. Nesting is limited, unlike length, and the limit
    // is checked when storing.
    for (int i = 0; i < 1000; ++i) deep.BeginGroup();
    EXPECT_THROW(Store(deep), FormatError);
}

/// Every node lasts as many frames as its first number says.
class Recorder {
public:
    bool operator()(DataNodeSequence&, DataNode& node) {
        log += node.GetTag().GetFieldName().ToUtf8() + std::to_string(node.GetDispatchCount()) + " ";
        // The dispatch count starts at 0, so a node that lasts two frames returns false at 0 and
        // true at 1.
        return node.GetDispatchCount() + 1 >= node.GetInt(0);
    }
    std::string log;
};

Ref<DataNode> Lasting(const NamedKey& tag, int32_t frames) {
    return MakeRef<DataNode>(tag, Array<int32_t>{frames});
}

TEST(DataNodeSequence, RunsChainsSideBySideBeforeTheirCommand) {
    Recorder recorder;
    // Passed by reference, because the sequence would otherwise keep a copy of the recorder, and
    // the log read below would stay empty.
    DataNodeSequence sequence(std::ref(recorder));
    // This command gets two chains beneath it: Walk for two frames, and Talk for one followed by
    // Wait for two. The last Talk stands behind the command in the main chain.
    sequence.Append(Lasting(Wait, 1));
    sequence.BeginGroup();
    sequence.Append(Lasting(Walk, 2));
    sequence.EndGroup();
    sequence.BeginGroup();
    sequence.Append(Lasting(Talk, 1));
    sequence.Append(Lasting(Wait, 2));
    sequence.EndGroup();
    sequence.Append(Lasting(Talk, 1));

    // In the first frame Talk ends and the Wait after it starts at once; the command comes last
    // and finishes too. Its chains still have work, so the final Talk has to wait until Walk and
    // Wait end in the second frame.
    const char* frames[] = {
        "Walk0 Talk0 Wait0 Wait0 ",  // the command itself goes on beside what lies beneath it
        "Walk1 Wait1 Talk0 ",
        "",
    };
    for (const char* frame : frames) {
        sequence.Run();
        // The exchange empties the log, so each frame is compared on its own.
        EXPECT_EQ(std::exchange(recorder.log, ""), frame);
    }
    EXPECT_TRUE(sequence.IsEmpty());
}

TEST(DataNodeSequence, LetsHandlersChangeWhatFollows) {
    std::string log;
    // At its first call Wait hangs a Talk beneath itself and stays; at its second it adds two more
    // and ends. Walk clears the sequence.
    DataNodeSequence sequence([&](DataNodeSequence& self, DataNode& node) {
        log += node.GetTag().GetFieldName().ToUtf8() + " ";
        if (node.GetTag() == Talk) return true;
        if (node.GetTag() == Walk) {
            self.Clear();
            return false;
        }
        if (node.GetDispatchCount() > 0) {
            self.Append(MakeRef<DataNode>(Talk));
            self.SetPrepend().Append(MakeRef<DataNode>(Talk));
            return true;
        }
        self.BeginGroup();
        self.Append(MakeRef<DataNode>(Talk));
        self.EndGroup();
        return false;
    });
    sequence.Append(MakeRef<DataNode>(Wait));
    sequence.Append(MakeRef<DataNode>(Walk));
    sequence.Append(MakeRef<DataNode>(Talk));
    sequence.Run();
    // All of this happens in one Run. Both added Talks come before Walk, which was already
    // waiting, and the Talk queued behind Walk never runs because Walk removed it.
    EXPECT_EQ(log, "Wait Talk Wait Talk Talk Walk ");
    EXPECT_TRUE(sequence.IsEmpty());

    // The return type must be written out, since a lambda that only throws would be taken to
    // return void.
    sequence.SetHandler([](DataNodeSequence&, DataNode&) -> bool { throw IoError("the door is stuck"); });
    sequence.Append(MakeRef<DataNode>(Wait));
    EXPECT_THROW(sequence.Run(), IoError);
    // The error passes through Run, and the node that caused it stays the current one.
    EXPECT_EQ(sequence.CurrentTag(), Wait);
    // Without a handler a node counts as finished, so the sequence can run empty.
    sequence.SetHandler(nullptr);
    sequence.Run();
    EXPECT_TRUE(sequence.IsEmpty());
}

TEST(DataNodeStepCursor, DividesTheFramesOfACommand) {
    std::string steps, holds;
    for (int32_t frame = 0; frame < 6; ++frame) {
        // A cursor is made anew for each frame, and each Step takes the next segment of the
        // timeline, so the calls must come in the same order every time.
        DataNodeStepCursor cursor(frame);
        steps += cursor.Step(3) ? 'a' : '-';
        steps += cursor.Step(0) ? '!' : '-';
        steps += cursor.Step(2) ? 'b' : '-';
        steps += cursor.IsComplete() ? ". " : " ";
        DataNodeStepCursor holding(frame);
        holding.Step(3);
        holds += holding.StepHold(2) ? 'b' : '-';
    }
    // Step(3) covers frames 0 to 2 and Step(2) frames 3 and 4. The segment of length 0 fires once,
    // at frame 3, together with the start of the next. Frame 5 lies behind them all and is
    // complete.
    EXPECT_EQ(steps, "a-- a-- a-- -!b --b ---. ");
    // StepHold starts at frame 3 as well, but stays true at frame 5, after its two frames are
    // over.
    EXPECT_EQ(holds, "---bbb");

    DataNodeStepCursor cursor(4);
    cursor.Step(3);
    cursor.Step(2);
    // Frame 4 less the three frames of the first segment leaves 1, counted from 0.
    EXPECT_EQ(cursor.previousRemaining, 1) << "the second frame of its segment";
    // Frame 4 is not complete by itself, as the fifth group of steps shows; taking one from this
    // field ends the command early.
    cursor.elapsed -= 1;
    EXPECT_TRUE(cursor.IsComplete()) << "cut short";
}

}  // namespace
}  // namespace vorel
