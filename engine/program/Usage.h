#pragma once

#include <cstdio>
#include <string_view>

namespace engine {

/// Tells how a program is called. Answers its exit code: only who asked with "--help" has made no mistake.
inline int ShowUsage(const char* usage, int count, char** arguments) {
    const bool isAsked = count == 2 && std::string_view(arguments[1]) == "--help";
    std::fputs(usage, isAsked ? stdout : stderr);
    return isAsked ? 0 : 2;
}

}  // namespace engine
