#include "game/field/hud/IconDrawHelper.h"

#include <algorithm>

#include "game/context/packs/Sheet.h"
#include "game/data/ids/CursorPicture.h"
#include "game/drawing/Sprites.h"
#include "game/field/Camera.h"
#include "game/screens/views/Keys.h"
#include "game/screens/views/MainView.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/images/ImageTexture.h"

namespace game {
namespace {

using Icon = IconDrawHelper::Icon;

std::optional<int32_t> GetPadButton(Icon icon) {
    switch (icon) {
        case Icon::Effects:
            return PadButton::Y;
        case Icon::Details:
            return PadButton::X;
        case Icon::Confirm:
            return PadButton::A;
        default:
            return std::nullopt;
    }
}

const vorel::KeyframeSpriteAnimation& GetPictures() {
    return GetPackEntry(Sheet::Cursors, CursorPicture::EditButton);
}

}  // namespace

void IconDrawHelper::DrawIcon(vorel::Graphics2D& g, vorel::IntPair place, const Button& button) {
    DrawImageParts(g, place.x, place.y, GetPictures(), static_cast<int>(button.icon), Size, Size);
    if (const std::optional<int32_t> pad = GetPadButton(button.icon))
        DrawPadPrompt(g, place.x + Size / 2, place.y, *pad);

    const vorel::IntRect area = {place.x, place.y, Size, Size};
    drawn.push_back({button, button.lies == Lies::OnMap ? camera.PictureToView(area) : area});
}

void IconDrawHelper::RegisterWidgets(vorel::Graphics2D& g) const {
    for (const auto& [button, area] : drawn) {
        const vorel::Ref<vorel::LayoutOptions> options =
            button.margins ? vorel::LayoutOptionPool::Get() : nullptr;
        if (options) options->margins = button.margins;
        MainView::DrawWidget(g, RegionType::Button, area, KeyWidgetValue(button.key), options);
    }
}

void IconDrawHelper::HandleWidgetEvent(const vorel::InputEvent& event) const {
    const auto pressed = std::ranges::find_if(drawn, [&](const DrawnButton& other) {
        return KeyWidgetValue(other.button.key) == event.GetValue();
    });
    if (pressed == drawn.end() || event.kind != vorel::InputEvent::Kind::Click) return;

    const auto part =
        GetPictures().SampleTrack(static_cast<int>(pressed->button.icon), vorel::AnimationTrack(0));
    if (!part || part->kind < 0) return;
    const vorel::FloatRect area = pressed->area.ToFloatRect();
    MainView::GetInstance().LaunchFlyingIcon(
        {pressed->area.x, pressed->area.y},
        OverlayItem::Flash{
            GetPictures().GetPackImage(part->kind), {area.width, area.height}, part->GetSource()});
}

}  // namespace game
