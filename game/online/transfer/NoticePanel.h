#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "game/online/server/ServerJob.h"
#include "game/online/server/ServerProtocol.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"
#include "library/services/client/ClientService.h"

namespace vorel {
class Graphics2D;
struct InputEvent;
}  // namespace vorel

namespace game {

/// Keeps the transfer code that was issued here, and shows it on a screen for as long as it counts.
class NoticePanel : public vorel::ClientService {
public:
    bool IsActive() const { return state == CodeState::Waiting || state == CodeState::Used; }

    // For the screen that shows it
    /// In each step: asks the server now and then whether the code still counts. Nobody waits for it.
    void Update();
    void Draw(vorel::Graphics2D& g, const vorel::IntRect& box) const;
    /// What there is to say of the code, which it names.
    vorel::Text Describe() const;
    /// What the server says of the code.
    void TakeState(int32_t newState);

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
    std::optional<int64_t> lastCheck;  // ms since 1970
    std::unique_ptr<ServerJob> check = std::make_unique<ServerJob>();
};

}  // namespace game
