#include <utility>
#include <vector>

#include "library/foundation/streams/InputStream.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/records/BinarySerializer.h"

// Each server knows the player by an account of its own, and learns of no other. The one in use stands in the
// client's state where it always did; the others follow all else there, and older states end before them.

namespace vorel {

void WebResourceClient::WriteAccounts(OutputStream& output) const {
    const Session now = GetSession();
    if (now.accountServer.IsEmpty()) return;
    BinarySerializer::WriteString(output, now.accountServer);
    BinarySerializer::WriteInt32(output, static_cast<int32_t>(now.otherAccounts.size()));
    for (const OtherAccount& account : now.otherAccounts) {
        for (const Text& text : {account.server, account.userId, account.userNumber})
            BinarySerializer::WriteString(output, text);
        BinarySerializer::WriteByteArray(output, account.notices);
    }
}

void WebResourceClient::ReadAccounts(InputStream& input) {
    const auto readText = [&] { return BinarySerializer::ReadString(input) + u""; };  // never null
    Text server = u"";
    std::vector<OtherAccount> others;
    if (input.Available() > 0) {
        server = readText();
        for (int32_t left = BinarySerializer::ReadInt32(input); left > 0; --left)
            others.push_back({readText(), readText(), readText(), BinarySerializer::ReadByteArray(input)});
    }
    const std::lock_guard lock(mutex);
    session.accountServer = server;
    session.otherAccounts = std::move(others);
}

/// An account of which no state has said where it is counts as that of the server in use. So does one that
/// has arrived by that server, which may be known by another address where it came from.
void WebResourceClient::UseAccountOfServer() {
    Session now = GetSession();
    if (now.baseAddress.IsEmpty()) return;
    const Text former = std::exchange(now.accountServer, now.baseAddress);
    if (hasGameArrived.exchange(false) || former.IsEmpty() || former == now.baseAddress)
        return SetSession(now);

    ClientService* const panel = services.noticePanel;
    OtherAccount own = {now.baseAddress, u"", u"", Bytes(0)};
    for (const OtherAccount& account : now.otherAccounts)
        if (account.server == own.server) own = account;
    std::erase_if(now.otherAccounts, [&](const OtherAccount& account) {
        return account.server == own.server || account.server == former;
    });
    now.otherAccounts.push_back(
        {former, now.userId, now.userNumber, panel ? panel->SaveProfileBlock() : Bytes(0)});
    now.userId = own.userId;
    now.userNumber = own.userNumber;
    SetSession(now);
    if (!panel) return;
    panel->Start();
    if (!own.notices.IsNull() && own.notices.Length() > 0) panel->LoadProfileBlock(own.notices);
}

}  // namespace vorel
