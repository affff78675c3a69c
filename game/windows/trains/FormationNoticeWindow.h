#pragma once

#include "game/windows/messages/FadeNoticeWindow.h"

namespace game {

class TrainFormation;

/// Tells that a train was saved, and where it runs.
class FormationNoticeWindow : public FadeNoticeWindow {
public:
    explicit FormationNoticeWindow(const TrainFormation& formation);

private:
    void OnShown() override;
    void DrawNotice(vorel::Graphics2D& g) const override;

    const vorel::Text heading, detail;
};

vorel::Ref<FormationNoticeWindow> CreateFormationNotice(const TrainFormation& formation);

}  // namespace game
