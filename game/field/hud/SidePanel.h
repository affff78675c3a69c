#pragma once

namespace vorel {
class Graphics2D;
}

namespace game {

class FieldScreen;
class GameContext;

/// The tabs of the play menu as a column at the left edge, which slides away at a touch of its handle.
class SidePanel {
public:
    SidePanel(FieldScreen& field, GameContext& context) : field(field), context(context) {}

    bool IsClosing() const { return closing; }  // or closed
    void SlideIn();
    void SlideOut();
    void Update();  // once a frame
    void DrawSidePanel(vorel::Graphics2D& g) const;
    int GetWidth() const;  // that is in sight

private:
    static constexpr int SlideFrames = 5;

    int GetOffset() const;
    void DrawTab(vorel::Graphics2D& g, int tab, bool isTouchable) const;

    FieldScreen& field;
    GameContext& context;
    bool closing = false;
    int frame = SlideFrames;
};

}  // namespace game
