#include <gtest/gtest.h>

#include "library/foundation/values/Error.h"
#include "library/host/ServiceLists.h"

namespace vorel {
namespace {

TEST(ServiceLists, RememberWhatIsCompleted) {
    ProgressList::Load({u"1\tFirst train", u"2\tFirst lift"});
    ProgressList::ReportProgress(1, 99);
    EXPECT_EQ(ProgressList::GetEntries()[1].completedAt, -1);
    ProgressList::ReportProgress(1, 150);
    EXPECT_GT(ProgressList::GetEntries()[1].completedAt, 0);
    ProgressList::ResetProgress();
    EXPECT_EQ(ProgressList::GetEntries()[1].completedAt, -1);

    EXPECT_THROW(ProgressList::Load({u"3\tThird", u"fourth"}), FormatError);
    ProgressList::Load(nullptr);
    EXPECT_EQ(ProgressList::GetName(1), u"First lift");
    EXPECT_EQ(ProgressList::GetName(2), u"");
    ProgressList::Load(Array<Text>(0));
}

TEST(ServiceLists, LeaveOutWhatIsSwitchedOff) {
    ValueList::Load({u"1\tpassengers", u"2\tcoins\t0\tnot yet", u"3\tfloors\t1"});
    EXPECT_EQ(ValueList::JoinEnabledNames(), u"passengers,floors");
    EXPECT_EQ(ValueList::GetName(1), u"");
    EXPECT_EQ(ValueList::GetEntries()[1].detail, u"not yet");
    ValueList::Load(Array<Text>(0));
}

}  // namespace
}  // namespace vorel
