#pragma once

#include <cstdint>
#include <functional>

#include "library/foundation/lists/Array.h"
#include "library/foundation/program/LibraryException.h"
#include "library/foundation/text/Text.h"

// Single questions to the game's server. Those that ask wait for the answer, so call them on a worker.

namespace game {

/// The server has said no. Its own words are the detail; null: it had none.
class ServerRefusal : public vorel::LibraryException {
public:
    ServerRefusal(int32_t code, const vorel::Text& words);
    int32_t GetCode() const { return code; }

private:
    int32_t code;
};

/// Raises an error while there is no server.
void RequireServer();
/// Raises a `ServerRefusal` if a reply that has no status is one.
void CheckForRefusal(const vorel::Bytes& reply);
/// For a reply that has no status, unless it is a refusal.
vorel::Bytes AskPlainly(const vorel::Text& address);
/// Tells the server that something has arrived. If it doesn't hear of it, what has come is no worse for that.
void Acknowledge(const std::function<void()>& request);

// What others have written

/// Raises an error for a null reply.
vorel::Array<vorel::Text> SplitReplyLines(const vorel::Bytes& reply);
vorel::Array<vorel::Text> SplitFields(const vorel::Text& line);
/// Fit to be shown: no longer than a window holds, and with nothing that a text box would act on.
vorel::Text WithoutMarkup(const vorel::Text& foreign);
/// A name fit to be shown: one line, not translated.
vorel::Text AsShownName(const vorel::Text& foreign);

// Addresses. Null values are left out.

vorel::Text KeyValuePart(const vorel::Text& key, const vorel::Text& value);
vorel::Text BuildRankingListUrl(const vorel::Text& board, const vorel::Text& mode, const vorel::Text& page);
vorel::Text BuildRankingSubmitUrl(const vorel::Text& board, const vorel::Text& score,
                                  const vorel::Text& mode);
vorel::Text BuildStartupQuery(const vorel::Text& title, const vorel::Text& version);

// Questions

/// Sets the library's clock by the server's. A failure is only logged.
void SyncServerTime(const vorel::Text& request);
vorel::Bytes RunStartupQuery(const vorel::Text& title, const vorel::Text& version);

// Nothing asks for these now

vorel::Text LastRequestErrorText();  // for the player; never empty
/// The folder may be null.
vorel::Array<vorel::Bytes> SendConfiguredRequest(const vorel::Text& folder, const vorel::Text& name);

}  // namespace game
