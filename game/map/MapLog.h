#pragma once

#include <sstream>

#include "library/foundation/program/DebugLog.h"

namespace game {

/// One line for developers. It is composed only while logging is on.
template <typename... Parts>
void LogMap(const Parts&... parts) {
    if (!vorel::GameConfig::LoggingEnabled) return;
    std::ostringstream line;
    ((line << "map: ") << ... << parts);
    vorel::DebugLog::Write(vorel::Text::FromUtf8(line.str()));
}

}  // namespace game
