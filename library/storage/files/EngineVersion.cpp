/*
 * Compares engine versions number by number, and hands screenshot requests to the running
 * application.
 */
#include "library/storage/files/EngineVersion.h"

#include <algorithm>

#include "engine/program/Application.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/TextTools.h"

namespace vorel {
namespace {

/// The numbers before the letters and signs that can follow, as in "6.1.2b3".
Array<int32_t> NumbersOf(const Text& version) {
    const std::u16string_view all = version.View();
    const size_t begin = all.find_first_of(u"0123456789");
    if (begin == all.npos) throw FormatError("engine version: no number in '" + version.ToUtf8() + "'");
    // When nothing follows the numbers, `npos`, the largest value there is, gives way to the
    // length. "6.1.2b3" ends at 5 and yields 6, 1, 2.
    const size_t end = std::min(all.find_first_not_of(u"0123456789.", begin), all.size());
    return TextTools::SplitInts(Text(all.substr(begin, end - begin)), u".");
}

}  // namespace

bool EngineVersion::IsAtLeast(const Text& version, const Text& wanted) {
    const Array<int32_t> present = NumbersOf(version), needed = NumbersOf(wanted);
    // Only the numbers that both have are compared: "6.0.0" against "6.0" looks at two and is
    // equal, so it counts as at least that version.
    const int32_t common = std::min(present.Length(), needed.Length());
    return !std::ranges::lexicographical_compare(present.Range(0, common), needed.Range(0, common));
}

int32_t EngineVersion::GetNumber() {
    // Parts of two digits shift the rest: "6.10.0" would be 6100.
    return BoxedInt::Parse(Current.Replace(u".", u""));
}

void EngineVersion::CaptureScreenshot(const Text& file) {
    engine::Application* const application = engine::Application::Get();
    if (!application) throw Error("screenshot: there is no window to take it of");
    DebugLog::Write(u"screenshot: " + file);
    application->SaveNextFrame(file.ToUtf8());
}

}  // namespace vorel
