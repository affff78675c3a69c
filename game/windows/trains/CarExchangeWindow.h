#pragma once

#include <optional>
#include <vector>

#include "game/simulation/trains/FormationDraft.h"
#include "game/windows/GameWindow.h"
#include "game/windows/trains/FormationDrawing.h"

namespace game {

/// A car in place of another.
struct CarExchange {
    const CarTypeDefinition& oldCar;  // the placeholder: the train grows
    CarTypeDefinition& newCar;
    std::vector<CarTypeDefinition*> cars;  // as they are now
    int place;                             // among those, or just behind them
    int zoneKey;
};

/// Compares the car at the editor's cursor with another type, which is bought if the depot has none.
class CarExchangeWindow : public GameWindow {
public:
    enum Result : int32_t { Taken, NotTaken };

    explicit CarExchangeWindow(CarExchange exchange);
    std::optional<Payment> GetPayment() const { return payment; }  // nothing: taken from stock

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    TrainValues SumNewTrain() const;
    void Take();
    void CarPurchaseDone(bool paidWithMoney);

    void DrawCars(vorel::Graphics2D& g) const;
    void DrawComparison(vorel::Graphics2D& g) const;
    void DrawSeatsLine(vorel::Graphics2D& g, int32_t seats, int y) const;
    void DrawButton(vorel::Graphics2D& g) const;

    const CarExchange exchange;
    TrainValues ofOldCar, ofNewCar, ofNewTrain;
    ValueView view = ValueView::Car;
    std::optional<Payment> payment;
};

vorel::Ref<CarExchangeWindow> CreateCarExchange(CarExchange exchange);

}  // namespace game
