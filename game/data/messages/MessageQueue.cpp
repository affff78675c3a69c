#include "game/data/messages/MessageQueue.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/context/values/Numbers.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/messages/RewardEntry.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/foundation/program/DebugLog.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;
using vorel::IntCurveMath;
using vorel::Text;

namespace {

constexpr int StepsPerLine = 74;
constexpr int ClosingSteps = 6;
constexpr int SlideSteps = 8;
constexpr int SlideBend = 80;
constexpr int NoticeHeight = 32, MessageHeight = 27;
constexpr int LineWidth = 204, LineHeight = 20, FontSize = 10;  // beside the one who speaks

std::vector<Text> SplitLines(const Text& text) {
    return text.IsNullOrEmpty() ? std::vector<Text>() : ToList(vorel::TextTools::SplitText(text, u"\n"));
}

/// The numbers that only some types have, as saves hold them.
std::vector<int32_t> GetPayload(const Message& message) {
    if (message.type == MessageType::NewProjects) return {message.count};
    if (message.notice == -1) return {};
    if (message.project == -1) return {message.notice};
    return {message.notice, message.project};
}

void SetPayload(Message& message, const std::vector<int32_t>& payload) {
    if (payload.empty()) return;
    (message.type == MessageType::NewProjects ? message.count : message.notice) = payload[0];
    if (payload.size() > 1) message.project = payload[1];
}

/// Only what a character says may become a notice.
bool NamesExistingRecords(const MasterDataTables& tables, const Message& message) {
    if (message.type == MessageType::Plain || message.type == MessageType::NewProjects)
        return message.notice == -1;
    const bool mayDoWithoutNotice = message.type == MessageType::Remark && message.notice == -1;
    return tables.characters.Find(message.value) &&
           (mayDoWithoutNotice || tables.notices.Find(message.notice)) &&
           (message.project == -1 || tables.projects.Find(message.project));
}

}  // namespace

MessageEntry::MessageEntry(Message message, int32_t sequence)
    : message(std::move(message)), sequence(sequence), lines(SplitLines(this->message.text)) {}

int MessageEntry::GetLifetime() const {
    return std::max(static_cast<int>(lines.size()), 1) * StepsPerLine + ClosingSteps;
}

Text MessageEntry::GetCurrentLine() const {
    return lines.empty() ? Text(u"") : lines[currentLine];
}

vorel::TextBox& MessageEntry::GetLineBox() const {
    if (lineBox) return *lineBox;
    lineBox = std::make_shared<vorel::TextBox>();
    lineBox->SetBoxSize(LineWidth, LineHeight);
    lineBox->SetFontSize(FontSize);
    lineBox->anchor = vorel::Anchor::Center;
    lineBox->shrinkToFit = true;
    lineBox->SetRevealSpeed(lineBox->GetRevealSpeed());  // faster in languages that need more letters
    lineBox->SetText(JoinLines(Localize(GetCurrentLine())));
    if (lineWasRead) lineBox->FinishReveal();
    return *lineBox;
}

void MessageEntry::Step() {
    const int stepsInPlace = ++age - SlideSteps;
    if (stepsInPlace > 0 && stepsInPlace % StepsPerLine == 0 && IsValidIndex(lines, currentLine + 1)) {
        ++currentLine;
        lineWasRead = false;
        lineBox.reset();
    }
    if (lineBox) lineBox->UpdateReveal();
}

void MessageEntry::Slide(int offsetBelow) {
    const int full = offsetBelow + (message.type == MessageType::Notice ? NoticeHeight : MessageHeight);
    const int stepsLeaving = age - (GetLifetime() - SlideSteps);
    stackOffset = stepsLeaving < 0 || message.held
                      ? IntCurveMath::EaseValue(0, full, SlideSteps, age, SlideBend)
                      : IntCurveMath::EaseValue(full, 0, SlideSteps, stepsLeaving, SlideBend);
}

void MessageEntry::Write(vorel::OutputStream& output) const {
    for (const int32_t value :
         {ToIndex(message.type), sequence, message.value, stackOffset, age, currentLine})
        BinarySerializer::WriteInt32(output, value);
    BinarySerializer::WriteValue(output, message.held);
    BinarySerializer::WriteString(output, message.extraText);

    const std::vector<int32_t> payload = GetPayload(message);
    BinarySerializer::WriteValue(output, !payload.empty());
    if (!payload.empty()) WriteIntArrayBare(output, payload);

    WriteCount(output, lines.size());
    for (const Text& line : lines) BinarySerializer::WriteString(output, line);
}

MessageEntry MessageEntry::Read(vorel::InputStream& input) {
    const auto type = static_cast<MessageType>(
        ReadInRange(input, 0, ToIndex(MessageType::Remark), "the type of a message"));
    MessageEntry entry({.type = type}, ReadInRange(input, 0, INT32_MAX - 1, "the number of a message"));
    Message& message = entry.message;
    for (int32_t* value : {&message.value, &entry.stackOffset, &entry.age, &entry.currentLine})
        *value = BinarySerializer::ReadInt32(input);
    message.held = BinarySerializer::ReadBoolean(input);
    message.extraText = BinarySerializer::ReadString(input);
    if (BinarySerializer::ReadBoolean(input)) SetPayload(message, ReadIntArrayBare(input));

    for (int left = ReadCount(input); left > 0; --left)
        entry.lines.push_back(Text(u"") + BinarySerializer::ReadString(input));  // never null
    message.text = vorel::TextTools::Join(u"\n", vorel::Array<Text>::Of(entry.lines));
    entry.currentLine = Clamp(entry.currentLine, 0, static_cast<int>(entry.lines.size()) - 1);
    entry.age = Clamp(entry.age, 0, entry.GetLifetime());
    entry.lineWasRead = true;
    return entry;
}

bool MessageQueue::PushMessage(Message message) {
    if (message.type == MessageType::Notice && message.value < 0) message.value = CharacterId::Narrator;
    const bool isFull = GetCount() >= Capacity;
    if (isFull) vorel::DebugLog::Write(u"A message is dropped: the queue is full");
    if (isFull || HasTextMessage(message.text)) {
        HandOver(message);
        return false;
    }
    entries.emplace_back(std::move(message), nextSequence);
    nextSequence = (nextSequence + 1) % INT32_MAX;
    return true;
}

void MessageQueue::TellInPassing(int32_t speaker, const Text& text) {
    PushMessage({.type = MessageType::Remark,
                 .value = speaker,
                 .text = text,
                 .notice = NoticeId::News,
                 .extraText = vorel::TextTools::ReplaceAll(text, u"\n", RewardEntry::AfterHeadline)});
}

void MessageQueue::Update() {
    int offset = 0, shown = 0;
    for (MessageEntry& entry : entries) {
        if (!entry.IsShown() && entry.IsNews() && shown >= ShownNews) continue;
        ++shown;
        entry.Step();
        entry.Slide(offset);
        offset = entry.stackOffset;
    }
    Expire();
}

void MessageQueue::Expire() {
    const auto hasPassed = [](const MessageEntry& entry) { return entry.age > entry.GetLifetime(); };
    for (MessageEntry& entry : entries) {
        if (!hasPassed(entry)) continue;
        if (entry.message.held)
            entry.age = entry.GetLifetime();
        else
            HandOver(entry.message);
    }
    std::erase_if(entries, hasPassed);
}

void MessageQueue::HandOver(const Message& message) {
    if (message.notice != -1)
        context.rewards.CreateEntry(message.notice, message.value, message.project, message.extraText);
}

void MessageQueue::DeliverNotices() {
    const auto isNotice = [](const MessageEntry& entry) { return entry.message.type == MessageType::Notice; };
    for (const MessageEntry& entry : entries)
        if (isNotice(entry)) HandOver(entry.message);
    std::erase_if(entries, isNotice);
}

void MessageQueue::Release(int position) {
    if (IsValidIndex(entries, position)) entries.erase(entries.begin() + position);
}

void MessageQueue::ReleaseHeld() {
    std::erase_if(entries, [](const MessageEntry& entry) { return entry.message.held; });
}

void MessageQueue::ReleaseByText(const Text& firstLine) {
    std::erase_if(entries, [&](const MessageEntry& entry) { return entry.HasFirstLine(firstLine); });
}

void MessageQueue::ReleaseByType(MessageType type) {
    std::erase_if(entries, [&](const MessageEntry& entry) { return entry.message.type == type; });
}

bool MessageQueue::HasTextMessage(const Text& firstLine) const {
    return std::ranges::any_of(entries, [&](const MessageEntry& entry) {
        return entry.message.type == MessageType::Plain && entry.HasFirstLine(firstLine);
    });
}

const MessageEntry* MessageQueue::FindBySequence(int32_t sequence) const {
    const auto found = std::ranges::find(entries, sequence, &MessageEntry::sequence);
    return found == entries.end() ? nullptr : &*found;
}

void MessageQueue::Write(vorel::OutputStream& output) const {
    WriteCount(output, entries.size());
    for (const MessageEntry& entry : entries) entry.Write(output);
    WriteIntArrayBare(output, Map(entries, &MessageEntry::sequence));
}

void MessageQueue::Read(vorel::InputStream& input) {
    std::vector<MessageEntry> stored;
    for (int left = ReadInRange(input, 0, Capacity, "the number of messages"); left > 0; --left) {
        stored.push_back(MessageEntry::Read(input));
        if (!NamesExistingRecords(context.tables, stored.back().message))
            throw vorel::FormatError("a message names a record that doesn't exist");
    }

    const std::vector<int32_t> order = ReadIntArrayBare(input);
    SortByKey(SortOrder::Ascending, stored, [&](const MessageEntry& entry) {
        return std::ranges::find(order, entry.sequence);
    });
    entries = std::move(stored);
    if (!entries.empty())
        nextSequence = (std::ranges::max(Map(entries, &MessageEntry::sequence)) + 1) % INT32_MAX;
}

}  // namespace game
