/*
 * Runs text requests from their start to their answer against a fake dialog that is registered
 * with PlatformFacade. Begin opens a request with a limit of 10 letters, and its callback stores
 * the answer in `result`, which stays without a value while the player is still being asked. Type
 * then confirms the dialog with a text and polls once, so it needs a request that Begin has
 * opened. One test answers through the platform client's keyboard instead of the dialog, and the
 * last one measures text widths without any request.
 */
#include <gtest/gtest.h>

#include <optional>
#include <string>

#include "engine/program/PlatformClient.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/device/dialogs/TextEntryValidation.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/program/TextDialog.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

/// The host's dialog, in which the test types.
class TestDialog : public TextDialog {
public:
    TestDialog() { PlatformFacade::SetTextDialog(this); }
    ~TestDialog() override { PlatformFacade::SetTextDialog(nullptr); }

    void OpenTextDialog(const Text&, const Text& initial, const Text&, const Text&, TextSelection) override {
        // Kept so that a test can see what the player is given to edit, which may differ from the
        // text that the request began with.
        text = initial;
        isOpen = true;
    }
    // True means that the dialog has finished, confirmed or cancelled, so it is the opposite of
    // isOpen.
    bool PollDialog() override { return !isOpen; }
    // The text stays as it was. A request can tell a cancelled dialog from a confirmed one only by
    // the result.
    void CancelDialog() override { Close(2); }
    int32_t GetDialogResult() const override { return result; }
    Text GetDialogText() const override { return text; }

    void Confirm(const Text& typed) {
        text = typed;
        Close(Confirmed);
    }

    Text text;
    bool isOpen = false;

private:
    void Close(int32_t newResult) {
        isOpen = false;
        result = newResult;
    }

    int32_t result = 0;
};

class TextEntryTest : public testing::Test {
protected:
    void Begin(const Text& text, int32_t mode = TextEntryValidation::NameMode) {
        // The second label is null and the third is empty, so that a test can check that a null
        // label comes back as null and not as empty text.
        device.labels.SetCommandLabels(u"Save", nullptr, u"", u"Back");
        device.labels.ApplyCommandLabels();
        // A test may begin several requests, and an old answer would look like one to the new
        // request.
        result.reset();
        MakeRef<TextEntryValidation>(Text(u"Name"), text, 10, mode)->Begin(device, [&](const Text& entered) {
            // The labels are empty while the dialog is open, as checked below, and must be back
            // before the answer is delivered.
            EXPECT_EQ(device.labels.GetCommandLabel(0), u"Save");
            result = entered;
        });
        EXPECT_EQ(device.labels.GetCommandLabel(0), u"");
        EXPECT_FALSE(GamepadTextEntry::Poll());
    }
    /// Null: the dialog is open again.
    Text Type(const Text& text) {
        // A single poll takes the text and judges it. A refused text brings up a message first,
        // and the dialog opens again only after that message is closed and polled.
        dialog.Confirm(text);
        EXPECT_TRUE(GamepadTextEntry::Poll());
        if (const Ref<MessageDialog> message = MessageDialog::GetCurrent()) {
            EXPECT_FALSE(dialog.isOpen);
            stack.CloseTop();
            EXPECT_TRUE(message->Poll());
        }
        // Either there is an answer or the dialog is open again. Both at once, or neither, would
        // leave the player stuck or asked twice.
        EXPECT_EQ(dialog.isOpen, !result);
        return result.value_or(nullptr);
    }

    TestDialog dialog;
    DeviceCanvas device;
    ScreenStack stack;
    std::optional<Text> result;
};

// An accepted name comes back with `\b` at its end and a code without it, trimmed of its spaces.
// The limit of 10 binds names only: 11 letters are refused as a name and taken as a code.
TEST_F(TextEntryTest, TakesOnlyWhatCanBeKept) {
    constexpr int32_t Name = TextEntryValidation::NameMode, Code = TextEntryValidation::CodeMode;
    const struct {
        const char* name;
        int32_t mode;
        Text typed;
        Text expected;  // null: asked again
    } cases[] = {
        {"unchanged", Name, u"Old", u"Old\b"},
        {"changed: never translated", Name, u"Back", u"Back\b"},
        {"pasted lines and columns", Name, u"a\nb\tc", u"a b c\b"},
        {"a code", Code, u" X1 ", u"X1"},
        {"as long as it may be", Name, u"WWWWWWWWWW", u"WWWWWWWWWW\b"},
        {"too long", Name, u"WWWWWWWWWWW", nullptr},
        {"a developer's code may be longer", Code, u"WWWWWWWWWWW", u"WWWWWWWWWWW"},
        {"only spaces", Name, u"  ", nullptr},
        {"markup", Name, u"a<br>", nullptr},
        {"a character that no font has", Name, u"a\xDBFF\xDFFD", nullptr},
        {"an address", Code, u"//a", nullptr},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Begin(u"Old\b", c.mode);
        // The `\b` at the end belongs to the stored name and must not reach the player.
        EXPECT_EQ(dialog.text, u"Old");
        EXPECT_EQ(Type(c.typed), c.expected);
    }
}

// The dialog shows 10 of the 15 letters. Confirming these 10 untouched has to give back all 15,
// since a shortened display doesn't count as a change.
TEST_F(TextEntryTest, KeepsALongNameThatIsOnlyShownShorter) {
    GameConfig::LanguageIndex = 1;
    TextResources::Reset();
    const Text name = u"WWWWWWWWWWWWWWW\b";
    Begin(name);
    EXPECT_EQ(dialog.text, u"WWWWWWWWWW");
    EXPECT_EQ(Type(dialog.text), name);
    GameConfig::SetDefaults();  // the texts start over with them
    TextResources::Reset();
}

TEST_F(TextEntryTest, StaysOpenUntilThePlayerGivesUp) {
    Begin(u"");
    EXPECT_TRUE(Type(u"{").IsNull());
    // The refused text is offered again, so that the player can correct it instead of typing it
    // anew.
    EXPECT_EQ(dialog.text, u"{");
    EXPECT_FALSE(GamepadTextEntry::Poll());

    dialog.CancelDialog();
    EXPECT_TRUE(GamepadTextEntry::Poll());
    // Giving up does deliver an answer, an empty text, which differs from a `result` without a
    // value.
    EXPECT_EQ(result, Text());
    EXPECT_TRUE(device.labels.GetCommandLabel(1).IsNull());
    EXPECT_TRUE(device.inputLock.IsInputLocked());
    EXPECT_FALSE(GamepadTextEntry::GetCurrentRequest());
}

TEST_F(TextEntryTest, TakesTheTextOfTheClientsKeyboard) {
    struct : engine::PlatformClient {
        // The client hands over UTF-8, so letters of two bytes show whether it is converted.
        std::string GetEnteredText() const override { return "größer"; }
    } client;
    engine::PlatformClient::Set(&client);
    GameConfig::SteamEnabled = true;

    Begin(u"");
    client.onKeyboardDismissed(true);
    EXPECT_TRUE(GamepadTextEntry::Poll());
    EXPECT_EQ(result, Text(u"größer\b"));
    EXPECT_FALSE(dialog.isOpen);

    // This dismissal must not be remembered, or it would answer the request that begins next.
    client.onKeyboardDismissed(true);  // while nobody asks for a text
    Begin(u"");
    EXPECT_FALSE(GamepadTextEntry::Poll());
    client.onKeyboardDismissed(false);
    EXPECT_TRUE(GamepadTextEntry::Poll());
    EXPECT_EQ(result, Text());

    // The client is a local variable and must be unregistered before it goes out of scope.
    engine::PlatformClient::Set(nullptr);
}

TEST(TextEntryTitle, CountsHalvesOfWideLetters) {
    // Each of these counts 1. The tilde ends printable ASCII, and the last two characters are the
    // ends of the halfwidth forms from U+FF61 to U+FF9F.
    EXPECT_EQ(TextEntryTitle::DisplayWidth(u"ab~｡ﾟ"), 5);
    // Each of these counts 2, also the accented letter and U+FF60, which comes just before the
    // halfwidth range.
    EXPECT_EQ(TextEntryTitle::DisplayWidth(u"駅ä｠"), 6);
}

}  // namespace
}  // namespace vorel
