/*
 * Handles the keys and the server requests of the hub's pages, all of which are one class whose
 * page value picks the behaviour. UpdateIdle passes each idle frame to the update method for that
 * value, and Open puts a new instance with its own copy of a record on top. The lists live in the
 * shared ServerQueryClient, so a change made on one page reaches the others through Refresh.
 * Requests go through AskServer: the first function does the asking, and what touches the page
 * waits in the callbacks.
 */
#include "game/online/players/PagedMainScreen.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/packs/Sounds.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/RecordIds.h"
#include "game/online/server/GameWebClient.h"
#include "game/screens/GameScreenManager.h"
#include "game/windows/messages/DialogTextWindow.h"
#include "game/windows/messages/MessageWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/TextEntryValidation.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/graphics/images/ImagePack.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/TextResources.h"

using vorel::MakeRef;
using vorel::Ref;
using vorel::Text;
using vorel::TextEntryValidation;
namespace VirtualKey = vorel::VirtualKey;

namespace game {
namespace {

constexpr Text PicturePack = u"hub.pack";

constexpr Text NameCaption = u"Your name for other players", NumberCaption = u"Your friend's number";
constexpr Text NoName = u"Please enter a name.", BlankName = u"A name needs more than spaces.";
constexpr Text BadName = u"This name can't be used.", NoNumber = u"Please enter a number.";
constexpr Text NobodyFound = u"Nobody has this number.", OwnNumberFound = u"This is your own number.";
constexpr Text DefaultError = u"The post didn't get through. Please try again later.";
constexpr Text OwnNumberText = u"Tell your friends your number: {0}";
constexpr Text ArrivalTalk[] = {u"Letters have come for you!",
                                u"You have new pen friends, and each has put a little something in.",
                                u"Let's open them one by one."};

// A number in three groups, such as 123,456,789, just fits; SubmitSearch takes the separators out
// again.
constexpr int32_t LongestName = 12, LongestNumber = 11;  // nine digits and what is between their groups
constexpr uint32_t Sideways = VirtualKey::Left | VirtualKey::Right;

}  // namespace

// The record is the page's own copy, so it stays valid when a refresh replaces the client's lists.
PagedMainScreen::PagedMainScreen(HubPage page, ServerQueryRecord record)
    : OnlineScreen(ScreenId::Hub),
      page(page),
      client(GameWebClient::Instance().queries),
      record(std::move(record)) {}

Ref<vorel::ImagePack> PagedMainScreen::LoadImages() {
    static vorel::Weak<vorel::ImagePack> shared;  // by the pages that are open
    // The pages hold the pack through their pictures member and this holds it weakly, so it is
    // freed with the last of them and loaded again for the next. A failed load isn't remembered:
    // the next call tries once more.
    if (const Ref<vorel::ImagePack> loaded = shared.lock()) return loaded;
    const Ref<vorel::ImagePack> pack = vorel::ImagePack::Create();
    if (!vorel::RunAndLogErrors<vorel::Error>([&] { pack->LoadFromFile(PicturePack); })) return nullptr;
    shared = pack;
    return pack;
}

Ref<ScreenBase> PagedMainScreen::ShowServerError(const Text& message, const Text& argument) {
    const int32_t slots = GameWebClient::Instance().queries.slotCount;
    Text whole = Localize(message.IsNullOrEmpty() ? DefaultError : message);
    // The marks are replaced before the argument goes in, so these replacements can't alter a
    // player's name. Without an argument the text isn't formatted at all.
    whole = whole.Replace(HubMark::SlotCount, FormatNumber(slots)).Replace(HubMark::Emphasis, u"");
    if (!argument.IsNull()) whole = vorel::TextResources::FormatWithArguments(whole, argument);

    const vorel::Array<Text> parts = vorel::TextTools::SplitText(whole, HubMark::SecondPart);
    // The split comes last, on the finished text. Without a second part a plain message window
    // will do; of more than two parts, those after the second are dropped.
    if (parts.Length() < 2) return CreateSimpleMessageWindow(whole);
    const auto errorPage = MakeRef<PagedMainScreen>(HubPage::Error);
    errorPage->text = parts[0];
    errorPage->secondText = parts[1];
    return errorPage;
}

bool PagedMainScreen::Start() {
    OnlineScreen::Start();
    pictures = LoadImages();
    // The form opens with the present name in its field, and SubmitName can tell by it whether
    // anything was changed.
    if (page == HubPage::Rename) text = client.GetUserKey();
    if (page == HubPage::Arrival) tokens = ServerQueryClient::TokensPerArrival;
    if (page == HubPage::List) FetchList();
    if (page == HubPage::Record || page == HubPage::RemoveConfirm) cursor = No;  // nobody is lost by a slip
    return true;
}

OnlineScreen::Labels PagedMainScreen::GetIdleLabels() const {
    if (page == HubPage::List) return {CommandLabel::Rename, CommandLabel::Back};
    // This relies on the order of HubPage: Points, PointsDone, Arrivals and Arrival come last and
    // have no labels. A page added after Points would lose its labels too.
    return page == HubPage::Accepted || page >= HubPage::Points ? Labels() : OnlineScreen::GetIdleLabels();
}

/// On an offer or a result: the others have a command for it.
bool PagedMainScreen::OnBackKey() {
    // No is set before the call, so that a confirm which follows from it declines an offer. A
    // result doesn't look at the cursor.
    cursor = No;
    return ConfirmOnBackKey();
}

void PagedMainScreen::UpdateIdle() {
    frames = NextCount(frames);
    // There is no default case: a new HubPage value needs a case here, or its page would take no
    // input.
    switch (page) {
        case HubPage::Register:
        case HubPage::Rename:
        case HubPage::Search:
            return UpdateForm();
        case HubPage::List:
            return UpdateList();
        case HubPage::SearchResult:
        case HubPage::RequestSent:
        case HubPage::Record:
        case HubPage::RemoveConfirm:
            return UpdateQuestion();
        case HubPage::Pending:
            return UpdatePending();
        case HubPage::Error:
        case HubPage::Intro:
            if (InputPressedOrKey(CommandLabel::Back, VirtualKey::Confirm)) CloseChildWindow();
            return;
        case HubPage::Points:
        case HubPage::Arrivals:
            return UpdateOffer();
        case HubPage::Accepted:
        case HubPage::PointsDone:
        case HubPage::Arrival:
            return UpdateResult();
    }
}

// What the pages share

void PagedMainScreen::Open(HubPage next, const ServerQueryRecord& about) {
    // This page stays open beneath the new one, and is there again when that one closes.
    OpenChild(MakeRef<PagedMainScreen>(next, about));
}

void PagedMainScreen::GoOn(HubPage next) {
    // The next page takes this one's place: closing it leads back to whatever was beneath this
    // page, not to a question already answered.
    Open(next, record);
    CloseChildWindow();
}

/// Of a question with two answers side by side.
std::optional<int32_t> PagedMainScreen::TakeAnswer() {
    // With two answers, left and right do the same: they switch to the other one. Going back
    // closes the page and gives the caller no answer.
    if (device.keys.KeyPressed(Sideways)) cursor = cursor == Yes ? No : Yes;
    if (device.keys.KeyPressed(VirtualKey::Confirm)) return cursor;
    CloseOnBack();
    return std::nullopt;
}

ServerJob::OnFailure PagedMainScreen::ShowFailure() {
    // The name is read when the failure arrives, so the message tells of the record the page has
    // by then.
    return [this](const JobFailure& failure) { OpenChild(ShowServerError(failure.text, record.name)); };
}

/// Fetches the lists anew, after a request that changes them.
void PagedMainScreen::Refresh(std::function<void()> first, std::function<void()> then) {
    // The change and the fetch are one job, in this order, so the lists that come back already
    // include the change. The first function may be null, for a plain fetch.
    const auto fetch = [first = std::move(first)] {
        if (first) first();
        return ServerQueryApi::FetchRecordLists();
    };
    // Lists are stored before then runs, since UpdatePending reads the new ones there. Unlike
    // first, then must not be empty: calling an empty std::function throws.
    const auto collect = [this, then = std::move(then)](FriendLists lists) {
        client.Collect(std::move(lists));
        client.MarkAsSeen();
        then();
    };
    AskServer(fetch, collect, [this, show = ShowFailure()](const JobFailure& failure) {
        show(failure);
        // The question pages stay open after an error, so the player can answer again.
        if (page == HubPage::List || page == HubPage::Pending) CloseChildWindow();  // what they show is stale
    });
}

void PagedMainScreen::BeginTyping(const Text& caption, int32_t longest, int32_t mode) {
    const auto entry = MakeRef<TextEntryValidation>(Localize(caption), text, longest, mode);
    entry->SetForbiddenChars(u"<>{}|");
    entry->SetKeepSuffix(false);
    // The page may be gone by the time the typing ends, so the callback holds it weakly. An empty
    // entry leaves the former text as it was.
    entry->Begin(device, [weak = WeakSelf(this)](const Text& typed) {
        if (const auto self = weak.lock(); self && !typed.IsNullOrEmpty()) self->text = typed;
    });
}

void PagedMainScreen::ShareOwnNumber() {
    if (!ServerQueryClient::IsHostFlagSet())
        OpenMessageWindow(
            FormatLocalized(OwnNumberText, AsShownName(ServerQueryClient::GetClientAccountText())));
}

// The name and the search

void PagedMainScreen::UpdateForm() {
    // Two places take turns here; from OwnNumber both keys lead back to Field.
    if (device.keys.KeyRepeated(VirtualKey::Up | VirtualKey::Down)) cursor = cursor == Field ? Submit : Field;
    if (!device.keys.KeyPressed(VirtualKey::Confirm)) return CloseOnBack();

    const bool isSearch = page == HubPage::Search;
    if (cursor == Submit) return isSearch ? SubmitSearch() : SubmitName();
    // The exchange tests the old place and puts the cursor back on Field in one step, so OwnNumber
    // is left as soon as it has been chosen.
    if (std::exchange(cursor, Field) == OwnNumber)
        ShareOwnNumber();
    else if (isSearch)
        BeginTyping(NumberCaption, LongestNumber, TextEntryValidation::CodeMode);
    else
        BeginTyping(NameCaption, LongestName, TextEntryValidation::NameMode);
}

void PagedMainScreen::SubmitName() {
    if (text.IsEmpty()) return OpenMessageWindow(NoName);
    if (text.Trim().IsEmpty()) return OpenMessageWindow(BlankName);
    // The text is checked and sent as typed, with any spaces around it; the trimmed one served
    // only to find a name of nothing but spaces.
    if (!ServerQueryClient::IsValidText(text, LongestName)) return OpenMessageWindow(BadName);
    const bool isFirst = page == HubPage::Register;
    // An unchanged name needs no request. At the first registration this shortcut is not taken,
    // since the server must get the card in any case.
    if (!isFirst && text == client.GetUserKey()) return CloseChildWindow();

    const auto minutes = isFirst ? std::optional(client.GetMinutes()) : std::nullopt;
    // This runs after the server has taken the name, so a failed request leaves the stored name
    // alone. A first registration goes on to the list, except while Boot is the bottom screen:
    // then the form just closes.
    const auto keep = [this, isFirst] {
        client.SetUserKey(text);
        GameWebClient::Instance().OnStateChanged();
        const bool isBooting = manager.GetBottom()->GetId() == static_cast<int32_t>(ScreenId::Boot);
        if (isFirst && !isBooting) Open(HubPage::List);
        CloseChildWindow();
    };
    // The job gets copies of the name and the minutes and doesn't read the page.
    AskServer([name = text, minutes] { ServerQueryApi::SendOwnCard(name, minutes); }, keep, ShowFailure());
}

void PagedMainScreen::SubmitSearch() {
    // Commas and spaces are dropped, so 123,456 789 is looked up as 123456789. An entry of
    // separators alone counts as empty.
    const Text id = text.Replace(u",", u"").Replace(u" ", u"");
    if (id.IsEmpty()) return OpenMessageWindow(NoNumber);
    if (id == ServerQueryClient::GetClientAccountText()) return OpenMessageWindow(OwnNumberFound);
    // What is known of the player decides the page: a friend's record, a request already sent, or,
    // for any other kind, the result page where Yes sends an invitation.
    const auto show = [this](const std::optional<ServerQueryRecord>& found) {
        if (!found) return OpenMessageWindow(NobodyFound);
        Open(found->kind == ServerQueryRecord::Friend    ? HubPage::Record
             : found->kind == ServerQueryRecord::Invited ? HubPage::RequestSent
                                                         : HubPage::SearchResult,
             *found);
    };
    AskServer([id] { return ServerQueryApi::FetchRecordFor(id); }, show, ShowFailure());
}

// The list

void PagedMainScreen::FetchList() {
    if (client.TakeIntro()) Open(HubPage::Intro);
    const int32_t minutes = client.GetMinutes();
    // The card goes out before the lists are fetched, and only if the minutes differ from those
    // last reported.
    const auto report = [minutes, isKnown = client.reportedMinutes == minutes] {
        if (!isKnown) ServerQueryApi::SendOwnCard(nullptr, minutes);
    };
    // The minutes count as reported once the whole refresh has succeeded; after a failure the next
    // opening of the list sends them again.
    Refresh(report, [this, minutes] { client.reportedMinutes = minutes; });
}

int32_t PagedMainScreen::CountListPages() const {
    // Rounds up: 12 slots make (12 + 4) / 5 = 3 pages. There must be at least one slot, because
    // MoveInList divides by this count.
    return (client.slotCount + RowsPerPage - 1) / RowsPerPage;
}

/// Letters that find no free slot have a row of their own.
int32_t PagedMainScreen::CountRows() const {
    const FriendLists& lists = client.GetLists();
    const bool isFull = std::ssize(lists.friends) >= client.slotCount;
    const int32_t left = client.slotCount - listPage * RowsPerPage;
    // With 12 slots the last page has 12 - 10 = 2 rows, or 3 if friends fill all slots and letters
    // wait. With 10 slots the extra row is the sixth, at LetterRow, which is why the button places
    // start after it.
    return left > RowsPerPage ? RowsPerPage : left + (isFull && !lists.applicants.empty());
}

/// The applicants share one slot: the last one, or the first where there are several pages.
PagedMainScreen::Slot PagedMainScreen::GetSlot(int32_t row) const {
    // The result points into the client's lists, so it must not be kept past the next Collect.
    const FriendLists& lists = client.GetLists();
    const auto friends = static_cast<int32_t>(lists.friends.size());
    int32_t index = listPage * RowsPerPage + row;
    if (!lists.applicants.empty()) {
        // With 12 slots, 3 friends and some applicants there are three pages, so index 0 is the
        // applicants' and 1 to 3 are the friends'. With 5 slots it is index 4, at the end. When
        // friends fill every slot it is the extra row that CountRows adds.
        const int32_t shared = friends >= client.slotCount ? client.slotCount
                               : CountListPages() > 1      ? 0
                                                           : client.slotCount - 1;
        if (index == shared) return {&lists.applicants.front(), lists.applicants};
        // Places behind the shared one move up by one, so that index counts friends again.
        if (index > shared) --index;
    }
    if (index < friends) return {&lists.friends[index], {}};
    // The first free slot tells of the invitations sent; later ones are plain free slots.
    return {nullptr, index == friends ? std::span(lists.invited) : std::span<const ServerQueryRecord>()};
}

void PagedMainScreen::MoveInList() {
    const int32_t lastRow = CountRows() - 1;
    // Rows and buttons form a ring: up from the first row or down from the last leads to
    // AboutButton, and from either button up leads to the last row and down to the first.
    const bool isOnButton = cursor >= AboutButton;
    if (device.keys.KeyPressed(VirtualKey::Up)) {
        cursor = isOnButton ? lastRow : cursor == 0 ? AboutButton : cursor - 1;
    } else if (device.keys.KeyPressed(VirtualKey::Down)) {
        cursor = isOnButton ? 0 : cursor == lastRow ? AboutButton : cursor + 1;
    } else if (isOnButton) {
        if (device.keys.KeyPressed(Sideways)) cursor = cursor == AboutButton ? ShareButton : AboutButton;
    } else {
        const int32_t step =
            device.keys.KeyPressed(VirtualKey::Right) - device.keys.KeyPressed(VirtualKey::Left);
        // Adding the page count keeps the sum from going below zero: from page 0 of 3, left gives
        // (0 + 3 - 1) % 3 = 2.
        listPage = (listPage + CountListPages() + step) % CountListPages();
        // The new page may be shorter: from row 4, a page of two rows puts the cursor on row 1.
        // With no key pressed this still runs, so it also catches a list that has shrunk.
        cursor = std::min(cursor, CountRows() - 1);
    }
}

void PagedMainScreen::UpdateList() {
    MoveInList();
    if (InputPressed(CommandLabel::Rename)) return Open(HubPage::Rename);
    if (!device.keys.KeyPressed(VirtualKey::Confirm)) return CloseOnBack();
    // The buttons must be dealt with before GetSlot, which takes the cursor for a row.
    if (cursor == AboutButton) return Open(HubPage::Intro);
    if (cursor == ShareButton) return ShareOwnNumber();

    const Slot slot = GetSlot(cursor);
    if (slot.record)
        Open(slot.IsApplicant() ? HubPage::Pending : HubPage::Record, *slot.record);
    else
        Open(HubPage::Search);
}

// Questions about a player

void PagedMainScreen::UpdateQuestion() {
    // Yes is 0, so the answer is compared and not just tested; an empty one equals neither value.
    const std::optional<int32_t> answer = TakeAnswer();
    if (answer == Yes) AnswerYes();
    if (answer == No) CloseChildWindow();
}

void PagedMainScreen::AnswerYes() {
    // What Yes does depends on the page: it invites, tells one's own number, asks again before a
    // friend is removed, or ends the matter. The id is copied, so the jobs don't read the page.
    const Text id = record.id;
    if (page == HubPage::SearchResult)
        Refresh([id] { ServerQueryApi::Invite(id); }, [this] { GoOn(HubPage::RequestSent); });
    else if (page == HubPage::RequestSent)
        ShareOwnNumber();
    else if (page == HubPage::Record && record.kind == ServerQueryRecord::Friend)
        GoOn(HubPage::RemoveConfirm);
    else
        Refresh(
            [id, end = page == HubPage::Record ? ServerQueryApi::Decline : ServerQueryApi::Remove] {
                // Record gets here with somebody who is no friend yet, whose request is declined;
                // RemoveConfirm removes a friend.
                end(id);
            },
            [this] { CloseChildWindow(); });
}

void PagedMainScreen::UpdatePending() {
    // Set when this page led to another one. The lists are fetched anew before the next question,
    // since that page may have changed them, and the page closes when no applicant is left.
    if (std::exchange(awaitsNextApplicant, false)) {
        return Refresh(nullptr, [this] {
            if (client.GetLists().applicants.empty()) return CloseChildWindow();
            record = client.GetLists().applicants.front();
        });
    }
    const auto leadTo = [this](HubPage next) {
        Open(next, record);
        awaitsNextApplicant = true;
    };
    const std::optional<int32_t> answer = TakeAnswer();
    // No doesn't decline at once: it opens the applicant's record, where Yes does that.
    if (answer == No) leadTo(HubPage::Record);
    // Accepting needs no Refresh of its own, because leadTo sets the flag that brings one.
    if (answer == Yes)
        AskServer([id = record.id] { ServerQueryApi::Accept(id); },
                  [=] { leadTo(HubPage::Accepted); },
                  ShowFailure());
}

// Tokens

void PagedMainScreen::UpdateOffer() {
    // For the first 24 frames no key is read, so a press left over from the screen before can't
    // answer the offer.
    const std::optional<int32_t> answer = frames < IntroDelay ? std::nullopt : TakeAnswer();
    if (!answer) return;
    // A refusal is noted in the shared client, not in the page, which closes either way.
    if (answer == Yes)
        AcceptOffer();
    else if (page == HubPage::Points)
        client.suppressPointsPrompt = true;
    else
        client.suppressArrivalsPrompt = true;
    CloseChildWindow();
}

void PagedMainScreen::AcceptOffer() {
    if (page == HubPage::Arrivals) {
        for (const Text& words : ArrivalTalk) OpenChild(CreateTextWindow(CharacterId::Narrator, words));
        // Each arrival gets a page with its own copy of the record. Nobody is welcomed here:
        // UpdateResult does that when the page is confirmed.
        for (const ServerQueryRecord& arrival : client.GetArrivals()) Open(HubPage::Arrival, arrival);
        return;
    }
    const auto result = MakeRef<PagedMainScreen>(HubPage::PointsDone);
    // The exchange is done before the result page opens, which is only given the number of tokens
    // to show.
    result->tokens = client.ExchangePoints();
    GameWebClient::Instance().OnCommit();  // they must not depend on this news being read
    OpenChild(result);
}

void PagedMainScreen::UpdateResult() {
    // A show cut short before frame 30 jumps past this count, and the sound is left out.
    if (frames == GlintFrame) context.sounds.RequestSound(Sound::Coin);
    if (page == HubPage::Accepted) {
        if (frames >= IntroDelay && device.keys.KeyPressed(VirtualKey::Confirm)) CloseChildWindow();
        return;
    }
    if (!device.keys.KeyPressed(VirtualKey::Confirm)) return;
    // The first press completes the show, and another one closes the page.
    if (frames < RevealFrames) {
        frames = RevealFrames;
        return;
    }
    if (page == HubPage::Arrival) {
        // Only now is the arrival welcomed and the change committed, so one whose page was not
        // confirmed stays unwelcomed.
        client.WelcomeArrival(record.id);
        GameWebClient::Instance().OnCommit();
    }
    CloseChildWindow();
}

}  // namespace game
