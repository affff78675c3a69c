#pragma once

#include <optional>
#include <vector>

#include "game/screens/ScreenBase.h"
#include "game/screens/debug/DebugItems.h"
#include "game/screens/debug/DebugViewers.h"

namespace game {

/// The developers' menu: a long list of things to do to the running game, and viewers for its pictures.
class DebugMenuScreen : public ScreenBase {
public:
    DebugMenuScreen();

    /// In place of the list, until the player goes back.
    void ShowViewer(const DebugViewer& shown);

    int32_t GetSettingById(int32_t id) override;
    void SetSettingById(int32_t id, int32_t value) override;

private:
    bool Start() override;
    bool Update() override;
    void Draw(vorel::Graphics2D& g) override;

    int ReadSideStep() const;
    bool WorkItem(const DebugItem& item) const;
    void UpdateList();
    void UpdateViewer();

    void DrawList(vorel::Graphics2D& g) const;
    void DrawArrowButtons(vorel::Graphics2D& g) const;
    void DrawConfirmButton(vorel::Graphics2D& g) const;

    const std::vector<DebugItem> items;
    int cursor = 0, listTop = 0;

    std::optional<DebugViewer> viewer;
    int page = 0;
    int pageFrames = 0;  // since it was turned to
};

}  // namespace game
