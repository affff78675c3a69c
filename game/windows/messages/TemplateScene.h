#pragma once

#include <cstdint>
#include <memory>

#include "game/context/packs/Sound.h"
#include "game/windows/messages/TemplateWindow.h"
#include "library/foundation/maths/Rect.h"

namespace vorel {
class ImagePack;
}

namespace game {

/// One layout of a `TemplateWindow`: a picture of 230 x 130 and beneath it the text. By itself the text
/// unrolls, faster while Confirm is held, and then Confirm closes the window.
class TemplateScene {
public:
    explicit TemplateScene(TemplateWindow& window);
    virtual ~TemplateScene() = default;

    virtual void Update();
    /// The picture's upper left corner is the origin.
    virtual void Draw(vorel::Graphics2D& g) const;

    const vorel::ImagePack& GetPictures() const { return *pictures; }

protected:
    static constexpr int UnrollSteps = 40;
    static constexpr vorel::IntRect Picture = {0, 0, 230, 130}, Paper = {1, 132, 228, 76};

    virtual void Step();
    virtual void OnUnrolled() {}
    virtual void OnConfirmed() { window.CloseWindow(); }

    virtual void DrawPicture(vorel::Graphics2D& /*g*/) const {}
    virtual void DrawText(vorel::Graphics2D& g) const;
    virtual int GetUnrolledHeight() const;
    virtual bool TakesTaps() const { return step >= UnrollSteps; }

    const Announcement& GetAnnouncement() const { return window.announcement; }
    /// Raises an error when the window was given too little.
    int32_t GetDatum(size_t index) const;
    int GetFrames() const { return window.frameCount; }
    bool ConfirmPressed() const { return window.ConfirmPressed(); }
    bool CloseOnBack() { return window.CloseOnBack(); }

    void DrawScenePicture(vorel::Graphics2D& g, int x, int y, int32_t entry, int time = 0) const;
    void DrawHost(vorel::Graphics2D& g, int x, int y, int32_t pose, int32_t host, int percent = 100) const;

    TemplateWindow& window;
    GameContext& context;
    vorel::Text body;
    int step = 0;

private:
    const vorel::Ref<vorel::ImagePack> pictures;
    bool wasUnrolled = false;
};

/// What makes a layout.
struct LayoutTraits {
    std::unique_ptr<TemplateScene> (*createScene)(TemplateWindow& window);
    int32_t illustration;  // a `ScenePicture`
    Sound openingSound;
};
/// Raises an error for a number that is no layout.
const LayoutTraits& GetLayoutTraits(TemplateLayout layout);

/// The pack `scenes`. Only the pictures that are drawn get decoded.
vorel::Ref<vorel::ImagePack> LoadScenePack();

}  // namespace game
