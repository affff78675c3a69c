#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"
#include "library/storage/names/NamedKey.h"
#include "library/storage/records/BinarySerializable.h"

namespace vorel {

/// Divides the frames of a command into segments. The command's handler names them in their order, each time
/// that it is called.
class DataNodeStepCursor {
public:
    explicit DataNodeStepCursor(int32_t dispatchCount)
        : dispatchCount(dispatchCount), remaining(dispatchCount) {}

    /// Whether this call falls into the next segment, of so many frames; with 0, whether that begins now.
    bool Step(int32_t frames);
    /// Whether the next segment has begun.
    bool StepHold(int32_t frames);
    /// Whether all segments named so far are over.
    bool IsComplete() const { return elapsed <= dispatchCount; }

    int32_t previousRemaining = 0;  // frames since the start of the segment that was named last
    int32_t elapsed = 0;            // frames of the segments named so far

private:
    int32_t dispatchCount;
    int32_t remaining;  // frames since the start of the next segment; below 0 it is still to come
};

/// A place and numbers that a command works with.
struct DataNodeExtra {
    FloatVector3 position;
    int32_t a = -1, b = -1, c = -1, d = -1;
    Array<int32_t> values;
    bool resetsOnDispatch = false;  // all but the values

    void Reset();
    void Write(OutputStream& output) const;
    void Read(InputStream& input);
};

/// One command of a script that runs frame by frame: what it is, what it works with, the command after it and
/// the chains that run side by side beneath it.
class DataNode : public BinarySerializable {
public:
    DataNode() = default;
    explicit DataNode(const NamedKey& tag, const Array<int32_t>& integers = nullptr,
                      const Array<int64_t>& longs = nullptr, const Array<Text>& texts = nullptr,
                      const Array<Bytes>& blocks = nullptr, const Ref<BinarySerializable>& payload = nullptr);
    ~DataNode() override;
    DataNode(const DataNode&) = delete;
    DataNode& operator=(const DataNode&) = delete;

    const NamedKey& GetTag() const { return tag; }  // none once the command is done
    int32_t GetDispatchCount() const { return dispatchCount; }

    int32_t GetInt(int32_t index) const { return integers[index]; }
    void SetInt(int32_t index, int32_t value) { integers[index] = value; }
    int32_t GetIntCount() const { return integers.Length(); }
    const Array<int64_t>& GetLongs() const { return longs; }
    const Array<Text>& GetTexts() const { return texts; }
    const Array<Bytes>& GetBlocks() const { return blocks; }
    /// Its class must be one of the `SerializableTypes` for the node to be stored.
    const Ref<BinarySerializable>& GetPayload() const { return payload; }
    std::optional<DataNodeExtra>& GetExtra() { return extra; }
    DataNodeStepCursor& GetStepCursor() { return stepCursor; }

    const Ref<DataNode>& GetNext() const { return next; }
    const std::vector<Ref<DataNode>>& GetChildren() const { return children; }

    Text ToText() const;

    /// With all that follows and lies beneath.
    void Write(OutputStream& output) const override;
    void Read(InputStream& input) override;

private:
    friend class DataNodeSequence;

    void WriteBeforeNext(OutputStream& output) const;
    void WriteAfterNext(OutputStream& output) const;
    void ReadBeforeNext(InputStream& input);
    void ReadAfterNext(InputStream& input);

    NamedKey tag;
    int32_t dispatchCount = -1;  // 0 in the first call of the handler
    int32_t secondDispatchCount = -1;
    Array<int32_t> integers;
    Array<int64_t> longs;
    Array<Text> texts;
    Array<Bytes> blocks;
    Ref<BinarySerializable> payload;
    Ref<DataNode> next;
    std::vector<Ref<DataNode>> children;  // the first node of each chain
    std::optional<DataNodeExtra> extra;
    DataNodeStepCursor stepCursor{-1};
};

}  // namespace vorel
