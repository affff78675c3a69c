#pragma once

#include <algorithm>

#include "library/foundation/streams/ByteArrayInputStream.h"

/// Gives at most three bytes a time, as a slow line does, and doesn't tell how many there are.
class TricklingStream : public vorel::InputStream {
public:
    explicit TricklingStream(const vorel::Bytes& bytes) : input(bytes) {}

    size_t Read(std::span<uint8_t> target) override {
        return input.Read(target.first(std::min<size_t>(target.size(), 3)));
    }
    int32_t Available() const override { return std::min(input.Available(), 1); }

private:
    vorel::ByteArrayInputStream input;
};
