#pragma once

#include <stdlib.h>

#include <optional>
#include <string>

/// Sets an environment variable, or removes it (null), for as long as it lives.
class EnvironmentGuard {
public:
    [[nodiscard]] EnvironmentGuard(const char* name, const char* value) : name(name) {
        if (const char* present = getenv(name)) before = present;
        Set(value);
    }
    ~EnvironmentGuard() { Set(before ? before->c_str() : nullptr); }
    EnvironmentGuard(const EnvironmentGuard&) = delete;
    EnvironmentGuard& operator=(const EnvironmentGuard&) = delete;

private:
    void Set(const char* value) {
        if (value)
            setenv(name, value, 1);
        else
            unsetenv(name);
    }

    const char* name;
    std::optional<std::string> before;
};
