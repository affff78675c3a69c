#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "library/device/keys/VirtualKey.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// What a command label means to the player, whatever it says: the keys for going back and for the menu press
/// the command whose label has that meaning.
enum class LabelRole { Back, Menu, Count };

/// What the keys of the four commands are called at present. Null: no key; empty: a key that does nothing.
class CommandLabels {
public:
    CommandLabels();

    static constexpr int32_t CommandLabelCount = 4;
    void SetCommandLabels(const Text& first, const Text& second, const Text& third, const Text& fourth);
    void ApplyCommandLabels();                         // shows those set last
    const Text& GetCommandLabel(int32_t index) const;  // from 0
    const Text& GetFirstCommandLabel() const { return shownLabels[0]; }
    const Text& GetSecondCommandLabel() const { return shownLabels[1]; }

    /// Such a label is also known in capitals and in the player's language.
    void AddLabelText(LabelRole role, const Text& text);
    /// The key of the first or the second label, if that has this meaning; else `VirtualKey::None`.
    uint32_t FindLabelKey(LabelRole role) const { return labelKeys[static_cast<size_t>(role)]; }
    /// The key of that of the first so many labels which has this meaning; the text added first decides.
    uint32_t MatchLabels(LabelRole role, size_t labelCount) const;

    // Nothing asks for these now

    void SetCommandLabel(int32_t index, const Text& label);  // applies all
    void RemoveLabelText(LabelRole role, const Text& text);

private:
    void UpdateLabelKeys();

    std::array<Text, CommandLabelCount> pendingLabels = {u"", u"", nullptr, nullptr};
    std::array<Text, CommandLabelCount> shownLabels = pendingLabels;
    static constexpr size_t RoleCount = static_cast<size_t>(LabelRole::Count);
    std::array<std::vector<Text>, RoleCount> labelTexts;
    std::array<uint32_t, RoleCount> labelKeys = {VirtualKey::None, VirtualKey::None};
};

}  // namespace vorel
