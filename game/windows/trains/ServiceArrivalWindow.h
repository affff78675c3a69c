#pragma once

#include <memory>

#include "game/context/Presenter.h"
#include "game/windows/GameWindow.h"

namespace vorel {
class ImagePack;
class TextBox;
}  // namespace vorel

namespace game {

/// Greets a charter train that has come in: first its passengers, then the guest, if one came.
class ServiceArrivalWindow : public GameWindow {
public:
    explicit ServiceArrivalWindow(const ServiceArrival& arrival);
    ~ServiceArrivalWindow() override;

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    int GetRider() const;
    void Step();
    void BeginPage(const vorel::Text& heading, const vorel::Text& text);
    int GetSlideSteps() const;
    bool IsPageWhole() const;
    void GoOn();

    void DrawPeople(vorel::Graphics2D& g) const;
    void DrawMessage(vorel::Graphics2D& g) const;

    const ServiceArrival arrival;
    vorel::Ref<vorel::ImagePack> pictures;
    const std::unique_ptr<vorel::TextBox> headingBox;
    vorel::Text message;
    int steps = 0;
    int pageSteps = 0;              // since the heading is whole
    std::optional<int> guestSteps;  // nothing: it is not the guest's turn yet
};

vorel::Ref<ServiceArrivalWindow> CreateServiceArrival(const ServiceArrival& arrival);

}  // namespace game
