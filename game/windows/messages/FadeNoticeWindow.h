#pragma once

#include "game/data/tables/Vocabulary.h"
#include "game/windows/GameWindow.h"
#include "library/foundation/lists/Array.h"

namespace game {

struct GoodsDefinition;
class RatedMapObject;

/// A blue strip that fades in, and passes by itself or by Confirm. Nobody needs to aim past it: a tap beside
/// it counts for what lies beneath.
class FadeNoticeWindow : public GameWindow {
protected:
    using GameWindow::GameWindow;

    virtual void OnShown() {}  // it has faded in
    /// On the strip of 225 x 48, whose upper left corner is the origin.
    virtual void DrawNotice(vorel::Graphics2D& g) const = 0;
    /// Two lines, or the upper one alone in the middle.
    static void DrawLines(vorel::Graphics2D& g, const vorel::Text& upper, const vorel::Text& lower = nullptr);

private:
    enum class Phase { Entering, Shown, Leaving };

    void UpdateKind() final;
    void DrawKind(vorel::Graphics2D& g) final;
    bool HandleWidgetEvent(const vorel::InputEvent& event) final;

    Phase phase = Phase::Entering;
    int phaseSteps = 0;
};

/// Up to three lines of text.
class TextNoticeWindow : public FadeNoticeWindow {
public:
    explicit TextNoticeWindow(const vorel::Text& text);

private:
    void DrawNotice(vorel::Graphics2D& g) const override;

    const vorel::Array<vorel::Text> lines;
};

/// Tells that goods have come, and how many the player has now.
class GoodsObtainedWindow : public FadeNoticeWindow {
public:
    explicit GoodsObtainedWindow(const GoodsDefinition& goods);

private:
    void DrawNotice(vorel::Graphics2D& g) const override;

    const GoodsDefinition& goods;
};

/// What goods on a facility's shelves can change.
struct FacilityValues {
    static FacilityValues Of(const RatedMapObject& facility);

    ByRating<> ratings;
    int32_t dwell = 0;
};

/// Tells what goods have done for a facility.
class RatingChangeWindow : public FadeNoticeWindow {
public:
    RatingChangeWindow(const GoodsDefinition& goods, const RatedMapObject& facility,
                       const FacilityValues& before);

private:
    void DrawNotice(vorel::Graphics2D& g) const override;

    const vorel::Text heading, changes;
};

/// "<br>" or a line feed begins a new line.
vorel::Ref<TextNoticeWindow> CreateTextNotice(const vorel::Text& text);
vorel::Ref<GoodsObtainedWindow> CreateGoodsObtainedNotice(const GoodsDefinition& goods);
/// Once the goods are in: `before` is `FacilityValues::Of` the facility without them.
vorel::Ref<RatingChangeWindow> CreateRatingChangeNotice(const GoodsDefinition& goods,
                                                        const RatedMapObject& facility,
                                                        const FacilityValues& before);

}  // namespace game
