#include "library/host/ScreenStack.h"

#include "library/foundation/Error.h"

namespace vorel {
namespace {

ScreenStack* instance = nullptr;

}  // namespace

ScreenStack::ScreenStack() {
    instance = this;
}
ScreenStack::~ScreenStack() {
    if (instance == this) instance = nullptr;
}

ScreenStack* ScreenStack::GetInstance() {
    return instance;
}

const Ref<LibraryScreen>& ScreenStack::GetAt(int32_t index) const {
    if (index < 0 || index >= GetCount())
        throw IndexError("screen stack: no screen " + std::to_string(index));
    return screens[static_cast<size_t>(index)];
}

Ref<LibraryScreen> ScreenStack::GetTop() const {
    return screens.empty() ? nullptr : screens.back();
}
Ref<LibraryScreen> ScreenStack::GetCurrent() const {
    return current ? current : GetTop();
}

}  // namespace vorel
