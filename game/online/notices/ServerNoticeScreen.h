#pragma once

#include <cstdint>

#include "game/online/OnlineScreen.h"
#include "library/services/notices/PromotionBoard.h"

namespace vorel {
class ImagePack;
}

namespace game {

/// Shows a notice of the server in a band across the view. Chosen, it opens its page in the browser.
class ServerNoticeScreen : public OnlineScreen {
public:
    static constexpr int32_t FrameEntry = 0;

    ServerNoticeScreen();  // with what the notice tables have picked
    explicit ServerNoticeScreen(vorel::PromotionBoard::Items notices);

private:
    bool Start() override;
    bool Release() override;
    void UpdateIdle() override;
    void DrawContent(vorel::Graphics2D& g) override;
    Labels GetIdleLabels() const override { return {}; }
    bool OnBackKey() override;

    int32_t GetCloseIndex() const { return static_cast<int32_t>(notices.size()); }
    int32_t CountRevealSteps() const;
    bool IsFullyShown() const;
    void DrawText(vorel::Graphics2D& g, int top) const;
    void DrawCloseButton(vorel::Graphics2D& g, int top) const;

    const vorel::PromotionBoard::Items notices;
    vorel::Ref<vorel::ImagePack> framePack;
};

}  // namespace game
