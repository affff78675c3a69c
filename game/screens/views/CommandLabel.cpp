#include "game/screens/views/CommandLabel.h"

#include <array>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/GameConfig.h"

using vorel::DeviceCanvas;
using vorel::Text;
namespace VirtualKey = vorel::VirtualKey;

namespace game {
namespace {

const std::array<Text, 26> LabelTexts = {
    u"",       u"#1",      u"Quit",    u"Back",     u"#4",     u"#5",  u"#6",  u"Save",   u"Menu",
    u"#9",     u"Loading", u"Website", u"All time", u"Recent", u"#14", u"#15", u"Rename", u"Rotate",
    u"Remove", u"View",    u"Cancel",  u"Next",     u"Done",   u"#23", u"#24", u"#25"};

}  // namespace

const Text& GetLabelText(CommandLabel label) {
    if (label == CommandLabel::Website && vorel::GameConfig::WebPageAddress.IsNullOrEmpty())
        label = CommandLabel::None;
    return LabelTexts.at(static_cast<size_t>(label));
}

bool InputPressed(CommandLabel label) {
    const Text& text = GetLabelText(label);
    if (text.IsEmpty()) return false;
    DeviceCanvas& device = *DeviceCanvas::GetInstance();
    return (device.labels.GetFirstCommandLabel() == text && device.keys.KeyPressed(VirtualKey::Soft1)) ||
           (device.labels.GetSecondCommandLabel() == text && device.keys.KeyPressed(VirtualKey::Soft2));
}

bool InputPressedOrKey(CommandLabel label, uint32_t keys) {
    return InputPressed(label) || DeviceCanvas::GetInstance()->keys.KeyPressed(keys);
}

}  // namespace game
