/*
 * Scales the host's banner height to the layout, asking again each time for layout kind 4, and
 * writes a value as text.
 */
#include "library/services/BannerView.h"

#include "library/foundation/BoxedPrimitives.h"
#include "library/foundation/GameConfig.h"
#include "library/foundation/Numbers.h"
#include "library/foundation/StringUtil.h"
#include "library/host/AppHost.h"
#include "library/services/PlatformFacade.h"

namespace vorel {

int32_t BannerView::GetHeight() {
    if (GameConfig::LayoutKind == 4 || height == NotAsked) height = HostBridge::Get().GetBannerHeight();
    // Adding 0.01 keeps a product just below a whole number, such as 54.999, from being cut to 54.
    return TruncateToInt(static_cast<float>(height) * AppHost::GetLayoutScale() / 100 + 0.01f);
}

void BannerView::StoreValue(int32_t value) {
    PlatformFacade::WritePlatformFile(u"banner", StringUtil::ToUtf8Bytes(BoxedInt::ToText(value)));
}

}  // namespace vorel
