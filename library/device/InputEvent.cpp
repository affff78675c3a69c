/*
 * Builds lookup keys for input records, ranks the records and tells positive event kinds from the
 * rest.
 */
#include "library/device/InputEvent.h"

#include "library/foundation/BitUtil.h"

namespace vorel {

int64_t InputEventRecord::MakeKey(int32_t type, int32_t value) {
    return BitUtil::PackInts(type, value);
}

// The options are tested first, so a Topmost record with a keepCount still gets 3; without
// options, a keepCount ranks it below even Beneath.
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

}  // namespace vorel
