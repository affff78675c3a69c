/*
 * Gives touch regions their key and their rank for the pointer, and sorts and names the kinds of
 * events. The switch and the table of names both depend on `InputEvent::Kind`, so a new kind needs
 * a look at each of them.
 */
#include "library/device/pointer/InputEvent.h"

#include "library/foundation/maths/BitUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"

namespace vorel {

// The type has to land in the high half, where `KeyType` looks for it.
int64_t InputEventRecord::MakeKey(int32_t type, int32_t value) {
    return BitUtil::PackInts(type, value);
}

// Options win over `keepCount`: a topmost region that is kept still gets 3, and only one without
// these flags drops to -10.
int32_t InputEventRecord::GetPriority() const {
    if (HasOption(LayoutOptions::Topmost)) return 3;
    if (HasOption(LayoutOptions::Above)) return 2;
    if (HasOption(LayoutOptions::Beneath)) return 0;
    return keepCount > 0 ? -10 : 1;
}

bool InputEvent::IsPositiveKind(Kind kind) {
    switch (kind) {
        case Kind::Press:
        case Kind::Enter:
        case Kind::DragOver:
        case Kind::Drag:
        case Kind::DragSteps:
        case Kind::DragCell:
            return true;
        default:
            return false;
    }
}

Text InputEvent::ToString() const {
    static const Text Names[] = {u"press",
                                 u"release",
                                 u"enter",
                                 u"leave",
                                 u"drag over",
                                 u"click",
                                 u"press leave",
                                 u"drag",
                                 u"drag steps",
                                 u"drag cell",
                                 u"cancel",
                                 u"pinch start",
                                 u"pinch",
                                 u"over"};
    // A kind beyond the table is written as its number; a negative one becomes a huge index and
    // ends there too.
    const auto index = static_cast<size_t>(kind);
    const Text name = index < std::size(Names) ? Names[index] : BoxedInt::ToText(static_cast<int32_t>(kind));
    return region ? name + u" on " + BoxedInt::ToText(GetType()) + u":" + BoxedInt::ToText(GetValue()) : name;
}

}  // namespace vorel
