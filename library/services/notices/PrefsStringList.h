#pragma once

#include <atomic>
#include <cstdint>
#include <span>
#include <vector>

#include "library/foundation/text/Text.h"

namespace vorel {

/// The messages that the platform's host has brought, kept over restarts until the game has dealt with them,
/// and the way for the game to send some. The game makes one of its own kind, or none.
///
/// Main thread only, where nothing else is said.
class PrefsStringList {
public:
    PrefsStringList();
    virtual ~PrefsStringList();
    PrefsStringList(const PrefsStringList&) = delete;
    PrefsStringList& operator=(const PrefsStringList&) = delete;

    /// Null: the game has none. Any thread.
    static PrefsStringList* GetInstance() { return instance; }

    void Save() const;

    /// Once a pass of the screens.
    void FetchFromHost();

    // The game's client was switched on or off, or the program goes on or pauses. Nothing where the game has
    // no list. Any thread.
    static void OnEnabled();
    static void OnDisabled();

    // To another player, by way of the server. On workers; errors are those of `WebResourceClient`.
    static constexpr int32_t UsualNumber = 100;
    static constexpr int32_t NoNumber = -1;  // the server isn't told any
    /// While this is off, nothing goes to the server. Any thread.
    bool IsSendingAllowed() const { return sendingAllowed; }

    // Nothing asks for these now

    int32_t GetCount() const { return static_cast<int32_t>(messages.size()); }
    Text Get(int32_t index) const;                    // the oldest first; null: there is none
    void RemoveAt(std::span<const int32_t> indexes);  // others than those of messages are passed over
    void Clear();
    void SetHostMode(int32_t mode);
    int32_t GetHostMode() const { return hostMode; }

    // To the host
    static void PostToHost(int32_t a, int32_t b, int32_t c, const Text& text);
    static void PostToHostWithExtra(int32_t a, int32_t b, int32_t c, const Text& extra, int32_t number = 0);

    // To another player, by way of the server
    static void PostToServer(const Text& target, const Text& sender, const Text& text,
                             int32_t number = UsualNumber);
    static void PostToServerWithExtra(const Text& target, const Text& sender, const Text& extra,
                                      int32_t number = UsualNumber);
    void SetSendingAllowed(bool on) { sendingAllowed = on; }

    /// Tells the server, on a worker, how to reach this device. Nothing where the host has no name for it.
    static void StartRegistration();

protected:
    virtual void OnChanged() {}  // there are new messages
    virtual void OnSwitchedOff() {}

private:
    static void Register();

    static inline std::atomic<PrefsStringList*> instance = nullptr;

    std::vector<Text> messages;
    int32_t hostMode = 3;
    std::atomic<bool> sendingAllowed = false;
};

}  // namespace vorel
