#pragma once

#include <gtest/gtest.h>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"

namespace game {

/// Writes, empties and reads an owner of state, which must read all that it wrote.
template <typename Owner>
void SaveAndLoad(Owner& owner, void (Owner::*write)(vorel::OutputStream&) const = &Owner::Write,
                 void (Owner::*read)(vorel::InputStream&) = &Owner::Read) {
    vorel::ByteArrayOutputStream output;
    (owner.*write)(output);
    owner.Reset();
    vorel::ByteArrayInputStream input(output.ToByteArray());
    (owner.*read)(input);
    EXPECT_EQ(input.Available(), 0);
}

}  // namespace game
