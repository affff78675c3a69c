#include "tools/languages/CodeTexts.h"

#include <algorithm>
#include <cctype>
#include <charconv>

#include "engine/files/Files.h"
#include "library/foundation/text/Lines.h"
#include "library/text/translation/BuiltInTexts.h"

namespace languages {

namespace {

using std::filesystem::path;

constexpr std::string_view RemarkMark = "Translators:", SkipMark = "Not translated";
constexpr std::string_view DeveloperWords[] = {"DebugLog::", "ProfileGuard", "throw "};
constexpr std::string_view DeveloperFolder = "game/screens/debug/";

/// Without tags and placeholders.
std::string GetWording(std::string_view text) {
    std::string wording;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '<' || text[i] == '{')
            i = std::min(text.find_first_of(">}", i), text.size());
        else
            wording += text[i];
    }
    return wording;
}

bool HoldsLetter(std::string_view text) {
    return std::ranges::any_of(GetWording(text), [](unsigned char letter) { return std::isalpha(letter); });
}

/// Names of files begin small, and the pieces of a log line end with a space.
bool ReadsAsText(std::string_view text) {
    if (text.find("{0}") != text.npos) return true;
    return std::isupper(static_cast<unsigned char>(text.front())) && text.size() > 1 && !text.ends_with(' ');
}

/// Goes through a file statement by statement.
class Scanner {
public:
    Scanner(std::string_view code, const std::string& file) : rest(code), file(file) {}

    GameTexts Run() {
        while (!rest.empty()) {
            if (rest.starts_with("//"))
                comments += std::string(vorel::TakeLine(rest).substr(2)) + '\n';
            else if (rest.starts_with("u\""))
                literals.push_back(TakeJoinedLiterals());
            else if (rest.front() == '"' || (rest.front() == '\'' && !IsInNumber()))
                TakeQuoted();
            else
                TakeCode();
        }
        EndStatement();
        return std::move(texts);
    }

private:
    bool IsInNumber() const { return !code.empty() && std::isdigit(static_cast<unsigned char>(code.back())); }

    void TakeCode() {
        code += rest.front();
        rest.remove_prefix(1);
        if (code.back() != ';') return;
        if (vorel::TrimBlanks(rest).starts_with("//")) comments += vorel::TakeLine(rest);
        EndStatement();
    }

    std::string TakeJoinedLiterals() {
        std::string text;
        while (rest.starts_with("u\"") || rest.starts_with('"')) {
            rest.remove_prefix(rest.find('"'));
            text += TakeQuoted();
            rest.remove_prefix(std::min(rest.find_first_not_of(" \n"), rest.size()));
        }
        return text;
    }

    std::string TakeQuoted() {
        const char quote = TakeLetter();
        std::string text;
        while (!rest.empty() && rest.front() != quote) {
            const char letter = TakeLetter();
            text += letter == '\\' ? TakeEscaped() : std::string(1, letter);
        }
        TakeLetter();
        return text;
    }

    std::string TakeEscaped() {
        const char letter = TakeLetter();
        if (letter == 'n') return "\n";
        if (letter == 't') return "\t";
        if (letter == 'b') return "\b";
        if (letter != 'u') return std::string(1, letter);
        const std::string_view digits = rest.substr(0, 4);
        rest.remove_prefix(digits.size());
        uint16_t unit = 0;
        std::from_chars(digits.data(), digits.data() + digits.size(), unit, 16);
        return vorel::Text(static_cast<char16_t>(unit)).ToUtf8();
    }

    char TakeLetter() {
        if (rest.empty()) return '\0';
        const char letter = rest.front();
        rest.remove_prefix(1);
        return letter;
    }

    std::string FindRemark() const {
        const size_t mark = comments.find(RemarkMark);
        if (mark == std::string::npos) return {};
        std::string_view after = std::string_view(comments).substr(mark + RemarkMark.size());
        return std::string(vorel::TrimBlanks(vorel::TakeLine(after)));
    }

    bool IsForDevelopers() const {
        const auto isUsed = [&](std::string_view word) { return code.find(word) != std::string::npos; };
        return std::ranges::any_of(DeveloperWords, isUsed) || comments.find(SkipMark) != std::string::npos;
    }

    void EndStatement() {
        const std::string remark = literals.empty() ? "" : FindRemark();
        for (const std::string& literal : literals) {
            if (literal.empty() || literal.find('\t') != std::string::npos) continue;
            if (!remark.empty() || (HoldsLetter(literal) && ReadsAsText(literal) && !IsForDevelopers()))
                texts.push_back({literal, file, remark});
        }
        code.clear();
        comments.clear();
        literals.clear();
    }

    std::string_view rest;
    const std::string& file;
    GameTexts texts;

    // Of the present statement
    std::string code, comments;
    std::vector<std::string> literals;
};

}  // namespace

GameTexts FindTextsInCode(std::string_view code, const std::string& file) {
    return Scanner(code, file).Run();
}

std::vector<path> ListCodeFiles(const path& project) {
    std::vector<path> files;
    for (const path& name : engine::Files::List(project / "game")) {
        const path file = "game" / name;
        const bool isCode = file.extension() == ".cpp" || file.extension() == ".h";
        if (isCode && !file.string().starts_with(DeveloperFolder)) files.push_back(file);
    }
    return files;
}

GameTexts GatherCodeTexts(const path& project) {
    GameTexts texts;
    for (const vorel::Text& text : vorel::InterfaceTexts)
        texts.push_back({text.ToUtf8(), "library/text/translation/BuiltInTexts.h", ""});
    for (const path& file : ListCodeFiles(project)) {
        const auto bytes = engine::Files::Read(project / file).value_or(std::vector<uint8_t>());
        for (GameText& text : FindTextsInCode(std::string(bytes.begin(), bytes.end()), file.string()))
            texts.push_back(std::move(text));
    }
    return texts;
}

}  // namespace languages
