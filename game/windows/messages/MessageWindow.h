#pragma once

#include <optional>
#include <variant>
#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

class TrainFormation;

/// What the body of a message shows.
enum class MessageMode {
    Plain,
    HostPair,   // the text between two porters
    TokenGift,  // a gift of tokens, in its own words
    Formation,  // the card of the attached train, which can be renamed; once placed, only the first button
    SideHosts,  // the text, and a porter in each corner
    RightHost,  // the text, and one porter
    LabelledValue,  // "label|value", filled from the attached text, on two bars
    Thanks,         // in its own words, between two porters
};
using MessageAttachment = std::variant<std::monostate, vorel::Ref<TrainFormation>, vorel::Text>;

// "|" separates the labels of the buttons, from the left. With `OkLabel` alone, a tap anywhere closes.
inline constexpr vorel::Text OkLabel = u"OK";
inline constexpr vorel::Text YesNoLabels = u"Yes|No";
inline constexpr int YesButton = 0, NoButton = 1;  // in this order everywhere
inline constexpr vorel::Text DefaultMessageTitle = u"Notice";
/// The label of a button that shows a price in tokens before its text.
vorel::Text TokenLabel(int32_t tokens, const vorel::Text& text);
/// With No as the second button, on which all begins that costs something.
vorel::Text PayOrNoLabels(int32_t tokens, const vorel::Text& text);

/// A message or a question. Answers the number of the button.
class MessageWindow : public GameWindow {
public:
    struct Content {
        MessageMode mode;
        vorel::Text text, labels, title;
        MessageAttachment attachment;
    };
    MessageWindow(Content content, int firstCursor);

    const vorel::Text& GetText() const { return content.text; }

private:
    struct Button {
        static Button Parse(const vorel::Text& label);

        vorel::Text text;
        std::optional<int32_t> tokens;
    };

    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    vorel::Ref<TrainFormation> FindFormation() const;
    int CountChoices() const;
    bool ClosesByAnyTap() const;
    int GetButtonWidth(int index) const;
    int GetButtonX(int index) const;
    void DrawBody(vorel::Graphics2D& g) const;
    void DrawButtons(vorel::Graphics2D& g) const;

    const Content content;
    std::vector<Button> buttons;
};

vorel::Ref<MessageWindow> CreateMessageWindow(MessageMode mode, const vorel::Text& text,
                                              const vorel::Text& labels, int cursor = 0,
                                              const vorel::Text& title = DefaultMessageTitle,
                                              MessageAttachment attachment = {});
vorel::Ref<MessageWindow> CreateSimpleMessageWindow(const vorel::Text& text,
                                                    const vorel::Text& labels = OkLabel, int cursor = 0,
                                                    const vorel::Text& title = DefaultMessageTitle);

}  // namespace game
