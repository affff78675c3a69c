#pragma once

#include <mutex>
#include <set>
#include <string>
#include <utility>

#include "library/foundation/program/DebugLog.h"

/// Hears of all that the game asks for and misses: pictures, scripts, sounds.
class Complaints : vorel::LogListener {
public:
    Complaints() { vorel::DebugLog::SetListener(this); }
    ~Complaints() override { vorel::DebugLog::SetListener(nullptr); }

    std::set<std::string> Take() {
        const std::scoped_lock lock(mutex);
        return std::exchange(lines, {});
    }

private:
    void OnLog(const vorel::Text& line) override {
        const std::scoped_lock lock(mutex);
        lines.insert(line.ToUtf8());
    }

    std::mutex mutex;  // packs are loaded by workers
    std::set<std::string> lines;
};
