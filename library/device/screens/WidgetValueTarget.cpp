#include "library/device/screens/WidgetValueTarget.h"

#include "library/device/screens/ScreenStack.h"

namespace vorel {
namespace {

Ref<WidgetValueTarget> FindTopTarget() {
    const ScreenStack* stack = ScreenStack::GetInstance();
    return stack ? std::dynamic_pointer_cast<WidgetValueTarget>(stack->GetTop()) : nullptr;
}

}  // namespace

int32_t WidgetValueTarget::GetTopValue(int32_t group) {
    const Ref<WidgetValueTarget> top = FindTopTarget();
    return top ? top->GetWidgetValue(group) : 0;
}
void WidgetValueTarget::SetTopValue(int32_t group, int32_t index) {
    if (const Ref<WidgetValueTarget> top = FindTopTarget()) top->SetWidgetValue(group, index);
}

}  // namespace vorel
