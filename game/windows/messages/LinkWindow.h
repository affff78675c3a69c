#pragma once

#include "game/windows/GameWindow.h"

namespace game {

/// Shows nothing: opens a page of the web and closes.
class LinkWindow : public GameWindow {
public:
    LinkWindow(bool skip, int link);

private:
    void UpdateKind() override;

    const bool skip;
    const int link;  // in the `LinkTable`
};

vorel::Ref<LinkWindow> CreateLinkWindow(bool skip, int link);

}  // namespace game
