#pragma once

#include "library/device/canvas/DeviceCanvas.h"

namespace game {

/// It is there as long as any screen is.
inline vorel::DeviceCanvas& GetDevice() {
    return *vorel::DeviceCanvas::GetInstance();
}

}  // namespace game
