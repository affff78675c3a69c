#pragma once

#include <optional>

#include "game/online/OnlineScreen.h"

namespace game {

class NoticePanel;

/// Moves the profile and the first station to another installation: one issues a code, the other takes it.
class CodeTransferScreen : public OnlineScreen {
public:
    /// What the notice panel has done with its code.
    enum class Job { Withdraw, Check };

    CodeTransferScreen();
    /// Without the menu: it closes when the job has ended.
    CodeTransferScreen(Job job, const vorel::Text& code);

private:
    enum Item { IssueItem, RestoreItem, ItemCount };

    void UpdateIdle() override;
    void DrawContent(vorel::Graphics2D& g) override;
    Labels GetIdleLabels() const override;

    void Issue();
    void AskForCode();
    void Restore(const vorel::Text& code);
    void RunOwnJob();
    void TakeState(int32_t state);

    void DrawMenu(vorel::Graphics2D& g);
    void DrawItem(vorel::Graphics2D& g, int32_t item, int y) const;

    NoticePanel& panel;
    const std::optional<Job> ownJob;
    const vorel::Text ownCode;
};

}  // namespace game
