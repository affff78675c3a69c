#pragma once

#include <cstdint>
#include <vector>

#include "library/device/screens/WidgetScreen.h"

namespace vorel {

/// For developers: sets and clears achievements.
class AchievementTestScreen : public WidgetScreen {
public:
    static constexpr int32_t Id = 207;

    AchievementTestScreen() : WidgetScreen(Id) {}

    void SetMessage(const Text& newMessage);  // shown for a second

    bool OnEnter() override;
    bool OnStep() override;
    void OnDraw(Graphics2D& g) override;
    bool OnWidgetEvent(const InputEvent& event) override;

private:
    void RunRow(int32_t row);

    std::vector<Text> ids;
    Text message;              // null: none
    int32_t messageFrame = 0;  // since it has come
};

}  // namespace vorel
