/*
 * Advances a chain of commands by one frame per `Run`. A command first steps the chains beneath
 * it, then goes to the handler; once it and its children are done, the next command starts in the
 * same frame. `Append`, the groups and `Dispatch` share one insertion point, which is how commands
 * put in by a handler land behind or beneath the one that runs. A done command has the tag `None`,
 * but stays in place until its children are gone.
 */
#include "library/storage/records/DataNodeSequence.h"

#include <exception>
#include <utility>

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

/// Adds the nodes with the tag, each before those beneath it and those after it, up to the limit.
void Collect(const Ref<DataNode>& chain, int32_t tagCode, size_t limit, std::vector<Ref<DataNode>>& found) {
    // A full list also stops the recursive calls at once, so `Find` ends with its first hit.
    for (Ref<DataNode> node = chain; node && found.size() < limit; node = node->GetNext()) {
        if (node->GetTag() == tagCode) found.push_back(node);
        for (const Ref<DataNode>& child : node->GetChildren()) Collect(child, tagCode, limit, found);
    }
}

}  // namespace

Ref<DataNode> DataNodeSequence::Append(const Ref<DataNode>& node) {
    if (std::exchange(prepends, false)) {
        if (head) node->next = head;
        head = node;
    } else if (!head) {
        head = node;
    } else if (const Ref<DataNode> previous = insertionPoint.lock()) {
        // With A before B and A running, appending X and then Y gives A, X, Y, B, since the
        // insertion point moves on to the node just put in.
        node->next = std::exchange(previous->next, node);
    } else {
        Last()->next = node;
    }
    insertionPoint = node;
    return node;
}

DataNodeSequence& DataNodeSequence::SetPrepend() {
    prepends = true;
    return *this;
}

void DataNodeSequence::BeginGroup() {
    if (!head) Append(MakeRef<DataNode>());
    if (insertionPoint.expired()) insertionPoint = head;
    openGroups.push_back(insertionPoint);

    // The group starts with a bare node, so that `Append` has something to put the group's
    // commands behind.
    const auto first = MakeRef<DataNode>();
    insertionPoint.lock()->children.push_back(first);
    insertionPoint = first;
}

void DataNodeSequence::EndGroup() {
    if (openGroups.empty()) return;
    // Back at the command that carries the group, so another `BeginGroup` opens a chain beside
    // this one and `Append` goes on behind that command.
    insertionPoint = openGroups.back();
    openGroups.pop_back();
}

void DataNodeSequence::Run() {
    if (!head) return;
    OnBegin();
    // Goes on as long as commands finish, so several can end in one frame. An error of the handler
    // leaves the loop without reaching `OnEnd`.
    while (const Ref<DataNode> node = head) {
        if (!Step(node)) break;
        if (head == node) head = node->next;  // else the handler has put another before it, or cleared all
    }
    OnEnd();
}

// The node is taken by value, which keeps it alive if the handler clears the sequence. When the
// handler gives it its first children, they run and the handler is then called again in the same
// frame.
bool DataNodeSequence::Step(Ref<DataNode> node) {
    do {
        StepChildren(*node);
    } while (node->tag != NamedKey::None && Dispatch(node));
    return node->tag == NamedKey::None && node->children.empty();
}

// The index stays put when a child is replaced by its successor or erased, so what takes its place
// still gets its turn in this frame.
void DataNodeSequence::StepChildren(DataNode& node) {
    for (size_t i = 0; i < node.children.size();) {
        const Ref<DataNode> child = node.children[i];
        if (!Step(child))
            ++i;
        else if (child->next)
            node.children[i] = child->next;
        else
            node.children.erase(node.children.begin() + static_cast<ptrdiff_t>(i));
    }
}

bool DataNodeSequence::Dispatch(const Ref<DataNode>& node) {
    // Works on an error too, so a later `Append` outside the run goes to the end of the chain and
    // not behind this command.
    struct InsertionScope {
        Weak<DataNode>& point;
        ~InsertionScope() { point.reset(); }
    } const scope{insertionPoint};
    insertionPoint = node;

    ++node->dispatchCount;
    ++node->secondDispatchCount;
    if (node->extra && node->extra->resetsOnDispatch) node->extra->Reset();

    const Handler current = handler;  // which may replace itself
    const bool hadChildren = !node->children.empty();
    node->stepCursor = DataNodeStepCursor(node->dispatchCount);
    bool isDone = true;
    try {
        if (current) isDone = current(*this, *node);
    } catch (const std::exception& error) {
        DebugLog::Log(u"command " + node->ToText() + u" failed: " + Text::FromUtf8(error.what()));
        throw;
    }
    if (isDone) Finish(*node);
    return !isDone && !hadChildren && !node->children.empty();
}

void DataNodeSequence::Clear() {
    head = nullptr;
    insertionPoint.reset();
}

Ref<DataNode> DataNodeSequence::Last() const {
    Ref<DataNode> node = head;
    while (node && node->next) node = node->next;
    return node;
}

int32_t DataNodeSequence::Count() const {
    int32_t count = 0;
    for (const DataNode* node = head.get(); node; node = node->next.get()) ++count;
    return count;
}

Ref<DataNode> DataNodeSequence::Find(int32_t tagCode) const {
    std::vector<Ref<DataNode>> found;
    Collect(head, tagCode, 1, found);
    return found.empty() ? nullptr : found.front();
}

std::vector<Ref<DataNode>> DataNodeSequence::FindAll(int32_t tagCode) const {
    std::vector<Ref<DataNode>> found;
    Collect(head, tagCode, found.max_size(), found);
    return found;
}

Text DataNodeSequence::ToText() const {
    Text text = u"";
    int32_t position = 0;
    for (const DataNode* node = head.get(); node; node = node->next.get()) {
        if (position > 0) text += u"\n";
        text += BoxedInt::ToText(position++) + u": " + node->ToText();
    }
    return text;
}

void DataNodeSequence::Write(OutputStream& output) const {
    BinarySerializer::WriteOptional(output, head);
}

void DataNodeSequence::Read(InputStream& input) {
    head = BinarySerializer::ReadOptional<DataNode>(input);
    insertionPoint.reset();
    openGroups.clear();
}

}  // namespace vorel
