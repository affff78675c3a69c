#pragma once

#include <cstdint>

#include "game/field/painting/StationPictures.h"
#include "game/screens/ScreenBase.h"
#include "game/windows/Request.h"

namespace vorel {
class ImagePack;
class TypedRecord;
}  // namespace vorel

namespace game {

/// A train pulls in under the game's name; the player continues the last game, or begins one.
class TitleScreen : public ScreenBase {
public:
    enum Entry : int32_t { MainEntry, NewGameEntry };  // in `RegionGroup::Choice`

    TitleScreen() : ScreenBase(ScreenId::Title) {}

    bool IsMenuShown() const { return part == Part::Menu; }

    bool HandleWidgetEvent(const vorel::InputEvent& event) override;
    int32_t GetSettingById(int32_t id) override;
    void SetSettingById(int32_t id, int32_t value) override;
    bool IsTitle() const override { return true; }

    // Nothing asks for these now

    vorel::Text Describe() const;
    void ReturnToBoot();

private:
    enum class Part { Intro, Menu };
    enum class Music { Silent, Intro, Loop };

    bool Start() override;
    bool Update() override;
    void Draw(vorel::Graphics2D& g) override;
    bool Release() override;

    void LoadImages();
    std::function<void()> ReloadWithLanguage();
    void ReloadTables();
    void SetPart(Part newPart);
    bool HasSavedGame() const;
    void UpdateMusic();
    // These answer whether the update ends with them
    bool TakeAnswer();
    bool UpdateMenu();
    bool UpdateCommands();
    bool UpdateNewGameKey();
    void Ask(const vorel::Text& question, Request request);
    void BeginFreshProfile();
    void RestoreProfile();
    void ContinueGame();
    void OpenNewGameWindow();

    // TitleDrawing.cpp
    void DrawContent(vorel::Graphics2D& g) const;
    void DrawScene(vorel::Graphics2D& g, vorel::IntPair view) const;
    void DrawMenu(vorel::Graphics2D& g, vorel::IntPair view) const;
    void DrawHeading(vorel::Graphics2D& g, int32_t width) const;
    void DrawVersion(vorel::Graphics2D& g) const;

    Part part = Part::Intro;
    int32_t partFrames = 0, totalFrames = 0;
    int32_t entry = MainEntry;
    Music music = Music::Silent;
    bool wasNewGameKeyHeld = false;
    vorel::Ref<vorel::ImagePack> titlePack;
    StationPictures stationPictures{context};
    vorel::Ref<vorel::TypedRecord> formerProfile;  // while the player may still go back to it
};

}  // namespace game
