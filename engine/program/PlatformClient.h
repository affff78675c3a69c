#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// The client of the store that the program came from. What stands here are the answers of an absent one;
/// whoever brings a real one derives from this. Main thread only, but for the questions about the user.
class PlatformClient {
public:
    virtual ~PlatformClient() = default;

    /// The one that was set, else the absent one.
    static PlatformClient& Get() {
        static PlatformClient absent;
        PlatformClient* const client = current;
        return client ? *client : absent;
    }
    /// Before anything asks it, and null before its end.
    static void Set(PlatformClient* client) { current = client; }

    // The user
    virtual uint64_t GetUserId() const { return 0; }
    virtual std::string GetLanguage() const { return {}; }  // by the client's own name; empty: none

    /// Shows a page of the web above the program. False: it can't.
    virtual bool OpenOverlayPage(const std::string& /*address*/) { return false; }
    virtual bool IsControllerConnected() const { return false; }
    /// Lets the player choose what the pad's buttons do.
    virtual void ShowBindingPanel() {}
    // Its pictures of the pad's buttons. It has a number for each kind of pad, and one, the origin, for each
    // button of each kind.
    virtual int GetPadKind() const { return 0; }
    /// Of the button that the player has bound to the action.
    virtual std::optional<int> FindOrigin(std::string_view /*action*/) const { return {}; }
    virtual std::filesystem::path GetGlyphFile(int /*origin*/) const { return {}; }  // empty: none
    /// By the number of a button on the most common pad.
    virtual std::filesystem::path GetStandardGlyphFile(int /*button*/) const { return {}; }
    /// What the player has typed on the client's own keyboard.
    virtual std::string GetEnteredText() const { return {}; }

    // Achievements, known after `onStatisticsReceived`. False or nothing: it didn't work.
    virtual uint64_t GetGameId() const { return 0; }
    virtual bool RequestStatistics() { return false; }
    virtual std::optional<bool> IsAchieved(const std::string& /*id*/) const { return {}; }
    virtual bool SetAchieved(const std::string& /*id*/, bool /*achieved*/) { return false; }
    virtual bool StoreStatistics() { return false; }

    // What the client tells by itself, also about other games
    static constexpr int Success = 1, InvalidParameter = 8;  // other results are failures too
    std::function<void(uint64_t game, int result)> onStatisticsReceived, onStatisticsStored;
    /// Without a `maximum` (0), it was achieved at once.
    std::function<void(uint64_t game, const std::string& id, int progress, int maximum)> onAchievementStored;
    std::function<void(bool submitted)> onKeyboardDismissed;

private:
    static inline std::atomic<PlatformClient*> current = nullptr;
};

}  // namespace engine
