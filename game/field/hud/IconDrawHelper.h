#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "library/device/pointer/LayoutOptionPool.h"
#include "library/foundation/maths/Rect.h"

namespace vorel {
class Graphics2D;
struct InputEvent;
}  // namespace vorel

namespace game {

class Camera;

/// The round buttons of the editing modes. They can be drawn with the map, and become widgets with the
/// screen.
class IconDrawHelper {
public:
    /// Also the times of their picture.
    enum class Icon { Effects, Details, Confirm, Blank };
    enum class Lies { OnScreen, OnMap };

    struct Button {
        Icon icon;
        uint32_t key;  // that it presses
        Lies lies = Lies::OnScreen;
        std::optional<vorel::LayoutOptions::Margins> margins = {};
    };

    static constexpr int Size = 32;

    explicit IconDrawHelper(const Camera& camera) : camera(camera) {}

    void DrawIcon(vorel::Graphics2D& g, vorel::IntPair place, const Button& button);
    void RegisterWidgets(vorel::Graphics2D& g) const;
    void Clear() { drawn.clear(); }
    /// A click on a button lets its picture fly off.
    void HandleWidgetEvent(const vorel::InputEvent& event) const;

private:
    struct DrawnButton {
        Button button;
        vorel::IntRect area;  // in the view
    };

    const Camera& camera;
    std::vector<DrawnButton> drawn;  // in this frame
};

}  // namespace game
