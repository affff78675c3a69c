/*
 * Builds the texts that these errors carry: a raw message, and a detail that puts a translated
 * sentence above it. Two helpers compose the detail, and the constructors hand it to the base
 * class with the cause. `ToString` later goes back to that cause.
 */
#include "library/foundation/program/LibraryException.h"

#include <algorithm>
#include <array>

#include "library/foundation/values/BoxedPrimitives.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

namespace {

Text StorageDetail(const std::exception& cause, const Text& origin) {
    const Text problem =
        origin.IsNull() ? Text(u"A file can't be read or written.") : Text(u"This file can't be used.");
    return TextResources::TranslateWithArgs(problem, u"") + u"\n" + Text::FromUtf8(cause.what());
}

Text NumberedDetail(int32_t code, const std::string& message) {
    constexpr std::array PassingCodes = {107, 180, 190, 200, 210, 220, 230};
    // Only an exact match counts: 180 asks the player to try again later, 181 gives the general
    // sentence.
    const bool passes = std::find(PassingCodes.begin(), PassingCodes.end(), code) != PassingCodes.end();
    const Text problem =
        passes ? Text(u"This didn't work. Please try again later.") : Text(u"An error has occurred.");
    return TextResources::TranslateWithArgs(problem, u"") + u" (" + BoxedInt::ToText(code) + u")\n" +
           Text::FromUtf8(message);
}

}  // namespace

// Outside a catch block `std::current_exception` is null, and `ToString` then falls back on the
// message copied here.
StorageFileError::StorageFileError(const std::exception& cause, const Text& origin)
    : StorageFileError(origin, cause.what(), StorageDetail(cause, origin), std::current_exception()) {}

Text StorageFileError::ToString() const {
    try {
        // An exception_ptr can't be read directly, so it is thrown again to reach its text.
        if (GetCause()) std::rethrow_exception(GetCause());
    } catch (const std::exception& error) {
        return Text::FromUtf8(error.what());
    }
    return Text::FromUtf8(what());
}

ErrorInfo::ErrorInfo(int32_t code, const std::string& message, std::exception_ptr cause)
    : LibraryException(message, NumberedDetail(code, message), std::move(cause)), code(code) {}

}  // namespace vorel
