#include "library/services/PlatformFacade.h"

#include "engine/Clock.h"
#include "library/foundation/DebugLog.h"

namespace vorel {

void PlatformFacade::LogOnMainThread(const Text& line) {
    DebugLog::Write(line);
}

Text PlatformFacade::GetClientLanguage() {
    return nullptr;
}
Text PlatformFacade::GetCachedHostValue() {
    return u"";
}
uint64_t PlatformFacade::GetUserId() {
    return 0;
}

bool PlatformFacade::StartPlatformClock() {
    return false;
}
int64_t PlatformFacade::GetTimeMillis() {
    return engine::Clock::EpochMilliseconds();
}

void PlatformFacade::WritePlatformFile(const Text& name, const Bytes&) {
    DebugLog::Write(u"this platform has no storage of its own for " + name);
}
Bytes PlatformFacade::ReadPlatformFile(const Text&) {
    return nullptr;
}
void PlatformFacade::DeletePlatformFile(const Text&) {}
Array<Text> PlatformFacade::ListPlatformFiles() {
    return Array<Text>(0);
}

}  // namespace vorel
