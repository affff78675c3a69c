/*
 * Answers for the clock and the device's model, the latter from a file in which Linux shows the
 * product name.
 */
#include "library/foundation/program/SystemUtil.h"

#include <fstream>
#include <string>

#include "engine/program/Clock.h"

namespace vorel {

int64_t SystemUtil::CurrentTimeMillis() {
    return engine::Clock::EpochMilliseconds();
}

Text SystemUtil::GetDeviceProperty(const Text& name) {
    if (name != DeviceModel && name != DeviceName) return nullptr;
    std::ifstream file("/sys/class/dmi/id/product_name");
    std::string model;
    // A missing, unreadable or empty file makes `getline` fail, which gives null.
    return std::getline(file, model) ? Text::FromUtf8(model) : nullptr;
}

}  // namespace vorel
