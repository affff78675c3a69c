#pragma once

#include "engine/program/Error.h"

namespace vorel {

using engine::AccessDeniedError;
using engine::ChecksumMismatchException;
using engine::EndOfStreamError;
using engine::Error;
using engine::FormatError;
using engine::IndexError;
using engine::InterruptedError;
using engine::IoError;
using engine::NullError;

}  // namespace vorel
