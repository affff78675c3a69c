#pragma once

#include <cstdint>
#include <utility>

#include "game/online/server/ServerJob.h"
#include "game/online/server/ServerQueries.h"
#include "game/screens/ScreenBase.h"
#include "library/device/pointer/LayoutOptionPool.h"

namespace vorel {
class ImageTexture;
}

namespace game {

/// A screen that speaks with the server: it is laid out in 240 x 240 in the middle of the view, has one
/// cursor, and takes no input while its job runs but for Back: nobody has to wait for a server.
class OnlineScreen : public ScreenBase {
public:
    bool IsBusy() const { return job.IsRunning(); }

    int32_t GetSettingById(int32_t id) override;
    void SetSettingById(int32_t id, int32_t value) override;

protected:
    static constexpr int32_t Middle = 120;
    struct Labels {
        CommandLabel left = CommandLabel::None, right = CommandLabel::None;
    };

    using ScreenBase::ScreenBase;

    bool Update() override;
    bool Release() override;

    virtual void UpdateIdle() = 0;
    virtual void DrawContent(vorel::Graphics2D& g) = 0;
    virtual Labels GetIdleLabels() const { return {.right = CommandLabel::Back}; }

    /// As `ServerJob::Start`; without a server it fails at once.
    template <typename Work, typename Then>
    void AskServer(Work work, Then then, ServerJob::OnFailure failed) {
        const auto withServer = [work = std::move(work)] {
            RequireServer();
            return work();
        };
        job.Start(withServer, std::move(then), std::move(failed));
    }
    /// A failure is told in a window.
    template <typename Work, typename Then>
    void AskServer(Work work, Then then) {
        AskServer(std::move(work), std::move(then), [this](const JobFailure& failure) {
            OpenMessageWindow(failure.text);
        });
    }

    /// Up and down move it around so many places.
    void MoveCursor(int32_t count);
    void CloseOnBack();

    /// A tap on the area moves the cursor there, and confirms.
    static void OfferChoice(vorel::Graphics2D& g, const vorel::IntRect& area, int32_t index,
                            const vorel::LayoutOptions::Margins& margins = {});
    /// A text around `place.x` that can be chosen so.
    void DrawChoice(vorel::Graphics2D& g, const vorel::Text& text, vorel::IntPair place, int32_t index) const;

    int32_t cursor = 0;

private:
    void Draw(vorel::Graphics2D& g) final;
    void ShowLabels();
    bool IsReplaced() const;

    ServerJob job;
};

/// A picture of the server, which may have any size or be missing.
void DrawWholeImage(vorel::Graphics2D& g, const vorel::Ref<vorel::ImageTexture>& image,
                    const vorel::IntRect& box);

}  // namespace game
