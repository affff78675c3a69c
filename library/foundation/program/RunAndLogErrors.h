#pragma once

#include <exception>

#include "library/foundation/program/DebugLog.h"

namespace vorel {

/// For work that nothing else should fail with: its error is logged and goes no further. False: there was
/// one. An error that is no `Caught` is passed on.
template <typename Caught = std::exception, typename Work>
bool RunAndLogErrors(const Work& work) {
    try {
        work();
        return true;
    } catch (const Caught& error) {
        DebugLog::LogObject(error);
        return false;
    }
}

/// The log tells, too, what went wrong.
template <typename Caught = std::exception, typename Work>
bool RunAndLogErrors(const Text& fault, const Work& work) {
    try {
        work();
        return true;
    } catch (const Caught& error) {
        DebugLog::Write(fault + u": " + Text::FromUtf8(error.what()));
        return false;
    }
}

}  // namespace vorel
