#pragma once

#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

struct ObjectDefinition;
struct ObjectOptionDefinition;
class RatedMapObject;

/// The tenants of a shop's trade. One of those who have applied can move in.
class FacilityWindow : public GameWindow {
public:
    explicit FacilityWindow(const vorel::Ref<RatedMapObject>& facility);

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    bool HasApplied(const ObjectOptionDefinition& tenant) const;
    void DrawTenantRow(vorel::Graphics2D& g, const ObjectOptionDefinition& tenant, int x, int y) const;

    const vorel::Weak<RatedMapObject> facility;
    const ObjectDefinition& definition;
    std::vector<const ObjectOptionDefinition*> tenants;
};

vorel::Ref<FacilityWindow> CreateFacilityWindow(const vorel::Ref<RatedMapObject>& facility);

}  // namespace game
