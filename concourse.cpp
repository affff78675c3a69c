#include <charconv>
#include <cstring>
#include <exception>
#include <optional>
#include <string>
#include <string_view>

#include "engine/program/Application.h"
#include "engine/program/InstanceLock.h"
#include "engine/program/Log.h"
#include "engine/program/Usage.h"
#include "game/screens/GameApp.h"

namespace {

constexpr const char* Usage = "Usage: concourse [--frames N]   (N: how many frames to show before it ends)\n";

/// How many frames to run, -1 for no end; nothing when the arguments can't be understood.
std::optional<int> ReadArguments(int count, char** arguments) {
    if (count == 1) return -1;
    if (count != 3 || std::string_view(arguments[1]) != "--frames") return std::nullopt;
    int frames = 0;
    const char* end = arguments[2] + std::strlen(arguments[2]);
    const auto [stop, error] = std::from_chars(arguments[2], end, frames);
    if (error != std::errc() || stop != end || frames < 0) return std::nullopt;
    return frames;
}

}  // namespace

int main(int count, char** arguments) {
    const std::optional<int> frames = ReadArguments(count, arguments);
    if (!frames) return engine::ShowUsage(Usage, count, arguments);

    std::filesystem::path log;
    try {
        const engine::InstanceLock lock;  // first: the log too belongs to the copy that runs
        log = engine::OpenLogFile();
        engine::Application application(vorel::AppHost::GetWindowOptions());
        game::GameApp app;
        application.Run(app, *frames);
        return app.HasCrashed() ? 1 : 0;
    } catch (const std::exception& error) {
        engine::Log(error.what());
        engine::Window::ShowError(error.what() + (log.empty() ? "" : "\n\nThe log: " + log.string()));
        return 1;
    }
}
