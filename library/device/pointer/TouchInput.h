#pragma once

#include <cstdint>
#include <vector>

namespace vorel {

class DeviceCanvas;
class Graphics2D;

/// The fingers on the screen.
class TouchInput {
public:
    explicit TouchInput(DeviceCanvas& device) : device(device) {}

    int32_t GetTouchCount() const;
    bool HasTouches() const { return GetTouchCount() > 0; }
    void AddTouchMarker(float x, float y);
    void DrawTouchMarkers(Graphics2D& g);

    // For the host and the device
    void HandleTouches();   // once a frame
    void SuspendTouches();  // lets go of all; none counts until all are lifted
    void EndSuspension();   // if they are

private:
    void CancelTouches();

    struct TouchMarker {
        float x, y;
        int32_t age;  // frames
    };

    DeviceCanvas& device;
    bool touchSuspended = false;
    std::vector<TouchMarker> touchMarkers;
};

}  // namespace vorel
