/*
 * Declares the editor window and the state that it keeps between frames. The draft holds the train
 * being changed, while `cursor`, inherited from the base, and `picked` select a place and a car
 * independently of each other. Nothing in the draft is final until Save, and every other way out
 * leaves the saved train as it was.
 */
#pragma once

#include <vector>

#include "game/simulation/trains/FormationDraft.h"
#include "game/windows/GameWindow.h"
#include "game/windows/trains/FormationDrawing.h"

namespace game {

/// Puts the train of a slot together, car by car. `cursor` is the place in the train.
class FormationEditorWindow : public GameWindow {
public:
    explicit FormationEditorWindow(int slot);

    int32_t GetSettingById(int32_t id) override;
    void SetSettingById(int32_t id, int32_t value) override;

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnCursorSet() override;
    /// There it moves along the train.
    bool WheelLeavesList(bool /*down*/) const override { return !IsPointerOverList(); }
    // Drops the changes without the question that Cancel would ask.
    void Settle() override { Discard(); }
    vorel::Text DescribeLoss() const override;
    void OnClosed() override;

    void ReadKeys();
    void ScrollToCursor();
    void OfferExchange();
    void TakePickedCar(std::optional<Payment> payment);
    void RemoveCar();
    void Save();
    void Discard();

    int GetCarFrame(int place) const;
    void DrawTrack(vorel::Graphics2D& g) const;
    void DrawPlace(vorel::Graphics2D& g, int place) const;
    void DrawHeadings(vorel::Graphics2D& g) const;
    void DrawScrollArrows(vorel::Graphics2D& g) const;
    void DrawValues(vorel::Graphics2D& g) const;
    void DrawPresentCar(vorel::Graphics2D& g, int x, int y) const;
    void DrawPickerCell(vorel::Graphics2D& g, CarTypeDefinition& car, int x, int y) const;
    void FinishCell(vorel::Graphics2D& g, CarTypeDefinition& car, int x, int y) const;

    FormationDraft draft;
    // The vector is const, so an index in `picked` keeps its meaning while the window lives.
    const std::vector<CarTypeDefinition*> choices;  // the cells of the list
    int picked = 0;                                 // among those
    // ScrollToCursor alone changes this, and it must run after each change to `cursor` or to the
    // number of places.
    int firstShownPlace = 0;
    ValueView view = ValueView::Car;
};

vorel::Ref<FormationEditorWindow> CreateFormationEditor(int slot);

}  // namespace game
