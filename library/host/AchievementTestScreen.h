#pragma once

#include <cstdint>
#include <vector>

#include "library/host/WidgetScreen.h"

namespace vorel {

/// For developers: sets and clears achievements.
class AchievementTestScreen : public WidgetScreen {
public:
    static constexpr int32_t Id = 207;

    AchievementTestScreen() : WidgetScreen(Id) {}

    bool OnEnter() override;
    bool OnStep() override;
    void OnDraw(Graphics2D& g) override;
    bool OnWidgetEvent(const InputEvent& event) override;

private:
    void RunRow(int32_t row);
    void ShowMessage(const Text& newMessage);

    std::vector<Text> ids;
    Text message;              // null: none
    int32_t messageFrame = 0;  // since it has come
};

}  // namespace vorel
