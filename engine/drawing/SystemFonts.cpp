/*
 * Asks Fontconfig to sort its fonts by closeness to a sans-serif pattern of the wanted weight, and
 * returns the file of the first one that has the character in plain outlines.
 */
#include "engine/drawing/SystemFonts.h"

#include <fontconfig/fontconfig.h>

#include <memory>
#include <span>

namespace engine {

namespace {

/// Gives all its memory back at the end.
struct Library {
    ~Library() { FcFini(); }
};

// A property that the font lacks counts as not set.
bool IsSet(FcPattern* font, const char* property) {
    FcBool value = FcFalse;
    return FcPatternGetBool(font, property, 0, &value) == FcResultMatch && value == FcTrue;
}

bool Draws(FcPattern* font, char32_t character) {
    FcCharSet* characters = nullptr;
    return IsSet(font, FC_OUTLINE) && !IsSet(font, FC_COLOR) && !IsSet(font, FC_VARIABLE) &&
           FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) == FcResultMatch &&
           FcCharSetHasChar(characters, character);
}

}  // namespace

std::optional<FontFile> FindSystemFont(char32_t character, FontStyle style) {
    // Static, so that Fontconfig is shut down once at the end of the program and not after each
    // search.
    static const Library library;
    const std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)> wanted(FcPatternCreate(), FcPatternDestroy);
    FcPatternAddString(wanted.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>("sans-serif"));
    FcPatternAddInteger(
        wanted.get(), FC_WEIGHT, style == FontStyle::Bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());

    FcResult result = FcResultNoMatch;
    const std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)> fonts(
        FcFontSort(nullptr, wanted.get(), FcFalse, nullptr, &result), FcFontSetDestroy);
    if (!fonts) return std::nullopt;
    for (FcPattern* font : std::span(fonts->fonts, static_cast<size_t>(fonts->nfont))) {
        FcChar8* path = nullptr;
        int face = 0;
        // The low 16 bits of the index are the face, the high ones a named instance of a variable
        // font: 0x10002 gives face 2. The path is copied into the result before `fonts` frees it.
        if (Draws(font, character) && FcPatternGetString(font, FC_FILE, 0, &path) == FcResultMatch &&
            FcPatternGetInteger(font, FC_INDEX, 0, &face) == FcResultMatch)
            return FontFile{reinterpret_cast<const char*>(path), face & 0xFFFF};
    }
    return std::nullopt;
}

}  // namespace engine
