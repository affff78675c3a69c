#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/Error.h"
#include "library/storage/records/BinarySerializable.h"

namespace vorel {

/// Something that happened in the game, as the server is told of it.
struct ClientEventRecord : BinarySerializable {
    enum class TimeForm { DateAndTime, DateOnly };

    ClientEventRecord() = default;
    ClientEventRecord(const Text& name, const Text& detail, int32_t first, int32_t second)
        : name(name), detail(detail), first(first), second(second) {}

    /// In the calendar's default zone; empty without a time.
    Text FormatTime(TimeForm form) const;
    Text ToText() const;

    void Write(OutputStream& output) const override;
    void Read(InputStream& input) override;

    Text name = u"";
    Text detail = u"";
    Text category = u"event";
    int64_t time = -1;  // milliseconds since the start of 1970; not above 0: none
    bool flag = false;
    int32_t first = 0, second = 0;
};

/// The server has refused an event.
class EventSendError : public Error {
public:
    EventSendError() : Error("the server has refused the event") {}
};

}  // namespace vorel
