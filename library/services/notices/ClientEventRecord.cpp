#include "library/services/notices/ClientEventRecord.h"

#include "library/foundation/time/DateCalendar.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {

Text ClientEventRecord::FormatTime(TimeForm form) const {
    if (time <= 0) return u"";
    DateCalendar calendar;
    calendar.SetTimeInMillis(time);
    const Text date = u"{yyyy}/{MM}/{dd}";
    return calendar.ToText(form == TimeForm::DateOnly ? date : date + u" {HH}:{mm}:{ss}");
}

Text ClientEventRecord::ToText() const {
    return name + u" at " + BoxedLong::ToText(time) + u": " + detail;
}

void ClientEventRecord::Write(OutputStream& output) const {
    for (const Text& text : {name, detail, category}) BinarySerializer::WriteString(output, text);
    BinarySerializer::WriteInt64(output, time);
    BinarySerializer::WriteValue(output, flag);
    for (const int32_t number : {first, second}) BinarySerializer::WriteInt32(output, number);
}

void ClientEventRecord::Read(InputStream& input) {
    for (Text* text : {&name, &detail, &category}) *text = BinarySerializer::ReadString(input);
    time = BinarySerializer::ReadInt64(input);
    flag = BinarySerializer::ReadBoolean(input);
    for (int32_t* number : {&first, &second}) *number = BinarySerializer::ReadInt32(input);
}

}  // namespace vorel
