#pragma once

#include <cstdint>
#include <exception>
#include <string>
#include <utility>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/Error.h"

namespace vorel {

/// An error that also brings a text for the player, in the player's language.
class LibraryException : public Error {
public:
    explicit LibraryException(const Text& detail) : LibraryException((detail + u"").ToUtf8(), detail) {}
    LibraryException(const std::string& message, const Text& detail, std::exception_ptr cause = nullptr)
        : Error(message), detail(detail), cause(std::move(cause)) {}

    const Text& GetDetail() const { return detail; }
    const std::exception_ptr& GetCause() const { return cause; }

private:
    // Null: none
    Text detail;
    std::exception_ptr cause;
};

/// The system refused access to a stored file.
class StorageFileError : public LibraryException {
public:
    /// For the error that is being handled, whose text it carries on. The origin names what was to be
    /// reached, if the player knows it.
    explicit StorageFileError(const std::exception& cause, const Text& origin = nullptr);
    StorageFileError(const Text& origin, const std::string& message, const Text& detail,
                     std::exception_ptr cause = nullptr)
        : LibraryException(message, detail, std::move(cause)), origin(origin) {}

    /// The text of the cause, or without one its own.
    Text ToString() const;

    // Nothing asks for these now

    const Text& GetOrigin() const { return origin; }

private:
    Text origin;
};

/// An error that the player can report by its number.
class ErrorInfo : public LibraryException {
public:
    ErrorInfo(int32_t code, const std::string& message, std::exception_ptr cause = nullptr);

    int32_t GetCode() const { return code; }
    void SetCode(int32_t newCode) { code = newCode; }  // the detail keeps the old one

private:
    int32_t code;
};

}  // namespace vorel
