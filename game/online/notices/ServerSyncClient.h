#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"
#include "library/services/client/ClientService.h"

namespace vorel {
class OutputStream;
}

namespace game {

/// The days from one gift to the next, which begin everywhere at once. The time is in ms since 1970.
int64_t CountGiftDays(int64_t time);

/// A gift of tokens from the server.
struct ServerSyncReply {
    static constexpr int32_t MostTokens = 100;  // the server is told so

    /// Raises an error when the bytes end too early, or hold no gift.
    static ServerSyncReply Read(const vorel::Bytes& bytes);

    int32_t amount = 0;
    int64_t time = 0;  // ms since 1970
    int32_t phase = 0;
    int32_t key = 0;                         // the same for the same gift
    std::vector<vorel::IntPair> pairs = {};  // the server's own; it wants them back
};

/// How an exchange has ended.
struct ServerSyncResult {
    static constexpr int32_t Fine = 0, Unreadable = -1, NeedsAccount = -2;

    int32_t code = Fine;
    vorel::Text message = u"";
    std::optional<ServerSyncReply> reply = {};
};

/// Remembers the server's daily gifts, so that there is one a day and none twice. Main thread only.
class ServerSyncClient : public vorel::ClientService {
public:
    /// What the server is told. Null: there is no account.
    vorel::Bytes BuildState(const vorel::Text& accountId) const;
    /// From the first midnight after the last gift, and when that seems to lie in the future.
    bool IsDue() const;
    bool ShouldApply(const ServerSyncReply& reply) const;
    /// Tells the player, and applies it.
    void Receive(const ServerSyncReply& reply);
    /// Credits the tokens, and has the game saved.
    void Apply(const ServerSyncReply& reply);

    std::optional<ServerSyncResult> lastResult;

    void Start() override { *this = ServerSyncClient(); }
    vorel::Bytes SaveProfileBlock() override;
    void LoadProfileBlock(const vorel::Bytes& block) override;
    void LoadEarnings(const vorel::Bytes& block) override;

private:
    struct Tally {
        int32_t key;
        int64_t time;
    };

    bool WasClockAhead() const;  // when the last gift came
    void WriteTallies(vorel::OutputStream& output) const;
    void ReadReceipts(const vorel::Bytes& block);

    int8_t flag = 1;
    int64_t lastReceivedTime = 0;  // 0: never
    int32_t phase = -1;            // or 0, as the last gift says
    std::vector<Tally> tallies;
    std::vector<vorel::IntPair> pairs;
};

}  // namespace game
