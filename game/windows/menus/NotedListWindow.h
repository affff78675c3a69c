#pragma once

#include <span>
#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

struct ObjectDefinition;
struct ObjectEffectDefinition;

/// A list that is only read: it scrolls, and has no cursor.
class NotedListWindow : public GameWindow {
protected:
    using GameWindow::GameWindow;

private:
    void UpdateKind() final;
};

/// What the player's other stations bring in, the best first.
class OtherStagesWindow : public NotedListWindow {
public:
    OtherStagesWindow();

private:
    void StartKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void DrawStageRow(vorel::Graphics2D& g, int stage, int x, int y) const;

    std::vector<int> stages;
};

/// The neighbours that change an object's ratings.
class EffectListWindow : public NotedListWindow {
public:
    explicit EffectListWindow(const ObjectDefinition& definition);

private:
    void StartKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void DrawEffectRow(vorel::Graphics2D& g, const ObjectEffectDefinition& effect, int x, int y) const;

    const ObjectDefinition& definition;
    const std::span<const ObjectEffectDefinition* const> effects;
};

vorel::Ref<EffectListWindow> CreateEffectList(const ObjectDefinition& definition);

}  // namespace game
