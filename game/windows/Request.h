#pragma once

#include <cstdint>

namespace game {

/// What a question is about. It means something only to whoever asks, so values repeat.
enum class Request : int32_t {
    None = -1,

    // The play screen and its menu; the title
    PauseMission = 91,
    FinishWork = 92,
    PlaceForTokens = 93,
    ExtendHall = 94,
    ExtendPlatform = 95,
    BuildArea = 96,
    Quit = 98,
    NewProfile = 99,

    // Other windows
    StartOverForTokens = 89,
    StartOver = 90,
    LevelUp = 91,
    UnlockProject = 92,
    Dismiss = 93,
    BuyProjectSlot = 94,
    FinishProject = 95,
    DiscardFormation = 96,
    ExchangeCar = 97,
    ChangeTenant = 98,

    // Online
    OpenTransferNotice = 900,
    StartTransfer = 901,
};

/// What the player has said to a question.
struct Answer {
    Request request;
    int32_t button;  // from the left; -1: they went back

    bool Is(Request asked, int32_t chosen) const { return request == asked && button == chosen; }
};

}  // namespace game
