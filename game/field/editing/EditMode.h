#pragma once

namespace game {

/// What the player is doing on the play screen. The station runs only in `Play`.
enum class EditMode {
    Play,
    Place,
    PlaceLine,  // a row of objects between two corners
    Remove,
    Focus,     // the camera travels to a passenger
    Inspect,   // choosing land to buy
    CellEdit,  // choosing on which side of a new platform the track lies
    Move,
    UseItem,
    FloorChoice
};

/// What the player may choose in `EditMode::Inspect`.
enum class InspectTarget { Extension, NewArea };

/// One object hangs on the cursor.
constexpr bool CarriesObject(EditMode mode) {
    return mode == EditMode::Place || mode == EditMode::Move;
}

constexpr bool IsPlacing(EditMode mode) {
    return CarriesObject(mode) || mode == EditMode::PlaceLine;
}

/// Placing or removing: these modes have the row of buttons, and can hide what is in the way.
constexpr bool IsBuilding(EditMode mode) {
    return IsPlacing(mode) || mode == EditMode::Remove;
}

/// The cursor chooses one of the things that stand there.
constexpr bool ChoosesObject(EditMode mode) {
    return mode == EditMode::Remove || mode == EditMode::UseItem;
}

/// The cursor aims at a cell, and the map moves beneath it.
constexpr bool IsAiming(EditMode mode) {
    return IsBuilding(mode) || mode == EditMode::Inspect || mode == EditMode::UseItem;
}

}  // namespace game
