#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "game/context/packs/DataFile.h"
#include "game/context/packs/Sheet.h"
#include "game/context/progress/Season.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class ImagePack;
class ImageTexture;
class KeyframeSpriteAnimation;
}  // namespace vorel

namespace game {

class GameContext;

/// The rules need only the animations; those load without a window or a sound card.
enum class SheetContents { All, AnimationsOnly };

/// The packs of pictures, animations and sounds that stay loaded while the game runs.
class Sheets {
public:
    explicit Sheets(GameContext& context) : context(context) {}

    /// Reads a pack from its file, with the sounds on their channels. Any thread.
    static vorel::Ref<vorel::ImagePack> LoadPack(Sheet sheet, SheetContents contents = SheetContents::All);
    void LoadAll(SheetContents contents);
    /// Puts the objects into the dress of a season. A town without snow shows autumn in winter.
    void LoadBackground(Season season);
    /// Reads that season's pack on a worker, for `LoadBackground` to find. To be called until it answers the
    /// pack.
    const vorel::ImagePack* PrepareBackground(Season season);

    /// Raises an error when it isn't loaded.
    vorel::ImagePack& Get(Sheet sheet) const;
    const vorel::Ref<vorel::ImagePack>& GetPackSlot(Sheet sheet) const;  // null: not loaded
    void SetPackSlot(Sheet sheet, vorel::Ref<vorel::ImagePack> pack);
    /// Only the four sheets of the interface; null for the others.
    vorel::ImagePack* GetSpriteSheet(Sheet sheet) const;

    /// Raises an error when the sheet has none of that number.
    vorel::KeyframeSpriteAnimation& GetAnimation(Sheet sheet, int32_t number) const;
    vorel::KeyframeSpriteAnimation* FindAnimation(Sheet sheet, int32_t number) const;

    /// After a change of language: for the words in the pictures of the interface.
    void ReloadPictureWords() const;
    /// Lets go of the interface's pixels, which come back when they are drawn.
    void ReleaseRegisteredTextures() const;

private:
    struct ComingBackground;

    DataFile FindBackgroundFile(Season season) const;
    vorel::Ref<vorel::ImagePack> TakeBackground(DataFile file);

    GameContext& context;
    std::array<vorel::Ref<vorel::ImagePack>, static_cast<size_t>(DataFile::Count)> packs;  // by their files
    SheetContents loadedContents = SheetContents::All;
    DataFile background = DataFile::Objects;  // where `Sheet::Objects` is
    vorel::Ref<ComingBackground> coming;      // shared with its worker
};

/// The image that the first track shows at a time; null when it shows none.
vorel::Ref<vorel::ImageTexture> SampleAnimationImage(const vorel::KeyframeSpriteAnimation& animation,
                                                     int32_t time);

}  // namespace game
