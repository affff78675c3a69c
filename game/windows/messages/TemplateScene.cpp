#include "game/windows/messages/TemplateScene.h"

#include "game/context/packs/DataFile.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/tables/EnumArray.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"

namespace game {

using vorel::Graphics2D;

TemplateScene::TemplateScene(TemplateWindow& window)
    : window(window),
      context(window.context),
      body(window.announcement.body),
      pictures(LoadScenePack()) {}

void TemplateScene::Update() {
    TickPicture(InterfacePicture::NextArrow);
    for (int steps = window.CountHurriedSteps(); steps > 0 && window.IsOpen(); --steps) Step();
}

void TemplateScene::Step() {
    if (step < UnrollSteps) {
        ++step;
        return;
    }
    if (!std::exchange(wasUnrolled, true)) OnUnrolled();
    if (ConfirmPressed()) OnConfirmed();
}

void TemplateScene::Draw(Graphics2D& g) const {
    DrawPicture(g);
    FillRectColor(g, Paper, Palette::Paper);
    {
        const vorel::DrawingGuard clip = ClipTo(g, {Paper.x, Paper.y, Paper.width, GetUnrolledHeight()});
        DrawText(g);
    }
    DrawGoOnArrow(g, 215, 200, TakesTaps());
}

void TemplateScene::DrawText(Graphics2D& g) const {
    constexpr int Margin = 8;
    const vorel::IntRect room = {Paper.x + Margin, Paper.y, Paper.width - 2 * Margin, Paper.height};
    DrawTextInBoxColoured(g, body, room, vorel::Anchor::Center, Palette::Ink, 6);
}

int TemplateScene::GetUnrolledHeight() const {
    return vorel::IntCurveMath::EaseValue(0, Paper.height, UnrollSteps, step, 0);
}

int32_t TemplateScene::GetDatum(size_t index) const {
    const std::vector<int32_t>& data = window.announcement.data;
    if (index >= data.size()) ThrowOutside("datum of an announcement", static_cast<int>(index), data.size());
    return data[index];
}

void TemplateScene::DrawScenePicture(Graphics2D& g, int x, int y, int32_t entry, int time) const {
    pictures->DrawAnimationAtTime(g, x, y, entry, time);
}

void TemplateScene::DrawHost(Graphics2D& g, int x, int y, int32_t pose, int32_t host, int percent) const {
    DrawImageTile(g, x, y, pose, GetFrames(), host, percent);
}

vorel::Ref<vorel::ImagePack> LoadScenePack() {
    vorel::Ref<vorel::ImagePack> pack = vorel::ImagePack::Create(u"images.txt", u"animations.txt", u"");
    pack->LoadFromDataFile(DataFileKind, ToIndex(DataFile::Scenes));
    return pack;
}

}  // namespace game
