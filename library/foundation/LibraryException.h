#pragma once

#include <cstdint>
#include <exception>
#include <string>

#include "library/foundation/Error.h"
#include "library/foundation/Text.h"

namespace vorel {

/// An error that also brings a text for the player, in the player's language.
class LibraryException : public Error {
public:
    LibraryException(const std::string& message, const Text& detail) : Error(message), detail(detail) {}

    const Text& GetDetail() const { return detail; }

private:
    Text detail;  // null: none
};

/// The system refused access to a stored file.
class StorageFileError : public LibraryException {
public:
    /// Carries on the text of `cause`. The origin names what was to be reached, if the player knows it.
    explicit StorageFileError(const std::exception& cause, const Text& origin = nullptr);

    const Text& GetOrigin() const { return origin; }

private:
    Text origin;
};

/// An error that the player can report by its number.
class ErrorInfo : public LibraryException {
public:
    ErrorInfo(int32_t code, const std::string& message);

    int32_t GetCode() const { return code; }

private:
    int32_t code;
};

}  // namespace vorel
