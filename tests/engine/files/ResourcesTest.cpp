#include <gtest/gtest.h>

#include "engine/files/Files.h"
#include "engine/files/Resources.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"

namespace engine {
namespace {

TEST(Resources, AreFoundByTheirExactNameAndNeverOutsideTheirFolder) {
    const TemporaryFolder folder;
    const std::vector<uint8_t> bytes{1, 2};
    Files::Write(folder / "content/images/logo", bytes);
    Files::Write(folder / "secret", bytes);
    const EnvironmentGuard content("CONCOURSE_CONTENT", (folder / "content").c_str());
    Resources::Refresh();

    EXPECT_EQ(Resources::Load("images/logo"), bytes);
    for (const std::string& name : {std::string(),
                                    std::string("images"),
                                    std::string("images/logo/"),
                                    std::string("images//logo"),
                                    std::string("images/../images/logo"),
                                    std::string("../secret"),
                                    (folder / "secret").string(),
                                    std::string("images/logo\0", 12)}) {
        SCOPED_TRACE(name);
        EXPECT_FALSE(Resources::Exists(name));
        EXPECT_EQ(Resources::Load(name), std::nullopt);
    }
}

}  // namespace
}  // namespace engine
