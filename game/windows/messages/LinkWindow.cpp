/*
 * Opens one entry of the link table and closes in the same update, without drawing anything or
 * waiting for input.
 */
#include "game/windows/messages/LinkWindow.h"

#include "game/online/server/LinkTable.h"

namespace game {

LinkWindow::LinkWindow(bool skip, int link) : GameWindow(WindowKind::Link), skip(skip), link(link) {}

void LinkWindow::UpdateKind() {
    LinkTable::OpenLink(skip, link);
    CloseWindow();
}

vorel::Ref<LinkWindow> CreateLinkWindow(bool skip, int link) {
    return vorel::MakeRef<LinkWindow>(skip, link);
}

}  // namespace game
