/*
 * Checks that a second InstanceLock throws while the first holds a folder that both would use, and
 * that it succeeds once the folders differ or the first has ended.
 */
#include <gtest/gtest.h>

#include <optional>

#include "engine/program/Error.h"
#include "engine/program/InstanceLock.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"

namespace engine {
namespace {

TEST(InstanceLock, KeepsOutACopyThatSharesAFolderUntilItEnds) {
    const TemporaryFolder home, elsewhere;
    const EnvironmentGuard config("XDG_CONFIG_HOME", home.Path().c_str());
    const EnvironmentGuard data("XDG_DATA_HOME", home.Path().c_str());
    std::optional<InstanceLock> first(std::in_place);

    const EnvironmentGuard otherData("XDG_DATA_HOME", elsewhere.Path().c_str());
    // One shared folder is enough to be refused: the data folder differs here, the config folder
    // does not.
    EXPECT_THROW(InstanceLock(), Error);
    {
        const EnvironmentGuard otherConfig("XDG_CONFIG_HOME", elsewhere.Path().c_str());
        EXPECT_NO_THROW(InstanceLock());
    }
    first.reset();
    EXPECT_NO_THROW(InstanceLock());
}

}  // namespace
}  // namespace engine
