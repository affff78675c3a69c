#pragma once

#include "game/online/OnlineScreen.h"
#include "game/online/transfer/ForeignSaves.h"

namespace game {

class NoticePanel;

/// Moves the profile and all stations to another installation: one issues a code, the other takes it.
class CodeTransferScreen : public OnlineScreen {
public:
    CodeTransferScreen();

private:
    enum Item { IssueItem, RestoreItem, ItemCount };

    void UpdateIdle() override;
    void DrawContent(vorel::Graphics2D& g) override;

    void Issue();
    void AskForCode();
    void Restore(const vorel::Text& code);
    void TakeIn(const ForeignSaves& moved, const vorel::Text& code);

    void DrawMenu(vorel::Graphics2D& g);
    void DrawItem(vorel::Graphics2D& g, int32_t item, int y) const;

    NoticePanel& panel;
};

}  // namespace game
