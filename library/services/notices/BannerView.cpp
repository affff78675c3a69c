#include "library/services/notices/BannerView.h"

#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Numbers.h"

namespace vorel {

int32_t BannerView::GetHeight() {
    if (GameConfig::LayoutKind == 4 || height == NotAsked) height = HostBridge::Get().GetBannerHeight();
    return TruncateToInt(static_cast<float>(height) * Display::GetLayoutScale() / 100 + 0.01f);
}

void BannerView::StoreValue(int32_t value) {
    PlatformFacade::WritePlatformFile(u"banner", StringUtil::ToUtf8Bytes(BoxedInt::ToText(value)));
}

}  // namespace vorel
