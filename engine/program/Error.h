#pragma once

#include <stdexcept>
#include <string>

namespace engine {

/// The base of every error that the program raises itself; the text is UTF-8 and names the thing and the
/// fault.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// A file, stream or device could not be read or written.
class IoError : public Error {
public:
    using Error::Error;
};

/// The data ended in the middle of a value.
class EndOfStreamError : public IoError {
public:
    using IoError::IoError;
};

/// The data was read whole, but is not what was written.
class ChecksumMismatchException : public IoError {
public:
    using IoError::IoError;
};

/// The system refuses access to a file that is there.
class AccessDeniedError : public IoError {
public:
    using IoError::IoError;
};

/// An index or a number is outside the range that the operation takes.
class IndexError : public Error {
public:
    using Error::Error;
};

/// A value was needed where there is none.
class NullError : public Error {
public:
    using Error::Error;
};

/// Text or data does not have the form that it should have.
class FormatError : public Error {
public:
    using Error::Error;
};

/// A thread was woken from its sleep by `Thread::Interrupt`.
class InterruptedError : public Error {
public:
    using Error::Error;
};

}  // namespace engine
