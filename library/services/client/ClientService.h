#pragma once

#include <array>

#include "library/foundation/lists/Array.h"

namespace vorel {

/// A part of the game that the `WebResourceClient` starts, and whose state it keeps with its own.
class ClientService {
public:
    virtual ~ClientService() = default;

    virtual void Start() {}
    virtual Bytes SaveProfileBlock() { return Bytes(0); }
    virtual void LoadProfileBlock(const Bytes& /*block*/) {}
    /// Takes of it only what the player has earned or received, which belongs to the purse. Empty: nothing.
    virtual void LoadEarnings(const Bytes& /*block*/) {}
    /// Another game was begun or loaded.
    virtual void ResetGame() {}
};

/// What the game registers with its client. They outlive the client's last use of them; null: there is none.
struct ClientServices {
    ClientService* noticePanel = nullptr;
    ClientService* queries = nullptr;
    ClientService* noticeTables = nullptr;
    ClientService* sync = nullptr;

    /// In the order in which they start.
    std::array<ClientService*, 4> All() const { return {queries, noticeTables, sync, noticePanel}; }
};

}  // namespace vorel
