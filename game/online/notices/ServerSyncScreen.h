#pragma once

#include <optional>

#include "game/online/OnlineScreen.h"

namespace game {

struct ServerSyncResult;

/// Goes one errand for the daily gift, and closes.
class ServerSyncScreen : public OnlineScreen {
public:
    enum class Mode {
        Synchronise,  // fetches the gift; the subject is the code of the registration, or null before it
        Information,  // a page on accounts

        // Nothing asks for these now

        Register,  // then shows the account's page, and fetches the gift if it is due
        Page,      // the subject is its address
    };

    explicit ServerSyncScreen(Mode mode = Mode::Synchronise, const vorel::Text& subject = nullptr)
        : OnlineScreen(ScreenId::ServerSync), mode(mode), subject(subject) {}

private:
    void UpdateIdle() override;
    void DrawContent(vorel::Graphics2D& g) override;

    void Register();
    void ShowAccount(const vorel::Text& code);
    void Synchronise();
    void TakeGift(const std::optional<ServerSyncResult>& result);
    void ShowPage();
    void CloseWithMessage(const vorel::Text& text);

    const Mode mode;
    const vorel::Text subject;
};

}  // namespace game
