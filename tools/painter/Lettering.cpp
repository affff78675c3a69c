/*
 * Writes the texts of signs with FreeType as white pictures, and keeps each picture under its
 * text, so that later calls for the same text get the same one. The font is loaded when the first
 * text is written. One lock covers both the lookup and the writing, since all callers share the
 * font's single face.
 */
#include "tools/painter/Lettering.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <filesystem>
#include <map>
#include <mutex>

#include "library/foundation/values/Error.h"

namespace painter {

namespace {

constexpr const char* FontFile = "/usr/share/fonts/truetype/migmix/migmix-1p-bold.ttf";
// Capitals of 48 pixels on a baseline at 72 reach up to row 24, so their middle is at 48, half of
// the height.
constexpr int FontPixels = 64, Height = 96, Baseline = 72;
constexpr int Bolder = 3;  // pixels: thin strokes vanish on the map

/// The one font of all signs.
struct Font {
    Font() {
        if (FT_Init_FreeType(&library) || FT_New_Face(library, FontFile, 0, &face))
            throw vorel::IoError(std::string(FontFile) + ": can't be read; install fonts-migmix");
        FT_Set_Pixel_Sizes(face, 0, FontPixels);
    }
    // Frees the face along with the library. A copy would free both twice, so copying is ruled
    // out.
    ~Font() { FT_Done_FreeType(library); }
    Font(const Font&) = delete;
    Font& operator=(const Font&) = delete;

    FT_Library library = nullptr;
    FT_Face face = nullptr;
};

Picture Write(const std::u32string& text) {
    static const Font font;
    const FT_Face face = font.face;
    int width = 0;
    for (const char32_t letter : text) {
        // This first pass only measures, as the picture needs its width before anything is
        // painted. Advances are in 64ths of a pixel: 2240 gives 35, and 3 more make room for the
        // bolder strokes.
        FT_Load_Char(face, letter, FT_LOAD_NO_HINTING);
        width += int(face->glyph->advance.x / 64) + Bolder;
    }
    Picture picture(width, Height);
    int pen = 0;
    for (const char32_t letter : text) {
        FT_Load_Char(face, letter, FT_LOAD_NO_HINTING);
        const FT_GlyphSlot glyph = face->glyph;
        // Works on the outline, so it must come before rendering; the strength is in 64ths of a
        // pixel too.
        FT_Outline_Embolden(&glyph->outline, Bolder * 64);
        FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL);
        for (int row = 0; row < int(glyph->bitmap.rows); ++row) {
            for (int column = 0; column < int(glyph->bitmap.width); ++column) {
                const int x = pen + glyph->bitmap_left + column, y = Baseline - glyph->bitmap_top + row;
                const float cover = float(glyph->bitmap.buffer[row * glyph->bitmap.pitch + column]) / 255;
                // A letter may reach beyond its own advance, so pixels outside the picture are
                // dropped, and those over a neighbour are blended with it.
                if (x >= 0 && x < width && y >= 0 && y < Height)
                    picture.At(x, y) = Over({White * cover, cover}, picture.At(x, y));
            }
        }
        pen += int(glyph->advance.x / 64) + Bolder;
    }
    return picture;
}

}  // namespace

const Picture& Lettering(const std::string& text) {
    static std::mutex mutex;
    static std::map<std::string, Picture> written;
    const std::lock_guard lock(mutex);
    const auto [entry, isNew] = written.try_emplace(text);
    // The path serves only to turn UTF-8 into code points. References into a std::map outlast
    // later insertions, so the result can be used without the lock.
    if (isNew) entry->second = Write(std::filesystem::path(text).u32string());
    return entry->second;
}

}  // namespace painter
