#include <gtest/gtest.h>

#include "engine/files/Folders.h"
#include "tests/EnvironmentGuard.h"

namespace engine {
namespace {

TEST(Folders, FollowTheEnvironmentWhereItNamesAWholePath) {
    const EnvironmentGuard home("HOME", "/home/somebody");
    const struct {
        const char* variable;
        std::filesystem::path (*folder)();
        const char* byDefault;
    } cases[] = {
        {"XDG_CONFIG_HOME", Folders::Config, "/home/somebody/.config/concourse"},
        {"XDG_DATA_HOME", Folders::Data, "/home/somebody/.local/share/concourse"},
        {"XDG_STATE_HOME", Folders::State, "/home/somebody/.local/state/concourse"},
        {"XDG_CACHE_HOME", Folders::Cache, "/home/somebody/.cache/concourse"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.variable);
        {
            const EnvironmentGuard own(c.variable, "/elsewhere");
            EXPECT_EQ(c.folder(), "/elsewhere/concourse");
        }
        for (const char* unusable : {static_cast<const char*>(nullptr), "", "relative"}) {
            const EnvironmentGuard none(c.variable, unusable);
            EXPECT_EQ(c.folder(), c.byDefault);
        }
    }
}

TEST(Folders, ShippedContentLiesBesideTheProgram) {
    const EnvironmentGuard none("CONCOURSE_CONTENT", nullptr);
    EXPECT_EQ(Folders::Shipped(), std::filesystem::canonical("/proc/self/exe").parent_path() / "content");
}

}  // namespace
}  // namespace engine
