#include "library/text/TextResources.h"

namespace vorel {

// No language but the one that the texts are written in.

Text TextResources::Translate(const Text& text) {
    return text;
}
Text TextResources::TranslateWithArgs(const Text& text, const Text&) {
    return text;
}
int32_t TextResources::GetLanguageIndex() {
    return 1;
}
Text TextResources::GetPerLanguageText() {
    return u"en";
}
Array<Text> TextResources::GetFallbackCodes() {
    return nullptr;
}
bool TextResources::GetThreadSwitch() {
    return true;
}
Bytes TextResources::SubstituteEntryTexts(const Text&, const Bytes& bytes) {
    return bytes;
}

}  // namespace vorel
