/*
 * Loads pictures of pads and buttons from files that the platform's client names, and keeps each
 * until another file is asked for. `GetGlyph` finds what is bound to an action, or its standard
 * button when no controller is connected; `GlyphPath` turns the client's number into a file, and
 * `Load` reads it in the dark look if there is one. The icon of the connected pad takes the same
 * way from a fixed table, while `GetPadIconImage` needs no client.
 */
#include <algorithm>
#include <utility>

#include "engine/files/Files.h"
#include "engine/program/PlatformClient.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/pad/PadInput.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/images/ImageTexture.h"

// Pictures of the pad and its buttons, from the files of the platform's client. All numbers are the client's.

namespace vorel {
namespace {

using engine::PlatformClient;
using std::filesystem::path;

/// The kind of pad that has A and B, X and Y the other way round. The client tells its buttons as those of
/// the most common pad.
constexpr int32_t CrossedPad = 10;

/// The client has each picture in several looks, a folder for each.
path PreferDarkLook(const path& file) {
    // "glyphs/light/a.png" is sought as "glyphs/dark/a.png".
    const path dark = file.parent_path().parent_path() / "dark" / file.filename();
    return engine::Files::IsFile(dark) ? dark : file;
}

// On a crossed pad 153 becomes 193 and 154 becomes 192; the table ends at 164, and numbers outside
// it stay as they are.
path GlyphPath(int32_t origin) {
    constexpr int32_t First = 153;
    constexpr int32_t Crossed[] = {193, 192, 195, 194, 196, 197, 198, 199, 201, 202, 203, 204};
    const PlatformClient& client = PlatformClient::Get();
    if (client.GetPadKind() == CrossedPad && origin >= First && origin - First < std::ssize(Crossed))
        origin = Crossed[origin - First];
    return client.GetGlyphFile(origin);
}

}  // namespace

// `file` remembers the path asked for, not the dark one, or the comparison would fail at each
// call. A failed read throws before either field changes, so the old picture stays and the next
// call tries again.
const Ref<ImageTexture>& ControllerAction::Glyph::Load(const path& newFile) {
    if (newFile.empty() || newFile == file) return image;
    const auto bytes = engine::Files::Read(PreferDarkLook(newFile));
    if (!bytes) throw IoError("the picture of a button is missing: " + newFile.string());
    image = ImageTexture::LoadFromBytes(Bytes::Of(*bytes));
    file = newFile;
    return image;
}

Ref<ImageTexture> ControllerAction::GetGlyph() {
    if (!GameConfig::SteamEnabled) return nullptr;
    const PlatformClient& client = PlatformClient::Get();
    if (kind == Kind::Analog && client.GetPadKind() != CrossedPad) return nullptr;

    // Without a standard button or a binding the path is empty, and `Load` then returns the last
    // picture, which is null only if none was loaded before.
    if (!client.IsControllerConnected())
        return glyph.Load(standardButton ? path(client.GetStandardGlyphFile(*standardButton)) : path());
    const std::optional<int> origin = client.FindOrigin(name);
    return glyph.Load(origin ? GlyphPath(*origin) : path());
}

void ControllerAction::InvertLightGlyph(ImageTexture& image) {
    constexpr int32_t Light = 230;
    const IntRect all = {0, 0, image.GetPixelSize().x, image.GetPixelSize().y};
    Array<ColorArgb> pixels = image.GetPixels(all);
    for (ColorArgb& pixel : pixels) {
        // Fully transparent pixels have no say, whatever their colour.
        if (pixel.A() == 0) continue;
        // One visible pixel with a channel below 230 ends it before `SetPixels`, so the picture is
        // never half inverted. A channel of 240 becomes 15.
        if (std::min({pixel.R(), pixel.G(), pixel.B()}) < Light) return;
        pixel = ColorArgb(255 - pixel.R(), 255 - pixel.G(), 255 - pixel.B(), pixel.A());
    }
    image.SetPixels(all, pixels);
}

Ref<ImageTexture> PadInput::GetControllerIcon() {
    constexpr std::pair<int32_t, int32_t> Icons[] = {
        {1, 12}, {2, 181}, {3, 142}, {5, 103}, {CrossedPad, 225}, {13, 312}};
    if (!GameConfig::SteamEnabled) return nullptr;
    for (const auto& [kind, origin] : Icons)
        if (kind == PlatformClient::Get().GetPadKind()) return controllerIcon.Load(GlyphPath(origin));
    return nullptr;
}

Ref<ImageTexture> PadInput::GetPadIconImage() {
    const Ref<KeyframeSpriteAnimation>& pattern = AnchoredImageDrawing::GetPattern(CommonPattern::Pad);
    const auto part = pattern->SampleTrack(0, AnimationTrack(0));
    return part ? pattern->GetPackImage(part->kind) : nullptr;
}

}  // namespace vorel
