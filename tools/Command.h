#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// Runs a program, without a shell, and returns what it writes. An error tells when it fails; what it
/// complained about has then reached the terminal.
std::vector<uint8_t> RunCommand(std::vector<std::string> command);
