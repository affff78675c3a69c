#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"
#include "library/storage/records/DataNode.h"

namespace vorel {

/// Runs a chain of commands frame by frame. While one runs, its handler can put others behind it or beneath
/// it.
class DataNodeSequence : public BinarySerializable {
public:
    /// Does one frame of a command; true once the command is done.
    using Handler = std::function<bool(DataNodeSequence&, DataNode&)>;

    /// Without a handler, every command is done at once.
    explicit DataNodeSequence(Handler handler = nullptr) : handler(std::move(handler)) {}
    void SetHandler(Handler newHandler) { handler = std::move(newHandler); }

    /// Puts the node behind the one that runs or was put in last, else at the end; returns it.
    virtual Ref<DataNode> Append(const Ref<DataNode>& node);
    /// The next node comes before all others.
    DataNodeSequence& SetPrepend();
    /// What is put in until the group ends runs side by side with the other groups of the same command, and
    /// before it.
    void BeginGroup();
    void EndGroup();

    /// One frame. An error of the handler leaves the command as it is.
    void Run();
    static void Finish(DataNode& node) { node.tag = NamedKey::None; }
    void Clear();

    const Ref<DataNode>& GetHead() const { return head; }
    bool IsEmpty() const { return !head; }
    const NamedKey& CurrentTag() const { return head ? head->tag : NamedKey::None; }

    // Of the chain itself
    Ref<DataNode> Last() const;
    int32_t Count() const;
    // Of the whole tree
    Ref<DataNode> Find(int32_t tagCode) const;
    std::vector<Ref<DataNode>> FindAll(int32_t tagCode) const;

    Text ToText() const;

    void Write(OutputStream& output) const override;
    void Read(InputStream& input) override;

protected:
    // Around each frame that has something to do
    virtual void OnBegin() {}
    virtual void OnEnd() {}

private:
    /// True when the node and all beneath it are done.
    bool Step(Ref<DataNode> node);
    void StepChildren(DataNode& node);
    /// True when the handler has put the first nodes beneath this one, which must run before it goes on.
    bool Dispatch(const Ref<DataNode>& node);

    Ref<DataNode> head;
    Weak<DataNode> insertionPoint;
    std::vector<Weak<DataNode>> openGroups;
    bool prepends = false;
    Handler handler;
};

}  // namespace vorel
