/*
 * Stores a tree of commands in binary form, reads it back, and works out which segment of a
 * command a frame belongs to. Writing and reading follow a chain in a loop and recurse only for
 * what lies beneath a node. Each reading method has to take the fields in exactly the order of its
 * writing counterpart, since the data holds no field names. The step cursor isn't stored, because
 * a sequence builds a new one for every dispatch.
 */
#include "library/storage/records/DataNode.h"

#include <string>
#include <utility>

#include "library/foundation/values/BoxedPrimitives.h"
#include "library/storage/names/NameIdRegistry.h"
#include "library/storage/names/SerializableTypes.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

/// Keeps damaged data from nesting deeper than the stack allows.
class DepthGuard {
public:
    [[nodiscard]] DepthGuard() {
        // The check comes before the count goes up, so a refused level leaves it unchanged, as its
        // destructor won't run. With 100 levels open, the next one throws.
        if (depth >= Limit) throw FormatError("node tree: more than " + std::to_string(Limit) + " levels");
        ++depth;
    }
    ~DepthGuard() { --depth; }
    DepthGuard(const DepthGuard&) = delete;
    DepthGuard& operator=(const DepthGuard&) = delete;

private:
    static constexpr int Limit = 100;
    static inline thread_local int depth = 0;
};

// A null payload is the byte 0 alone. Otherwise come the byte 1, the number of the class name and
// the optional value, whose own presence flag `ReadPayload` takes before the contents.
void WritePayload(OutputStream& output, const Ref<BinarySerializable>& payload) {
    output.WriteByte(payload ? 1 : 0);
    if (!payload) return;
    const Text type = SerializableTypes::FindName(*payload);
    if (type.IsNull()) throw Error("node tree: a payload is of a class that isn't registered");
    BinarySerializer::WriteInt32(output, NameIdRegistry::GetId(type));
    BinarySerializer::WriteOptional(output, payload);
}

Ref<BinarySerializable> ReadPayload(InputStream& input) {
    if (!BinarySerializer::ReadBoolean(input)) return nullptr;
    const int32_t id = BinarySerializer::ReadInt32(input);
    const Ref<BinarySerializable> payload = SerializableTypes::Create(NameIdRegistry::GetName(id));
    if (!payload) throw FormatError("node tree: no class has the number " + std::to_string(id));
    if (!BinarySerializer::ReadBoolean(input)) return nullptr;
    payload->Read(input);
    return payload;
}

}  // namespace

// With a dispatch count of 5, `Step(3)` finds 5 frames remaining, which isn't below 3, and leaves
// 2. `Step(4)` then finds 2, returns true and leaves -2, so later segments return false. Since
// each call moves the cursor, a handler can't skip a segment that it has no use for.
bool DataNodeStepCursor::Step(int32_t frames) {
    return StepHold(frames) && (frames == 0 || previousRemaining < frames);
}

bool DataNodeStepCursor::StepHold(int32_t frames) {
    previousRemaining = remaining;
    elapsed += frames;
    remaining -= frames;
    // A segment of 0 frames is a single moment, met only when the segments before it add up to the
    // dispatch count.
    return frames == 0 ? previousRemaining == 0 : previousRemaining >= 0;
}

void DataNodeExtra::Reset() {
    position = {};
    a = b = c = d = -1;
}

void DataNodeExtra::Write(OutputStream& output) const {
    BinarySerializer::WriteValue(output, position);
    for (const int32_t number : {a, b, c, d}) BinarySerializer::WriteInt32(output, number);
    BinarySerializer::WriteArray(output, values);
    output.WriteByte(resetsOnDispatch ? 1 : 0);
}

void DataNodeExtra::Read(InputStream& input) {
    position = BinarySerializer::ReadValue<FloatVector3>(input);
    for (int32_t* number : {&a, &b, &c, &d}) *number = BinarySerializer::ReadInt32(input);
    values = BinarySerializer::ReadTypedArray<int32_t>(input);
    resetsOnDispatch = BinarySerializer::ReadBoolean(input);
}

// Only the integers are copied, because `SetInt` writes into them and would otherwise change the
// caller's array.
DataNode::DataNode(const NamedKey& tag, const Array<int32_t>& integers, const Array<int64_t>& longs,
                   const Array<Text>& texts, const Array<Bytes>& blocks,
                   const Ref<BinarySerializable>& payload)
    : tag(tag),
      integers(integers.IsNull() ? integers : integers.Copy()),
      longs(longs),
      texts(texts),
      blocks(blocks),
      payload(payload) {}

// While the use count is 1, this loop is the sole owner. Taking `next` out first means that the
// node being dropped has no chain left to destroy in turn. A node that something else holds ends
// the loop and keeps the rest of the chain.
DataNode::~DataNode() {
    // One after the other: a long chain would exhaust the stack.
    Ref<DataNode> following = std::move(next);
    while (following.use_count() == 1) following = std::exchange(following->next, nullptr);
}

Text DataNode::ToText() const {
    return tag.ToText() + u", step " + BoxedInt::ToText(dispatchCount);
}

// The next node stands in the middle of each. So a chain is stored as the beginnings of its nodes, then their
// ends from the last to the first.

void DataNode::Write(OutputStream& output) const {
    // For A, B, C the output is start A, 1, start B, 1, start C, 0, end C, end B, end A. One guard
    // covers the whole chain, so only nesting counts against the limit.
    const DepthGuard depth;
    std::vector<const DataNode*> chain;
    for (const DataNode* node = this; node; node = node->next.get()) {
        node->WriteBeforeNext(output);
        output.WriteByte(node->next ? 1 : 0);
        chain.push_back(node);
    }
    for (; !chain.empty(); chain.pop_back()) chain.back()->WriteAfterNext(output);
}

void DataNode::Read(InputStream& input) {
    const DepthGuard depth;
    // These pointers don't own the nodes; the `next` links do, as a new node is linked before it
    // is read.
    std::vector<DataNode*> chain;
    for (DataNode* node = this; node; node = node->next.get()) {
        node->ReadBeforeNext(input);
        node->next = BinarySerializer::ReadBoolean(input) ? MakeRef<DataNode>() : nullptr;
        chain.push_back(node);
    }
    for (; !chain.empty(); chain.pop_back()) chain.back()->ReadAfterNext(input);
}

void DataNode::WriteBeforeNext(OutputStream& output) const {
    BinarySerializer::WriteOptional(output, &tag);
    BinarySerializer::WriteInt32(output, dispatchCount);
    BinarySerializer::WriteInt32(output, secondDispatchCount);
    BinarySerializer::WriteArray(output, integers);
    BinarySerializer::WriteArray(output, longs);
    BinarySerializer::WriteArray(output, texts);
    BinarySerializer::WriteArray(output, blocks);
    WritePayload(output, payload);
}

void DataNode::ReadBeforeNext(InputStream& input) {
    const auto storedTag = BinarySerializer::ReadOptional<NamedKey>(input);
    // A node without a tag counts as done, so a sequence won't call the handler for it.
    tag = storedTag ? *storedTag : NamedKey::None;
    dispatchCount = BinarySerializer::ReadInt32(input);
    secondDispatchCount = BinarySerializer::ReadInt32(input);
    integers = BinarySerializer::ReadTypedArray<int32_t>(input);
    longs = BinarySerializer::ReadTypedArray<int64_t>(input);
    texts = BinarySerializer::ReadTypedArray<Text>(input);
    blocks = BinarySerializer::ReadTypedArray<Bytes>(input);
    payload = ReadPayload(input);
}

void DataNode::WriteAfterNext(OutputStream& output) const {
    BinarySerializer::WriteInt32(output, static_cast<int32_t>(children.size()));
    for (const Ref<DataNode>& child : children) child->Write(output);
    output.WriteByte(extra ? 1 : 0);
    if (extra) extra->Write(output);
}

void DataNode::ReadAfterNext(InputStream& input) {
    children.clear();
    const int32_t count = BinarySerializer::ReadInt32(input);
    for (int32_t i = 0; i < count; ++i) {
        children.push_back(MakeRef<DataNode>());
        children.back()->Read(input);
    }
    extra.reset();
    if (BinarySerializer::ReadBoolean(input)) extra.emplace().Read(input);
}

}  // namespace vorel
