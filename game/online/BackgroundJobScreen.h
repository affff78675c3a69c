#pragma once

#include <any>
#include <functional>
#include <map>
#include <optional>

#include "game/online/server/ServerJob.h"
#include "game/screens/ScreenBase.h"

namespace game {

/// What a background job and whoever waits for it pass to each other.
struct BackgroundJobRecord {
    bool IsFinished() const { return !failure; }
    /// An empty value where there is none.
    template <typename Value>
    Value Get(const vorel::Text& key) const {
        const auto found = values.find(key);
        return found == values.end() ? Value() : std::any_cast<Value>(found->second);
    }

    std::map<vorel::Text, std::any> values;
    std::optional<JobFailure> failure;
};

/// Turns a wheel while a worker does one piece of work; then it closes and hands the outcome over. Whoever
/// goes back meanwhile hears no more of it.
class BackgroundJobScreen : public ScreenBase {
public:
    using Job = std::function<void(BackgroundJobRecord&)>;  // may outlive this screen and its opener
    using Completion = std::function<void(const BackgroundJobRecord&)>;
    enum class Failures { Shown, HandedOver };  // in a window, or to the completion

    /// Either function may be missing.
    BackgroundJobScreen(Job work, Completion onDone, Failures failures = Failures::Shown);

private:
    bool Start() override;
    bool Update() override;
    void Draw(vorel::Graphics2D& g) override;
    bool Release() override;

    void End(const BackgroundJobRecord& record);

    const Job work;
    const Completion onDone;
    const Failures failures;
    ServerJob job;
};

}  // namespace game
