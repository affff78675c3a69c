#pragma once

#include <array>

#include "game/windows/GameWindow.h"
#include "game/windows/menus/ToyTrain.h"

namespace vorel {
class TextBox;
}

namespace game {

/// How the game is played, page by page. On the last one toy trains run.
class HelpPagesWindow : public GameWindow {
public:
    HelpPagesWindow();
    ~HelpPagesWindow() override;

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    bool IsOnClosingPage() const { return pageIndex == pageCount - 1; }
    void ShowPage();
    void DrawClosingPage(vorel::Graphics2D& g) const;

    const std::unique_ptr<vorel::TextBox> textBox;
    std::array<ToyTrain, 2> trains;
};

}  // namespace game
