/*
 * Checks which text an exception offers to the player, to a report and to the log, depending on
 * how it was built, and that digests are written out in full.
 */
#include <gtest/gtest.h>

#include "library/foundation/program/LibraryException.h"
#include "library/foundation/text/HashText.h"

namespace vorel {

TEST(LibraryException, TellsThePlayerWhatTheSystemSaid) {
    // Built from a system error alone, it takes over the message and also adds it as the last line
    // of the detail.
    const StorageFileError error(AccessDeniedError("save 3: no permission"));
    EXPECT_STREQ(error.what(), "save 3: no permission");
    EXPECT_TRUE(error.GetDetail().EndsWith(u"\nsave 3: no permission")) << error.GetDetail();
    EXPECT_TRUE(error.GetOrigin().IsNull());
}

TEST(LibraryException, KeepsItsCause) {
    const auto cause = std::make_exception_ptr(AccessDeniedError("no permission"));
    const StorageFileError error(u"save 3", "not stored", u"Try another folder.", cause);
    EXPECT_EQ(error.GetDetail(), u"Try another folder.");
    // The message of the cause goes before the exception's own, which appears only when there is
    // no cause.
    EXPECT_EQ(error.ToString(), u"no permission");
    EXPECT_EQ(StorageFileError(nullptr, "not stored", nullptr).ToString(), u"not stored");
}

TEST(LibraryException, NumbersErrorsForReports) {
    const Text passing = ErrorInfo(200, "busy").GetDetail();
    const Text lasting = ErrorInfo(201, "busy").GetDetail();
    EXPECT_TRUE(passing.EndsWith(u" (200)\nbusy")) << passing;
    EXPECT_TRUE(lasting.EndsWith(u" (201)\nbusy")) << lasting;
    // Even with equal numbers the texts differ, so the wording before the number depends on the
    // code too.
    EXPECT_NE(passing.Replace(u"200", u"201"), lasting);
}

TEST(HashText, WritesAllDigitsOfTheDigest) {
    EXPECT_EQ(HashText::Md5Hex(Bytes(0)), u"d41d8cd98f00b204e9800998ecf8427e");
    // This digest starts with a byte below 16, whose leading zero must not be lost.
    EXPECT_EQ(HashText::Md5Hex({'a'}), u"0cc175b9c0f1b6a831c399e269772661");
    EXPECT_THROW(HashText::Md5Hex(nullptr), NullError);
}

}  // namespace vorel
