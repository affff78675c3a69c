#include <gtest/gtest.h>

#include "library/device/DeviceCanvas.h"
#include "library/host/ReflectedViewHost.h"

namespace vorel {
namespace {

TEST(ReflectedViewHost, TellsWhenAPageCannotBeOpened) {
    const DeviceCanvas device;
    int errors = 0;
    ReflectedViewHost page([&](const Text& error) { errors += !error.IsEmpty(); });
    EXPECT_EQ(page.GetLoadState(), ReflectedViewHost::LoadState::None);
    page.Open(u"file:///etc/passwd");
    EXPECT_EQ(page.GetLoadState(), ReflectedViewHost::LoadState::Failed);
    EXPECT_EQ(errors, 1);
}

}  // namespace
}  // namespace vorel
