#pragma once

#include <set>
#include <string>

#include "library/graphics/letters/TextListener.h"

namespace game {

enum class English { IsFault, Allowed };

/// Notes what is wrong with the texts that are drawn while it lives.
class TextInspector : public vorel::TextListener {
public:
    explicit TextInspector(English english) : english(english) {}

    const std::set<std::string>& GetFaults() const { return faults; }

private:
    void OnLetters(std::u16string_view letters) override;
    void OnCut(const vorel::Text& text) override;
    void OnShrunk(const vorel::Text& text, int32_t size) override;

    const English english;  // in another language
    std::set<std::u16string, std::less<>> inspected;
    std::set<std::string> faults;
};

}  // namespace game
