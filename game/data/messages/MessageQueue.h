#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "library/foundation/text/Text.h"

namespace vorel {
class InputStream;
class OutputStream;
class TextBox;
}  // namespace vorel

namespace game {

class GameContext;

enum class MessageType : int32_t {
    Plain,        // with an icon
    Notice,       // from a character; it joins the notice list when it has passed
    NewProjects,  // a badge with their count
    Remark,       // of a character
};

/// What there is to tell: `PushMessage({.text = u"Restocked."})`.
struct Message {
    static constexpr int NarratorIcon = 28;

    MessageType type = MessageType::Plain;
    int32_t value = NarratorIcon;  // the icon, or the character
    vorel::Text text = u"";        // line feeds separate its lines
    bool held = false;             // stays until it is released

    // Of a notice
    int32_t notice = -1;
    int32_t project = -1;
    vorel::Text extraText = u"";

    int32_t count = 0;  // on the badge
};

/// A message while it is shown, one line after the other.
class MessageEntry {
public:
    MessageEntry(Message message, int32_t sequence);

    const Message& GetMessage() const { return message; }
    int32_t GetSequence() const { return sequence; }
    int GetAge() const { return age; }  // steps
    bool IsShown() const { return age > 0; }
    int GetLifetime() const;
    int GetStackOffset() const { return stackOffset; }  // pixels above the foot of the stack
    vorel::Text GetCurrentLine() const;
    /// The current line, laid out when it is first asked for. The steps after that reveal it.
    vorel::TextBox& GetLineBox() const;

private:
    friend class MessageQueue;

    bool IsNews() const { return message.type == MessageType::Notice || message.type == MessageType::Remark; }
    void Step();
    void Slide(int offsetBelow);
    bool HasFirstLine(const vorel::Text& text) const { return !lines.empty() && lines.front() == text; }
    void Write(vorel::OutputStream& output) const;
    static MessageEntry Read(vorel::InputStream& input);

    Message message;
    int32_t sequence;
    std::vector<vorel::Text> lines;
    int32_t age = 0;
    int32_t currentLine = 0;
    int32_t stackOffset = 0;
    bool lineWasRead = false;  // before the game was saved: it is whole at once
    mutable std::shared_ptr<vorel::TextBox> lineBox;
};

/// The short messages that slide in at the foot of the play screen. News waits until there is room, or it
/// would hide the map; what answers the player comes at once.
class MessageQueue {
public:
    static constexpr int Capacity = 16, ShownNews = 2;

    explicit MessageQueue(GameContext& context) : context(context) {}
    void Reset() { entries.clear(); }

    /// False when the queue is full, or a plain message with this text is shown. A notice then comes
    /// unannounced.
    bool PushMessage(Message message);
    /// What the player may want to know, and needn't stop for: it can be read again among the notices.
    void TellInPassing(int32_t speaker, const vorel::Text& text);
    void Update();

    /// Those that are to join the notice list do so now.
    void DeliverNotices();
    void Release(int position);
    void ReleaseHeld();
    void ReleaseByText(const vorel::Text& firstLine);

    const std::vector<MessageEntry>& GetEntries() const { return entries; }  // the oldest first
    int GetCount() const { return static_cast<int>(entries.size()); }
    bool HasTextMessage(const vorel::Text& firstLine) const;

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

    // Nothing asks for these now

    void ReleaseByType(MessageType type);
    const MessageEntry* FindBySequence(int32_t sequence) const;

private:
    void Expire();
    void HandOver(const Message& message);

    GameContext& context;
    std::vector<MessageEntry> entries;
    int32_t nextSequence = 0;
};

}  // namespace game
