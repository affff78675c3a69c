#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>

#include "library/device/dialogs/GamepadTextEntry.h"
#include "library/foundation/text/Text.h"

namespace vorel {

class DeviceCanvas;

/// Lets the player type a text, and asks again until it is one that can be kept. Main thread only.
class TextEntryValidation : public GamepadTextEntry {
public:
    /// For names, which are shown to the player as they were typed, whatever the language.
    static constexpr int32_t NameMode = 2;
    /// For codes; those of developers may be of any length.
    static constexpr int32_t CodeMode = 0;

    /// Another mode than that for names is for what the program reads. `wanted` says what is
    /// missing when the player types nothing; null: a text.
    TextEntryValidation(const Text& title, const Text& text, int32_t maxLength, int32_t mode = NameMode,
                        const Text& wanted = nullptr);

    void SetForbiddenChars(const Text& chars) { forbiddenChars = chars.ViewOrEmpty(); }
    /// The mark that keeps a text from being translated.
    void SetKeepSuffix(bool on) { keepSuffix = on; }
    void AllowAddresses() { allowsAddresses = true; }  // of the web, which are refused otherwise

    /// Calls back with the text, or with null when the player cancels. The device has no command keys until
    /// then.
    void Begin(DeviceCanvas& device, std::function<void(const Text&)> callback);

    // Nothing asks for these now

    void SetTrim(bool on) { trim = on; }

private:
    void OnResult() override;
    /// What to tell the player about the text; null: it can be kept.
    Text FindFault(const Text& text) const;
    void Refuse(const Text& message);
    void End(const Text& result);

    const Text givenText;
    Text initialText;  // as the field shows it at first
    const int32_t maxLength;
    const int32_t mode;
    const Text wanted;
    const int32_t maxWidth;  // in units of the device
    std::u16string forbiddenChars = u"<>{}";
    bool keepSuffix, trim;
    bool allowsAddresses = false;

    DeviceCanvas* device = nullptr;  // set while it is open
    std::array<Text, 4> savedLabels;
    std::function<void(const Text&)> callback;
};

}  // namespace vorel
