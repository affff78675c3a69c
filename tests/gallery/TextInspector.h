#pragma once

#include <set>
#include <string>
#include <vector>

#include "library/graphics/letters/TextListener.h"

namespace game {

enum class English { IsFault, Allowed };

/// Notes what is wrong with the texts that are drawn while it lives.
class TextInspector : public vorel::TextListener {
public:
    explicit TextInspector(English english) : english(english) {}

    /// Notes also which words of the top window, in the frame that was just drawn, lie over another one or
    /// run under a button.
    void InspectPlaces();

    const std::set<std::string>& GetFaults() const { return faults; }

private:
    struct Word {
        std::u16string letters;
        vorel::FloatRect place;
    };

    void OnLetters(std::u16string_view letters, const vorel::FloatRect& place) override;
    void OnCut(const vorel::Text& text) override;
    void OnShrunk(const vorel::Text& text, int32_t size) override;

    const English english;  // in another language
    std::set<std::u16string, std::less<>> inspected;
    std::vector<Word> words;
    std::set<std::string> faults;
};

}  // namespace game
