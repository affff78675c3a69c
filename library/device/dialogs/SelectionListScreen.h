#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "library/device/screens/WidgetScreen.h"

namespace vorel {

/// Lets the player choose one of several texts, such as the languages. Developers can export the texts
/// for translators from it.
class SelectionListScreen : public WidgetScreen {
public:
    static constexpr int32_t Id = 201;

    /// `marked` is the present choice, where the cursor begins.
    SelectionListScreen(std::vector<Text> items, int32_t marked);

    /// The place of the chosen text; -1: none, or not yet.
    int32_t GetAnswer() const { return answer; }

    // Choosing the language. Main thread only.

    /// Opens the list over all screens. An error while `GameConfig::OwnDialogsEnabled` is off: a desktop has
    /// no list of its own.
    static void ShowListDialog(std::vector<Text> items, int32_t selected);
    /// For the screen that opened it, which steps again only once the list has closed.
    static bool IsListDialogDone();
    /// The place of what was chosen, the first time it is asked for; nothing when the player went back.
    static std::optional<int32_t> GetListDialogResult();

    bool OnEnter() override;
    bool OnStep() override;
    void OnDraw(Graphics2D& g) override;
    bool OnWidgetEvent(const InputEvent& event) override;

private:
    static inline Ref<SelectionListScreen> listDialog;  // until its result is taken

    int32_t GetCount() const { return static_cast<int32_t>(items.size()); }
    int32_t GetColumns() const;
    int32_t FindStep() const;
    void ExportTexts();
    void DrawItem(Graphics2D& g, int32_t index, const IntRect& row) const;

    const std::vector<Text> items;
    const int32_t marked;
    int32_t answer = -1;
};

}  // namespace vorel
