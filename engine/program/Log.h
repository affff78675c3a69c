#pragma once

#include <filesystem>
#include <string_view>

namespace engine {

/// One line for whoever looks for a fault: on the terminal, and in the log file once it is open. Any thread;
/// never fails.
void Log(std::string_view line);

/// Opens the log file in `Folders::State`, keeps the last one beside it, and lets a crash leave its trace
/// there. Returns the file, for messages to the player; an empty path when it could not be opened.
std::filesystem::path OpenLogFile();
/// The one that was opened last; empty when there is none.
std::filesystem::path GetLogFile();

}  // namespace engine
