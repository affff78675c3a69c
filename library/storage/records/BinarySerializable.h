#pragma once

namespace vorel {

class InputStream;
class OutputStream;

/// An object that writes and reads its own stored form. Readers make it with its constructor without
/// arguments first.
class BinarySerializable {
public:
    virtual ~BinarySerializable() = default;
    virtual void Write(OutputStream& output) const = 0;
    virtual void Read(InputStream& input) = 0;
};

}  // namespace vorel
