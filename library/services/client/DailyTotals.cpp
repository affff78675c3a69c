#include "library/services/client/DailyTotals.h"

#include <algorithm>
#include <vector>

#include "library/foundation/program/Locale.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/time/CalendarTimeZone.h"
#include "library/foundation/time/DateCalendar.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

/// What came in and went out on one day.
struct DayTotal {
    int64_t time;  // of the day's first amount
    int32_t day;   // such as 20270115
    int64_t received;
    int64_t spent;
};

int32_t DayOf(int64_t time) {
    DateCalendar calendar(CalendarTimeZone(u"UTC"));
    calendar.SetTimeInMillis(time);
    return calendar.Get(DateCalendar::Year) * 10000 + (calendar.Get(DateCalendar::Month) + 1) * 100 +
           calendar.Get(DateCalendar::DayOfMonth);
}

/// Sums stay below a thousand million, so that they fit their places: what is more begins another total.
void AddToTotals(std::vector<DayTotal>& totals, const TimedAmount& amount) {
    constexpr int64_t Most = 1'000'000'000;
    const int32_t day = DayOf(amount.time);
    for (int64_t rest = amount.amount; rest != 0;) {
        const int64_t step = std::clamp(rest, -Most, Most);
        rest -= step;
        const int64_t received = std::max<int64_t>(step, 0), spent = std::max<int64_t>(-step, 0);
        if (!totals.empty() && totals.back().day == day && totals.back().received + received < Most &&
            totals.back().spent + spent < Most) {
            totals.back().received += received;
            totals.back().spent += spent;
        } else {
            totals.push_back({amount.time, day, received, spent});
        }
    }
}

}  // namespace

bool DailyTotals::SendDailyTotals(std::span<const TimedAmount> amounts, Delivery delivery) {
    const int64_t known = lastTime;
    int64_t latest = known;
    std::vector<DayTotal> totals;
    for (const TimedAmount& amount : amounts) {
        latest = std::max(latest, amount.time);
        if (amount.time > known) AddToTotals(totals, amount);
    }
    if (totals.empty()) return false;

    ByteArrayOutputStream output;
    for (const DayTotal& total : totals) {
        BinarySerializer::WriteInt32(output, static_cast<int32_t>(total.time / 1000));
        BinarySerializer::WriteInt32(output, static_cast<int32_t>(total.received));
        BinarySerializer::WriteInt32(output, static_cast<int32_t>(total.spent));
    }
    if (!SendRecordBlob(output.ToByteArray(), delivery)) return false;
    lastTime = latest;
    return true;
}

bool DailyTotals::SendRecordBlob(const Bytes& bytes, Delivery delivery) {
    if (WebResourceClient::IsOffline()) return true;
    if (!client.HasUserId()) return false;
    const Text path =
        client.GetApiBase() + ServerPath::ApiTotals +
        RequestAddress::EscapeParam(RequestParameter::User, client.GetUserIdText()) +
        RequestAddress::EscapeParam(RequestParameter::Host, PlatformFacade::GetCachedHostValue()) +
        RequestAddress::EscapeParam(RequestParameter::Language, Locale::GetCurrent().GetLanguage()) +
        RequestAddress::EscapeParam(RequestParameter::State, u"0");
    if (delivery == Delivery::Deferred)
        client.deferredRequests.EnqueueDeferred(
            path, bytes, DeferredRequest::NoLimit, DeferredRequest::NoLimit);
    else
        WebResourceClient::Post(path, bytes);
    return true;
}

}  // namespace vorel
