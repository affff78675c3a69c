/*
 * Opens web pages and remembers the frame in which that last worked. OpenUrl first settles which
 * address this build may use, perhaps one from the table of applications, and then has the main
 * thread open it. The language is added at the last moment, and success is told to the screens as
 * an event.
 */
#include "library/device/canvas/WebPages.h"

#include <optional>
#include <string_view>

#include "engine/web/WebPage.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/services/client/WebResourceClient.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

/// Tells the page which language to appear in.
Text WithLanguage(const Text& url) {
    // The language belongs to the query, which ends before the fragment: with the code en,
    // page?a=1#top becomes page?a=1&lang=en#top.
    const int32_t fragment = url.IndexOf(u'#');
    const int32_t end = fragment < 0 ? url.Length() : fragment;
    const Text separator = url.Substring(0, end).Contains(u"?") ? Text(u"&") : Text(u"?");
    return url.Substring(0, end) + separator + u"lang=" + TextResources::CurrentLanguageCode() +
           url.Substring(end);
}

/// Null for an address that names none.
Text HostOf(const Text& url) {
    const size_t start = url.View().find(u"://");
    if (start == std::u16string_view::npos) return nullptr;
    const std::u16string_view rest = url.View().substr(start + 3);
    // The host ends at the first of these signs, so a port is left out. If none follows, the rest
    // of the address is the host.
    return Text(rest.substr(0, rest.find_first_of(u":/?#")));
}

bool IsInBaseLanguage(const LocalTableRow& row) {
    return row.language == BaseLanguages[0].code;
}

/// The first row for the host in the player's language, else the first in any.
std::optional<LocalTableRow> FindLinkRow(const Text& host) {
    std::optional<LocalTableRow> found;
    for (const LocalTableRow& row : WebResourceClient::GetInstance().GetTableRows(false, false)) {
        const bool isOfHost = StringUtil::EqualsIgnoreCase(row.firstIdentifier, host) ||
                              StringUtil::EqualsIgnoreCase(row.secondIdentifier, host);
        // A row without a link is passed over, so a later row for the same host can still serve.
        if (!isOfHost || row.link.IsNullOrEmpty()) continue;
        // Compares two yes-or-no answers: for a player outside the base language, a row in any
        // other language fits.
        if (IsInBaseLanguage(row) == TextResources::IsBaseLanguage()) return row;
        if (!found) found = row;
    }
    return found;
}

/// Builds of kind 3 reach another application only by the link that the table has for it. Null: there is
/// none, and a developer has been told.
Text FindPageOfThisBuild(const Text& url) {
    // For other kinds, and for addresses without a host, the host is null and the address goes
    // back unchanged.
    const Text host = GameConfig::BuildKind == 3 ? HostOf(url) : nullptr;
    if (host.IsNull()) return url;

    const std::optional<LocalTableRow> row = FindLinkRow(host);
    if (!row && GameConfig::DevelopmentMode) {
        const Ref<MessageDialog> dialog = MessageDialog::Create(2, u"Link");
        dialog->SetMessage(u"The table of applications has no link for " + host + u".");
        dialog->Show();
        return nullptr;
    }
    // The path follows the language of the row that was found, which may not be the player's.
    const Text language = BaseLanguages[row && IsInBaseLanguage(*row) ? 0 : 1].code;
    return GameConfig::SiteAddress + u"store/" + language + u"/" + (row ? row->link : nullptr);
}

}  // namespace

bool WebPages::OpenUrl(const Text& url) {
    bool isOpen = false;
    RunAndLogErrors(u"a page of the web could not be opened", [&] {
        const Text page = url.IsNullOrEmpty() ? nullptr : FindPageOfThisBuild(url);
        // Stays false if anything in here throws, since the error is logged and not passed on.
        isOpen = !page.IsNull() && MainThreadInvoker::RunWithResult([&] { return OpenPage(page); });
    });
    return isOpen;
}

bool WebPages::OpenPage(const Text& url) {
    // On failure nothing below happens: the program isn't paused, the frame isn't noted and no
    // event is sent.
    if (!engine::OpenWebPage(WithLanguage(url).ToUtf8())) return false;
    if (GameConfig::DesktopMode) RunningProgram::PauseWithFocus();
    lastUrlFrame = RunningProgram::GetFrameCount();
    // The event carries the address without the language that was added for the browser.
    ScreenStack::PostAppEvent({AppEvent::Code::OpenAddress, url});
    return true;
}

}  // namespace vorel
