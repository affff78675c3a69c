#pragma once

#include <cstdint>
#include <optional>

#include "game/online/ServerProtocol.h"
#include "library/foundation/maths/Vectors.h"
#include "library/services/client/ClientService.h"

namespace vorel {
class Graphics2D;
struct InputEvent;
}  // namespace vorel

namespace game {

class ScreenBase;

/// Keeps the transfer code that was issued here, and shows it on a screen for as long as it counts.
class NoticePanel : public vorel::ClientService {
public:
    bool IsActive() const { return state == CodeState::Waiting || state == CodeState::Used; }

    // For the screen that shows it. True: the screen goes on as without it.
    bool Update(ScreenBase& screen);
    bool Draw(vorel::Graphics2D& g) const;
    /// What there is to say of the code, which it names.
    vorel::Text Describe() const;

    // The way to the transfer by a code
    static void DrawButton(vorel::Graphics2D& g, vorel::IntPair middle);
    static bool HandleEvent(const vorel::InputEvent& event);  // false: it was the button's

    void Start() override { *this = NoticePanel(); }
    vorel::Bytes SaveProfileBlock() override;
    void LoadProfileBlock(const vorel::Bytes& block) override;

    int32_t state = CodeState::None;
    bool cancelsUnasked = false;
    vorel::Text code = u"";

private:
    void OfferToCancel(ScreenBase& screen) const;

    std::optional<int64_t> lastCheck;  // ms since 1970
};

}  // namespace game
