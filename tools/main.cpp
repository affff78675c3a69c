#include <cstdio>
#include <exception>
#include <span>
#include <string>

#include "engine/Files.h"
#include "tools/ContentBuilder.h"

namespace {

/// As build systems read it.
std::string Escape(const std::string& path) {
    std::string result;
    for (const char letter : path) {
        if (letter == ' ' || letter == '#') result += '\\';
        if (letter == '$') result += '$';
        result += letter;
    }
    return result;
}

void WriteText(const std::string& file, const std::string& text) {
    engine::Files::Write(file, std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::fputs(
            "Usage: build-content SOURCES TARGET STAMP\n"
            "Writes STAMP when all is done, and what it depends on into STAMP.d.\n",
            stderr);
        return 2;
    }
    const std::string stamp = arguments[3];
    try {
        std::string rule = Escape(stamp) + ":";
        for (const auto& path : BuildContent(arguments[1], arguments[2])) rule += " \\\n  " + Escape(path);
        WriteText(stamp + ".d", rule + "\n");
        WriteText(stamp, "");
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
