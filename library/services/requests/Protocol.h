#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

namespace vorel {

// What the program and the game's server have agreed on. Both sides must change together.

/// How texts are put together and told apart.
struct Protocol {
    static constexpr Text Charset = u"UTF-8";

    // In replies and in values that hold several
    static constexpr Text LineSeparator = u"\n";
    static constexpr Text FieldSeparator = u"\t";
    static constexpr Text ListSeparator = u",";
    static constexpr Text HexPrefix = u"0x";
    static constexpr Text LineBreakInMessage = u"|";

    // In addresses
    static constexpr Text PlainScheme = u"http://";
    static constexpr Text SecureScheme = u"https://";
    static constexpr Text PathSeparator = u"/";
    static constexpr Text QueryMark = u"?";
    static constexpr Text ParameterSeparator = u"&";
    static constexpr Text Assignment = u"=";

    // No real address or value holds a control character.
    static constexpr Text LocalAnswerMarker = u"\u0001";  // an address with it is answered without the server
    static constexpr Text LocalAnswer = u"OK";
    static constexpr Text RemovedFromValues = u"\u0002";

    static constexpr int32_t BodyTrailer = 0x434F4E43;  // ends every body, so that a cut one is noticed

    // Status codes of replies; -98 is never sent
    static constexpr int32_t FailedHere = -98;      // the reply never came, or can't be read
    static constexpr int32_t RefusedForGood = 2;    // asking again is of no use
    static constexpr int32_t NothingStored = -200;  // in the second line of a refusal
    static constexpr int32_t UnknownUser = -201;    // the next login makes a new account
    static constexpr int32_t DefaultCommand = 222;  // the number of a command that has none
};

/// Names of parameters, ready to be joined to an address. None may end with another.
struct RequestParameter {
    // Every request has these
    static constexpr Text Application = u"&app=";
    static constexpr Text Version = u"&ver=";
    static constexpr Text User = u"&uid=";
    static constexpr Text Host = u"&host=";
    static constexpr Text ScrambledQuery = u"&qs=";
    static constexpr Text QueryDigest = u"&qd=";
    static constexpr Text BodyDigest = u"&bd=";
    static constexpr Text Language = u"&lang=";
    static constexpr Text Command = u"&cmd=";
    static constexpr Text Time = u"&now=";

    static constexpr Text Action = u"&act=";
    static constexpr Text UserNumber = u"&number=";
    static constexpr Text Locale = u"&locale=";
    static constexpr Text Region = u"&region=";
    static constexpr Text Name = u"&name=";
    static constexpr Text Text1 = u"&text=";
    static constexpr Text Text2 = u"&second=";
    static constexpr Text Value1 = u"&v1=";
    static constexpr Text Value2 = u"&v2=";
    static constexpr Text Value3 = u"&v3=";
    static constexpr Text Value4 = u"&v4=";
    static constexpr Text Value5 = u"&v5=";
    static constexpr Text Counters = u"&counts=";
    static constexpr Text State = u"&state=";
    static constexpr Text Install = u"&install=";  // the number that this installation gave itself
    static constexpr Text Device = u"&device=";    // how the platform's host names this device
    static constexpr Text Ticket = u"&ticket=";    // from the server, to sign in with in the browser

    // Stored records
    static constexpr Text Table = u"&table=";
    static constexpr Text Form = u"&form=";
    static constexpr Text Owner = u"&owner=";
    static constexpr Text Keys = u"&keys=";
    static constexpr Text Condition = u"&where=";
    static constexpr Text Order = u"&order=";
    static constexpr Text Range = u"&range=";
    static constexpr Text Minimum = u"&min=";
    static constexpr Text Maximum = u"&max=";
    static constexpr Text Mode = u"&mode=";
    static constexpr Text Flag = u"&flag=";
    static constexpr Text Limit = u"&limit=";

    // Files and reports, which travel in pieces
    static constexpr Text File = u"&file=";
    static constexpr Text Chunk = u"&chunk=";
    static constexpr Text Offset = u"&offset=";
    static constexpr Text Length = u"&length=";
};

/// Where the server offers what: behind the number of the application, but for what begins with "shared/".
struct ServerPath {
    static constexpr Text Shared = u"shared/";  // the same for every application
    static constexpr Text Mobile = u"mobile/";  // of builds for phones
    static constexpr Text TitlePrefix = u"title/";
    static constexpr Text TitleSuffix = u"/";
    static constexpr Text OtherHostMarker = u"bulk/";  // served by a host of its own

    static constexpr Text Login = u"shared/login";
    static constexpr Text Time = u"shared/time";
    static constexpr Text Version = u"shared/version";
    static constexpr Text UploadHost = u"shared/uploadhost";
    static constexpr Text Registration = u"shared/register";

    static constexpr Text Records = u"records";
    static constexpr Text RecordQuery = u"records/query";
    static constexpr Text Files = u"bulk/files";
    static constexpr Text Batch = u"batch";
    static constexpr Text NameQuery = u"names";
    static constexpr Text LookUpOne = u"lookup/one";
    static constexpr Text LookUpThree = u"lookup/three";
    static constexpr Text LookUpFour = u"lookup/four";
    static constexpr Text Counters = u"counts/first";
    static constexpr Text SecondCounters = u"counts/second";
    static constexpr Text Snapshot = u"bulk/snapshot";

    // Behind `GameConfig::ApiAddress`
    static constexpr Text ApiTable = u"table/";  // then the version that is here
    static constexpr Text ApiNames = u"names";
    static constexpr Text ApiPage = u"page";
    static constexpr Text ApiLink = u"link/";
    static constexpr Text ApiTotals = u"totals";

    // Behind `GameConfig::ReportAddress`
    static constexpr Text Device = u"device";

    // Behind `GameConfig::TransferAddress`
    static constexpr Text Report = u"/report";
    static constexpr Text Download = u"/download";
    static constexpr Text Downloaded = u"/downloaded";

    // Behind `GameConfig::FormPostAddress`
    static constexpr Text UserId = u"identity/user";
    static constexpr Text SignIn = u"identity/signin";
    static constexpr Text SignInPage = u"identity/page";

    // Ends the address of a ranking, which the server must not answer from a cache.
    static constexpr Text UncachedMark = u"&fresh=1";
};

/// Values of `RequestParameter::Action`.
struct ServerAction {
    static constexpr Text Upload = u"upload";
    static constexpr Text Download = u"download";
    static constexpr Text MarkUsed = u"numbera";
    static constexpr Text Withdraw = u"numberb";
    static constexpr Text State = u"numberc";
    static constexpr Text Long = u"long";
    static constexpr Text ByValue = u"byvalue";
    static constexpr Text ByName = u"byname";
    static constexpr Text ByLocale = u"bylocale";
    static constexpr Text GetFlag = u"getflag";
    static constexpr Text PostText = u"posttext";
    static constexpr Text Device = u"device";
    static constexpr Text Account = u"account";
    static constexpr Text Report = u"report";
    static constexpr Text Ranking = u"ranking";
    static constexpr Text Numbers = u"numbers";
    static constexpr Text LogIn = u"login";
    // Sections of stored records
    static constexpr Text Replace = u"replace";
    static constexpr Text Add = u"add";
    static constexpr Text Read = u"read";
};

/// Keys of values in stored records. One is a name, or "type:name".
struct RecordKey {
    static constexpr Text MainTable = u"stations";
    static constexpr Text TextTable = u"texts";  // has one value, a text
    static constexpr Text TextTableKey = u"text";
    static constexpr Text TypeSeparator = u":";

    // Letters of types, with the greatest length behind them, such as "t40"
    static constexpr Text TextLetter = u"t";
    static constexpr Text PackedLetter = u"b";

    static constexpr Text Rank = u"rank";  // the place in a ranking
    static constexpr Text UsualKeys = u"name,summary";
    static constexpr Text NoValue = u"null";  // stands unquoted
    static constexpr Text Quote = u"'";
};
inline constinit const Text RecordTexts[] = {u"name", u"summary", u"note", u"reply"};
inline constinit const Text RecordTextTypes[] = {u"text", u"title"};
inline constinit const Text RecordPackedTypes[] = {u"file", u"picture"};
inline constinit const Text RecordOperators[] = {u"=", u"<", u">", u"~"};  // the last: contains

/// What the client does one after the other when the program starts.
struct StartupCommand {
    static constexpr Text LogIn = u"login";
    static constexpr Text LoadTable = u"table";
    static constexpr Text Finish = u"finish";
    static constexpr Text End = u"end";  // the game's own command has this name too: it needs no login
};

/// Folders that some gateways take only by a short name, in the order in which they are replaced.
struct AddressRewrite {
    Text from, to;
};
inline constinit const AddressRewrite AddressRewrites[] = {
    {u"/shared/", u"/s/"},
    {u"/title/", u"/t/"},
    {u"/mobile/", u"/m/"},
    {u"/bulk/", u"/b/"},
    {u"/records/", u"/r/"},
    {u"/identity/", u"/i/"},
};

}  // namespace vorel
