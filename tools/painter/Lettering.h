#pragma once

#include <string>

#include "tools/painter/Picture.h"

namespace painter {

constexpr float CapitalPixels = 48;

/// A line of UTF-8 in white, with the middle of its capitals in the middle. Lives as long as the program.
/// Any thread.
const Picture& Lettering(const std::string& text);

}  // namespace painter
