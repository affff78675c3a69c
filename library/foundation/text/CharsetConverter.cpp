/*
 * Wraps an `iconv` handle, opened by the constructor and closed with the object. Converting a
 * piece and finishing a text both go through `Run`, which empties a small buffer into the output
 * as often as needed.
 */
#include "library/foundation/text/CharsetConverter.h"

#include <cerrno>

#include "library/foundation/values/Error.h"

namespace vorel {

std::string CharsetConverter::EncodingName(const Text& charset) {
    std::string name = charset.ToUtf8();
    for (char& letter : name)
        if (letter >= 'a' && letter <= 'z') letter = static_cast<char>(letter - 'a' + 'A');
    if (name.empty()) throw FormatError("text: an encoding without a name");  // would be the user's own
    // The name is in capitals by now, so any spelling in upper or lower case matches.
    return name == "SHIFT_JIS" ? "CP932" : name;
}

CharsetConverter::CharsetConverter(const std::string& from, const std::string& to)
    : handle(iconv_open(to.c_str(), from.c_str())) {
    if (handle == reinterpret_cast<iconv_t>(-1))
        throw FormatError("text: can't convert from the encoding \"" + from + "\" to \"" + to + "\"");
}

void CharsetConverter::Convert(std::string_view& input, std::string& output) {
    char* position = const_cast<char*>(input.data());  // only read
    size_t left = input.size();
    Run(&position, &left, output);
    // `Run` leaves in `left` what wasn't consumed, and the view shrinks to that rest.
    input.remove_prefix(input.size() - left);
}

void CharsetConverter::Run(char** position, size_t* left, std::string& output) {
    char buffer[1024];
    bool more = true;
    while (more) {
        char* end = buffer;
        size_t room = sizeof(buffer);
        // E2BIG only says that the buffer is full, so the loop goes on from where `iconv` moved
        // the pointers. Any other error, such as an invalid or incomplete character, ends it.
        more = iconv(handle, position, left, &end, &room) == static_cast<size_t>(-1) && errno == E2BIG;
        output.append(buffer, end);
    }
}

}  // namespace vorel
