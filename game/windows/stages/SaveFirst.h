#pragma once

namespace game {

/// Whether a game is running, which is saved before another is entered.
enum class SaveFirst { No, Yes };

}  // namespace game
