#pragma once

#include <functional>

#include "library/foundation/text/Text.h"

// What the player is told about the program and its files. These are the library's windows: they need none of
// the game's pictures, and stay when all screens close.

namespace game {

class SaveFiles;
enum class LoadResult;

void TellPlayer(const vorel::Text& title, const vorel::Text& text, std::function<void()> then = nullptr);
/// To go back is to say no.
void AskPlayer(const vorel::Text& title, const vorel::Text& text, std::function<void(bool yes)> onAnswer);

/// Likewise, when a yes loses something: whoever confirms without reading says no.
void AskBeforeLoss(const vorel::Text& title, const vorel::Text& text, std::function<void(bool yes)> onAnswer);

/// The running game couldn't be saved. Whether the player leaves it all the same, for good or for another.
void AskToLeaveUnsaved(std::function<void(bool yes)> onAnswer);

/// A save that is there can't be read just now. Whether the player tries again, be it with a copy.
void AskToTryAgain(const vorel::Text& title, const vorel::Text& problem, const SaveFiles& save,
                   std::function<void(bool yes)> onAnswer);

/// What the player should know of a station that was to be entered; null: all went well.
vorel::Text DescribeStationLoad(LoadResult result);

}  // namespace game
