/*
 * Keeps typed values in a map and turns them into lines of text and back. Reading parses the whole
 * file before it touches the map, so a damaged file adds nothing. Setters change the map alone and
 * note in `changed` whether there is something to write; `Save` then writes the whole map anew.
 * `isRead` tells whether the file's content has been taken into account, which must be so before
 * the file is replaced.
 */
#include "engine/files/Preferences.h"

#include <charconv>
#include <span>
#include <string_view>
#include <system_error>
#include <utility>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/program/Error.h"
#include "engine/program/Log.h"

namespace engine {

namespace {

// One setting a line: its type, key and value with tabs between them. The last line tells a whole file from
// one that was cut off.
constexpr std::string_view LastLine = "end";

// Afterwards the text holds no raw tab or line break, so it can't be mistaken for the end of a
// field or of a line.
std::string Escape(std::string_view text) {
    std::string escaped;
    escaped.reserve(text.size());
    for (const char c : text) {
        if (c == '\\')
            escaped += "\\\\";
        else if (c == '\n')
            escaped += "\\n";
        else if (c == '\t')
            escaped += "\\t";
        else
            escaped += c;
    }
    return escaped;
}

std::string Unescape(std::string_view escaped) {
    std::string text;
    text.reserve(escaped.size());
    for (size_t i = 0; i < escaped.size(); ++i) {
        if (escaped[i] != '\\') {
            text += escaped[i];
            continue;
        }
        // A backslash at the very end gives '\0' here, which the next line refuses like an unknown
        // code.
        const char code = ++i < escaped.size() ? escaped[i] : '\0';
        if (code != '\\' && code != 'n' && code != 't') throw FormatError("a backslash too many");
        text += code == 'n' ? '\n' : code == 't' ? '\t' : '\\';
    }
    return text;
}

/// Cuts the text before the separator off; all of it where there is none.
std::string_view TakeUntil(char separator, std::string_view& rest) {
    // From "int\twidth\t640" a tab cuts off "int" and leaves "width\t640". The separator itself is
    // dropped.
    const size_t length = rest.find(separator);
    const std::string_view part = rest.substr(0, length);
    rest.remove_prefix(length == std::string_view::npos ? rest.size() : length + 1);
    return part;
}

template <typename Number>
Number ParseNumber(std::string_view text) {
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // `from_chars` stops at the first character that doesn't fit, so "12x" would pass as 12
    // without the check of `end`. Numbers out of range come back as an error.
    if (error != std::errc() || end != text.data() + text.size()) throw FormatError("not a number");
    return number;
}

// `to_chars` writes the shortest text that reads back as the same number, so a float survives
// saving and loading unchanged. It ignores the locale, as `from_chars` does.
template <typename Number>
std::string FormatNumber(Number number) {
    char text[32];
    return {text, std::to_chars(text, text + sizeof text, number).ptr};
}

using Value = std::variant<int32_t, float, std::string>;

Value ParseValue(std::string_view type, std::string_view text) {
    if (type == "int") return ParseNumber<int32_t>(text);
    if (type == "float") return ParseNumber<float>(text);
    if (type == "text") return Unescape(text);
    throw FormatError("an unknown type");
}

std::map<std::string, Value> ParseFile(std::string_view rest) {
    std::map<std::string, Value> values;
    for (int number = 1;; ++number) {
        std::string_view line = TakeUntil('\n', rest);
        // This comes before the check for an early end, as nothing needs to follow the last line.
        // A setting can't look like it, because its line begins with a type and a tab.
        if (line == LastLine) return values;
        try {
            // Any other line must have something after it, at least the last line. An empty file
            // fails here too.
            if (rest.empty()) throw FormatError("the file ends too early");
            const std::string_view type = TakeUntil('\t', line);
            std::string key = Unescape(TakeUntil('\t', line));
            values.insert_or_assign(std::move(key), ParseValue(type, line));
        } catch (const FormatError& error) {
            throw FormatError("line " + std::to_string(number) + ": " + error.what());
        }
    }
}

std::string FormatLine(const std::string& key, const Value& value) {
    const std::string middle = '\t' + Escape(key) + '\t';
    if (const auto* number = std::get_if<int32_t>(&value))
        return "int" + middle + FormatNumber(*number) + '\n';
    if (const auto* number = std::get_if<float>(&value))
        return "float" + middle + FormatNumber(*number) + '\n';
    return "text" + middle + Escape(std::get<std::string>(value)) + '\n';
}

template <typename Type>
Type Get(const std::map<std::string, Value>& values, const std::string& key, const Type& otherwise) {
    const auto found = values.find(key);
    // `get_if` gives null for another type, so a stored int is not converted when a float is asked
    // for.
    const Type* value = found == values.end() ? nullptr : std::get_if<Type>(&found->second);
    return value ? *value : otherwise;
}

/// False when the key had this value already.
bool Put(std::map<std::string, Value>& values, const std::string& key, const Value& value) {
    const auto [entry, isNew] = values.try_emplace(key, value);
    if (isNew) return true;
    // Variants of different types are unequal, so replacing the int 1 by the float 1 counts as a
    // change.
    if (entry->second == value) return false;
    entry->second = value;
    return true;
}

}  // namespace

Preferences::Preferences(std::filesystem::path path) : file(std::move(path)) {
    try {
        Read();
    } catch (const IoError& error) {
        // The program goes on with defaults. `isRead` stays false, which makes `Save` try the file
        // again.
        Log(error.what());
    }
}

/// What has been set meanwhile stays.
void Preferences::Read() {
    const auto bytes = Files::Read(file);
    // Set after the read has succeeded, but before parsing: neither an absent file nor a damaged
    // one is worth reading twice.
    isRead = true;
    if (!bytes) return;
    try {
        // `merge` leaves out the keys that the map has already, so values set since a failed first
        // read win over those in the file.
        values.merge(ParseFile({reinterpret_cast<const char*>(bytes->data()), bytes->size()}));
    } catch (const FormatError& error) {
        std::filesystem::path aside = file;
        aside += ".damaged";
        std::error_code failure;
        std::filesystem::rename(file, aside, failure);
        Log("The settings start anew, " + file.string() + " can't be used: " + error.what() +
            (failure ? "" : ". It is kept as " + aside.string()));
    }
}

Preferences& Preferences::Shared() {
    static Preferences shared(Folders::Config() / "preferences");
    return shared;
}

int32_t Preferences::GetInt(const std::string& key, int32_t otherwise) const {
    return Get(values, key, otherwise);
}

float Preferences::GetFloat(const std::string& key, float otherwise) const {
    return Get(values, key, otherwise);
}

std::string Preferences::GetString(const std::string& key, const std::string& otherwise) const {
    return Get(values, key, otherwise);
}

void Preferences::SetInt(const std::string& key, int32_t value) {
    // `|=` keeps an earlier change in mind when this value turns out to be the same as before.
    changed |= Put(values, key, value);
}

void Preferences::SetFloat(const std::string& key, float value) {
    changed |= Put(values, key, value);
}

void Preferences::SetString(const std::string& key, const std::string& value) {
    changed |= Put(values, key, value);
}

bool Preferences::HasKey(const std::string& key) const {
    return values.contains(key);
}

void Preferences::DeleteKey(const std::string& key) {
    if (values.erase(key) > 0) changed = true;
}

void Preferences::DeleteAll() {
    values.clear();
    // Counting the file as read stops `Save` from merging the old settings back in. `changed` is
    // set even for an empty map, since an unread file may still hold some.
    isRead = changed = true;
}

void Preferences::Save() {
    if (!changed) return;
    // If reading fails again, the error leaves here before anything is written, and the file keeps
    // its settings.
    if (!isRead) Read();
    std::string text;
    for (const auto& [key, value] : values) text += FormatLine(key, value);
    text.append(LastLine) += '\n';
    Files::Write(file, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    // Comes last, so that after a failed write the next `Save` tries again.
    changed = false;
}

}  // namespace engine
