/*
 * Turns a recorded run into bytes and back. `Write` puts out a version, the frames behind their
 * number and the files behind theirs. `Read` expects the same order, so the two must change
 * together. The first number read tells the present form from the first one and goes on to
 * `ReadFrame`, which skips the fields that the form at hand lacks. Malformed input ends in an
 * error, not in half a recording.
 */
#include "library/storage/files/InputRecording.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/values/Error.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

using Serializer = BinarySerializer;

constexpr int32_t Version = 1;
constexpr int32_t FirstLegacyCount = 11;  // the first form began with the number of frames

float ReadFinite(InputStream& input) {
    const float value = Serializer::ReadSingle(input);
    if (!std::isfinite(value)) throw FormatError("recording: the mouse is nowhere");
    return value;
}

// A negative count would otherwise pass for an empty list, as the loops that use it would simply
// not run.
int32_t ReadCount(InputStream& input) {
    const int32_t count = Serializer::ReadInt32(input);
    if (count < 0) throw FormatError("recording: a count of " + std::to_string(count));
    return count;
}

void ReadButton(InputStream& input, RecordedFrame& frame, size_t button) {
    frame.buttonHeld[button] = Serializer::ReadBoolean(input);
    frame.buttonDown[button] = Serializer::ReadBoolean(input);
    frame.buttonUp[button] = Serializer::ReadBoolean(input);
}

// A legacy frame holds five numbers and one button. Version 0 adds the wheel axis and the second
// button, version 1 the resume flag between them. What is not stored keeps the default of
// `RecordedFrame`.
RecordedFrame ReadFrame(InputStream& input, bool isLegacy, int32_t version) {
    RecordedFrame frame;
    // The order of this list is the order of the bytes, as in `Write`.
    for (float* value : {&frame.scrollX, &frame.scrollY, &frame.mouseX, &frame.mouseY, &frame.mouseZ})
        *value = ReadFinite(input);
    if (!isLegacy) frame.wheelAxis = ReadFinite(input);
    if (!isLegacy && version > 0) frame.resumeFlag = Serializer::ReadBoolean(input);
    ReadButton(input, frame, 0);
    if (!isLegacy) ReadButton(input, frame, 1);
    return frame;
}

// Only null is refused here: a file may well be empty, and `ReadFileName` turns down an empty name
// itself.
Bytes ReadPresent(InputStream& input) {
    const Bytes bytes = Serializer::ReadByteArray(input);
    if (bytes.IsNull()) throw FormatError("recording: a file without name or content");
    return bytes;
}

/// The name decides where a file is written, so it must not lead out of its folder.
std::filesystem::path ReadFileName(InputStream& input) {
    const Bytes bytes = ReadPresent(input);
    const std::filesystem::path name = std::string(bytes.begin(), bytes.end());
    // "maps/a.bin" passes; "../a.bin" fails for its first part, and "maps/" because the slash at
    // the end leaves an empty last part.
    const bool isPlain = std::all_of(name.begin(), name.end(), [](const std::filesystem::path& part) {
        return !part.empty() && part != "." && part != ".." && part.native().find('\0') == std::string::npos;
    });
    if (name.empty() || name.is_absolute() || !isPlain)
        throw FormatError("recording: no file can be called \"" + name.native() + "\"");
    return name;
}

}  // namespace

// Writes the present form whatever `isLegacy` says.
Bytes InputRecording::Write() const {
    ByteArrayOutputStream output;
    Serializer::WriteInt32(output, Version);
    Serializer::WriteInt32(output, static_cast<int32_t>(frames.size()));
    for (const RecordedFrame& frame : frames) {
        for (const float value :
             {frame.scrollX, frame.scrollY, frame.mouseX, frame.mouseY, frame.mouseZ, frame.wheelAxis})
            Serializer::WriteSingle(output, value);
        output.WriteByte(frame.resumeFlag);
        for (size_t button = 0; button < frame.buttonHeld.size(); ++button) {
            output.WriteByte(frame.buttonHeld[button]);
            output.WriteByte(frame.buttonDown[button]);
            output.WriteByte(frame.buttonUp[button]);
        }
    }
    Serializer::WriteInt32(output, static_cast<int32_t>(files.size()));
    for (const File& file : files) {
        Serializer::WriteString(output, Text::FromUtf8(file.name.native()));
        Serializer::WriteByteArray(output, file.bytes);
    }
    return output.ToByteArray();
}

InputRecording InputRecording::Read(const Bytes& bytes) {
    ByteArrayInputStream input(bytes);
    InputRecording recording;
    const int32_t first = ReadCount(input);
    // Data that begins with 300 is legacy and has 300 frames; data that begins with 1 is of
    // version 1, and its number of frames comes next.
    recording.isLegacy = first >= FirstLegacyCount;
    const int32_t frameCount = recording.isLegacy ? first : ReadCount(input);
    // Nothing is reserved from the count, so an absurd one runs into the end of the data first.
    for (int32_t i = 0; i < frameCount; ++i)
        recording.frames.push_back(ReadFrame(input, recording.isLegacy, first));

    const int32_t fileCount = recording.isLegacy ? 0 : ReadCount(input);
    for (int32_t i = 0; i < fileCount; ++i) {
        const std::filesystem::path name = ReadFileName(input);
        recording.files.push_back({name, ReadPresent(input)});
    }
    if (input.Available() > 0) throw FormatError("recording: more data than it announces");
    return recording;
}

}  // namespace vorel
