#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "library/foundation/RandomSource.h"
#include "library/foundation/Ref.h"
#include "library/foundation/Text.h"
#include "library/foundation/Vectors.h"

namespace vorel {
class Graphics2D;
class ImagePack;
class RenderLayer;
}  // namespace vorel

namespace tour {

/// A small station behind the menu, where trains come and go by themselves, in the light of the hour. It goes
/// on while windows cover it.
class Station {
public:
    Station();
    ~Station();
    Station(const Station&) = delete;
    Station& operator=(const Station&) = delete;

    static constexpr int32_t Left = 150;  // the menu's width; the station fills the rest of the view
    void Draw(vorel::Graphics2D& g) const;
    const vorel::Ref<vorel::ImagePack>& GetPictures() const { return pictures; }

    void SetName(const vorel::Text& newName) { name = newName; }
    const vorel::Text& GetName() const { return name; }
    /// The hour whose light it has; nothing: that of the clock.
    void SetHour(std::optional<float> newHour) { hour = newHour; }
    /// Without the player, the station comes to rest: no more trains, and hardly a frame to draw.
    void Wake() { quietFrames = 0; }
    bool IsResting() const;
    bool HasTrain() const { return phase != Phase::Away; }
    void CallTrain();  // the next one comes now, unless there is one

private:
    enum class Phase { Away, Arriving, Standing, Leaving };
    struct Passenger {
        vorel::FloatVector2 place, goal;
        int32_t look;
        bool leaves;  // the platform, once at the goal
        int32_t steps = 0;
        bool facesLeft = false;
    };
    /// How the sky and all beneath it look at an hour.
    struct Light;

    // What moves
    void Step();
    void StepTrain();
    void StepPassenger(Passenger& passenger) const;
    void SendPassengers();
    float GetTrainPlace() const;  // of its rear end
    vorel::FloatVector2 GetDoor();
    vorel::FloatVector2 GetWaitingPlace();
    vorel::FloatVector2 GetExit();

    // How it looks
    void DrawScene(vorel::Graphics2D& g);
    void DrawSky(vorel::Graphics2D& g, const Light& light) const;
    void DrawHall(vorel::Graphics2D& g, const Light& light) const;
    void DrawPlatform(vorel::Graphics2D& g, const Light& light) const;
    void DrawTrain(vorel::Graphics2D& g, const Light& light) const;
    float GetHour() const;

    vorel::Ref<vorel::ImagePack> pictures;
    vorel::Ref<vorel::RenderLayer> layer;
    vorel::IntPair size;  // units
    vorel::Text name = u"";
    std::optional<float> hour;

    vorel::RandomSource random;
    Phase phase = Phase::Arriving;
    int32_t phaseFrames = 0;
    std::vector<Passenger> passengers;
    int32_t frames = 0;
    int32_t quietFrames = 0;  // since the player did something
};

}  // namespace tour
