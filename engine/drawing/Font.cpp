/*
 * Turns text into placed glyphs, and glyphs into small pictures. Font::Load opens a font file and
 * shares it while it is in use. FileFont::Layout splits text into lines, these into runs of one
 * direction, and these into pieces for one font each, borrowing system fonts for missing letters;
 * HarfBuzz then places each piece. The places are for size 1, so one layout serves all sizes,
 * while DrawGlyph is told the size. One mutex per font guards its face, buffer, cache and borrowed
 * fonts.
 */
#include "engine/drawing/Font.h"

#include <ft2build.h>
#include <hb.h>

#include <algorithm>
#include <filesystem>
#include <list>
#include <map>
#include <mutex>
#include <unordered_map>
#include <utility>

#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include "engine/drawing/SystemFonts.h"
#include "engine/files/Folders.h"
#include "engine/program/Error.h"
#include "engine/program/Log.h"
#include "engine/program/Utf16.h"

namespace engine {

namespace {

/// Remembers the layouts of the texts that were asked for lately.
class LayoutCache {
public:
    /// Null: not there.
    std::shared_ptr<const TextLayout> Find(std::u16string_view text) {
        if (const auto found = recent.find(text); found != recent.end()) return found->second;

        const auto found = earlier.find(text);
        if (found == earlier.end()) return nullptr;
        // Taken out before MakeRoom, which may clear `earlier` and the entry with it.
        auto node = earlier.extract(found);
        MakeRoom();
        return recent.insert(std::move(node)).position->second;
    }

    void Add(std::u16string_view text, std::shared_ptr<const TextLayout> layout) {
        MakeRoom();
        recent.emplace(text, std::move(layout));
    }

private:
    struct Hash {
        using is_transparent = void;
        size_t operator()(std::u16string_view text) const { return std::hash<std::u16string_view>()(text); }
    };
    using Layouts =
        std::unordered_map<std::u16string, std::shared_ptr<const TextLayout>, Hash, std::equal_to<>>;

    static constexpr size_t Capacity = 4096;

    // Two generations take the place of an order of use. The 4097th text turns the first 4096 into
    // `earlier`, and when `recent` is full again these are dropped, except for those that Find has
    // moved over.
    void MakeRoom() {
        if (recent.size() < Capacity) return;
        earlier.clear();
        std::swap(recent, earlier);
    }

    Layouts recent, earlier;
};

/// The part of a line, from a place in it, whose letters are written in one direction.
struct DirectedRun {
    size_t end;
    hb_direction_t direction;
};

/// Spaces and marks between letters from right to left belong to these; digits don't.
DirectedRun FindRun(std::u16string_view line, size_t start) {
    hb_unicode_funcs_t* const unicode = hb_unicode_funcs_get_default();
    DirectedRun run = {line.size(), HB_DIRECTION_LTR};
    // For two Latin letters, a space, two Hebrew letters, a space and a digit, the runs are 0 to
    // 3, 3 to 5 and 5 to 7. From right to left only letters and their marks move the end, so the
    // last space is left to the digit.
    for (size_t next = start; next < line.size();) {
        const size_t place = next;
        const char32_t character = TakeCharacter(line, next);
        const hb_script_t script = hb_unicode_script(unicode, character);
        if (hb_script_get_horizontal_direction(script) == HB_DIRECTION_RTL) {
            // `place > start` keeps the run from being empty, with which AddLine would loop
            // forever.
            if (place > start && run.direction == HB_DIRECTION_LTR) return {place, HB_DIRECTION_LTR};
            run = {next, HB_DIRECTION_RTL};
        } else if (run.direction == HB_DIRECTION_RTL) {
            const bool isDigit =
                hb_unicode_general_category(unicode, character) == HB_UNICODE_GENERAL_CATEGORY_DECIMAL_NUMBER;
            if (script == HB_SCRIPT_INHERITED)
                run.end = next;  // it belongs to the letter before it
            else if (isDigit || script != HB_SCRIPT_COMMON)
                break;
        }
    }
    return run;
}

/// Letters of a file, set out by HarfBuzz and drawn by FreeType.
class FileFont : public Font {
public:
    FileFont(const FontFile& file, FontStyle style) : style(style), file(file) {
        FT_Library newLibrary = nullptr;
        if (FT_Init_FreeType(&newLibrary)) throw Error("The font library doesn't start");
        library.reset(newLibrary);

        FT_Face newFace = nullptr;
        if (FT_New_Face(library.get(), file.path.c_str(), file.face, &newFace) || !FT_IS_SCALABLE(newFace))
            throw FormatError(file.path.string() + ": not a font, or damaged");
        face.reset(newFace);

        // Blob and face are released at the end of the constructor: the font made from them holds
        // its own references.
        const std::unique_ptr<hb_blob_t, Release<hb_blob_destroy>> blob(
            hb_blob_create_from_file(file.path.c_str()));
        const std::unique_ptr<hb_face_t, Release<hb_face_destroy>> letters(
            hb_face_create(blob.get(), static_cast<unsigned>(file.face)));
        shaper.reset(hb_font_create(letters.get()));
        // A new hb_font_t measures in the font's own units, so dividing by the units per em gives
        // widths for size 1: 1024 of 2048 are 0.5.
        unitsPerSize = static_cast<float>(hb_face_get_upem(letters.get()));
        hb_codepoint_t fullStop = 0;
        hb_font_get_nominal_glyph(shaper.get(), ' ', &space);
        hb_font_get_nominal_glyph(shaper.get(), '.', &fullStop);
        extraSpace = std::max(hb_font_get_glyph_h_advance(shaper.get(), fullStop) -
                                  hb_font_get_glyph_h_advance(shaper.get(), space),
                              0);
        buffer.reset(hb_buffer_create());
    }

    bool HasGlyph(char32_t character) const override {
        hb_codepoint_t glyph = 0;
        return hb_font_get_nominal_glyph(shaper.get(), character, &glyph) && glyph != 0;
    }

    std::shared_ptr<const TextLayout> Layout(std::u16string_view text) const override {
        const std::lock_guard lock(mutex);
        if (auto known = layouts.Find(text)) return known;

        auto layout = std::make_shared<TextLayout>();
        layout->advances.resize(text.size());
        int line = 0;
        // Without a further line break `end` is the text's size, and `start` goes one past it,
        // which ends the loop. The break itself gets no glyph and an advance of 0.
        for (size_t start = 0; start <= text.size(); ++line) {
            const size_t end = std::min(text.find(u'\n', start), text.size());
            AddLine(text.substr(start, end - start), line, start, *layout);
            start = end + 1;
        }
        layouts.Add(text, layout);
        return layout;
    }

    // Gives an empty image when FreeType can't load or draw the glyph. The face has one size and
    // one slot for all calls, so the lock stays until the coverage is copied.
    GlyphImage DrawGlyph(uint32_t index, int size, int quarter) const override {
        const std::lock_guard lock(mutex);
        FT_Set_Pixel_Sizes(face.get(), 0, size);
        if (FT_Load_Glyph(face.get(), index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return {};

        const FT_GlyphSlot slot = face->glyph;
        if (style == FontStyle::Italic) {
            // In 16.16 fixed point 0x3800 is 0.21875, so a point 16 pixels above the baseline
            // moves 3.5 to the right.
            const FT_Matrix slant = {0x10000, 0x3800, 0, 0x10000};
            FT_Outline_Transform(&slot->outline, &slant);
        }
        // Outlines count 64 to a pixel, so each quarter moves the glyph by 16, or 0.25 pixels.
        FT_Outline_Translate(&slot->outline, quarter * 16, 0);
        if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return {};

        const FT_Bitmap& bitmap = slot->bitmap;
        GlyphImage image = {.size = {int(bitmap.width), int(bitmap.rows)},
                            .left = slot->bitmap_left,
                            .top = -slot->bitmap_top,
                            .coverage = {}};
        for (unsigned row = 0; row < bitmap.rows; ++row) {
            const uint8_t* first = bitmap.buffer + ptrdiff_t(row) * bitmap.pitch;
            image.coverage.insert(image.coverage.end(), first, first + bitmap.width);
        }
        return image;
    }

private:
    template <auto Function>
    struct Release {
        template <class Thing>
        void operator()(Thing* thing) const {
            Function(thing);
        }
    };

    // Runs follow each other from left to right, whatever their own direction. `start + done` is
    // the place in the whole text, by which the advances are kept.
    void AddLine(std::u16string_view text, int line, size_t start, TextLayout& layout) const {
        float pen = 0;
        for (size_t done = 0; done < text.size();) {
            const DirectedRun run = FindRun(text, done);
            AddRun(text.substr(done, run.end - done), run.direction, start + done, line, pen, layout);
            done = run.end;
        }
        layout.width = std::max(layout.width, pen);
    }

    /// Moves the pen behind it.
    void AddRun(std::u16string_view text, hb_direction_t direction, size_t start, int line, float& pen,
                TextLayout& layout) const {
        struct Piece {
            const FileFont* font;
            size_t begin, end;
        };
        std::vector<Piece> pieces;
        for (size_t next = 0; next < text.size();) {
            const size_t begin = next;
            const FileFont* const font = &FindFontOf(text, next);
            if (pieces.empty() || pieces.back().font != font) pieces.push_back({font, begin, next});
            pieces.back().end = next;
        }
        // Read from the right, the first piece stands rightmost, so the last is placed first.
        // Within a piece HarfBuzz gives the glyphs in that order itself.
        if (direction == HB_DIRECTION_RTL) std::ranges::reverse(pieces);
        for (const auto& [font, begin, end] : pieces)
            font->AddLetters(
                text.substr(begin, end - begin), direction, start + begin, line, *this, pen, layout);
    }

    /// Of the character at the position, which moves behind it.
    const FileFont& FindFontOf(std::u16string_view text, size_t& position) const {
        // Control characters, such as a tab, count as spaces. AddLetters must do the same, or it
        // would shape another character than was looked up here.
        const char32_t character = std::max(TakeCharacter(text, position), U' ');
        if (HasGlyph(character)) return *this;
        // Starts with this font, so a letter that no system font has is remembered too, and shown
        // by this font's glyph 0.
        const auto [found, isNew] = borrowed.try_emplace(character, this);
        if (isNew) {
            if (const auto file = FindSystemFont(character, style)) found->second = Open(*file);
        }
        return *found->second;
    }

    /// A font of the system; this one when it is damaged.
    const FileFont* Open(const FontFile& other) const {
        const auto known = std::ranges::find(others, other, &FileFont::file);
        if (known != others.end()) return &*known;
        try {
            return &others.emplace_back(other, style);
        } catch (const Error& error) {
            Log(error.what());
            return this;
        }
    }

    void AddLetters(std::u16string_view text, hb_direction_t direction, size_t start, int line,
                    const FileFont& borrower, float& pen, TextLayout& layout) const {
        hb_buffer_t* const buffer = borrower.buffer.get();  // which it has locked
        // Also clears direction, script and content type, which are thus set anew each time.
        hb_buffer_clear_contents(buffer);
        hb_buffer_set_content_type(buffer, HB_BUFFER_CONTENT_TYPE_UNICODE);
        // Each character gets the place of its first UTF-16 unit as its cluster, which the glyphs
        // carry through the shaping.
        for (size_t i = 0; i < text.size();) {
            const auto first = static_cast<unsigned>(i);
            hb_buffer_add(buffer, std::max(TakeCharacter(text, i), U' '), first);
        }
        hb_buffer_set_direction(buffer, direction);
        if (direction == HB_DIRECTION_RTL || &borrower != this)
            hb_buffer_guess_segment_properties(buffer);
        else  // one script for all, so that a width never depends on what else stands in the line
            hb_buffer_set_script(buffer, HB_SCRIPT_LATIN);

        // A ligature would be one glyph for several letters and put their whole advance on the
        // first.
        const hb_feature_t features[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, HB_FEATURE_GLOBAL_END},
                                         {HB_TAG('c', 'l', 'i', 'g'), 0, 0, HB_FEATURE_GLOBAL_END},
                                         {HB_TAG('c', 'a', 'l', 't'), 0, 0, HB_FEATURE_GLOBAL_END}};
        hb_shape(shaper.get(), buffer, features, std::size(features));

        unsigned count = 0;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
        int place = 0;
        for (unsigned i = 0; i < count; ++i) {
            // The font goes with the glyph, since the glyph's number means something only there;
            // it may be a borrowed one.
            layout.glyphs.push_back(
                {this, infos[i].codepoint, line, pen + (place + positions[i].x_offset) / unitsPerSize});
            const int advance = positions[i].x_advance + (infos[i].codepoint == space ? extraSpace : 0);
            // Added up, as several glyphs can share a cluster. The second half of a surrogate pair
            // keeps 0.
            layout.advances[start + infos[i].cluster] += advance / unitsPerSize;
            place += advance;
        }
        pen += place / unitsPerSize;
    }

    const FontStyle style;
    const FontFile file;
    float unitsPerSize;
    hb_codepoint_t space = 0;
    int extraSpace;  // what a space is narrower than a full stop, so that it is as wide at least
    // Before the face, so that it ends after it: FT_Done_FreeType also frees the faces that are
    // still open.
    std::unique_ptr<FT_LibraryRec_, Release<FT_Done_FreeType>> library;
    std::unique_ptr<FT_FaceRec_, Release<FT_Done_Face>> face;
    std::unique_ptr<hb_font_t, Release<hb_font_destroy>> shaper;

    mutable std::mutex mutex;  // for all below, and for the face
    std::unique_ptr<hb_buffer_t, Release<hb_buffer_destroy>> buffer;
    mutable LayoutCache layouts;
    // A list, as its members never move: `borrowed` and the glyphs in layouts point to them. They
    // live as long as this font.
    mutable std::list<FileFont> others;                              // of the system
    mutable std::unordered_map<char32_t, const FileFont*> borrowed;  // who has a letter that this font lacks
};

}  // namespace

// Glyph 0 stands for a missing letter, so a single one makes this false. Letters from system fonts
// count as shown, and an empty text gives true.
bool Font::CanShow(std::u16string_view text) const {
    return std::ranges::all_of(Layout(text)->glyphs, &TextLayout::Glyph::index);
}

std::shared_ptr<Font> Font::Load(const std::string& name, FontStyle style) {
    static std::mutex mutex;
    // Weak, so a font ends with its last user; an expired entry is replaced at the next load.
    static std::map<std::pair<std::string, FontStyle>, std::weak_ptr<Font>> loaded;

    if (name.empty() || name.find('/') != std::string::npos) return nullptr;
    const std::lock_guard lock(mutex);
    if (const auto known = loaded.find({name, style}); known != loaded.end())
        if (auto font = known->second.lock()) return font;

    const std::filesystem::path folder = Folders::Shipped() / "fonts";
    // Italic has no file of its own here: it takes the regular one, which DrawGlyph slants.
    // Without a bold file the answer is null, not the regular font.
    std::filesystem::path file = folder / (name + (style == FontStyle::Bold ? "-bold.ttf" : ".ttf"));
    if (!std::filesystem::exists(file)) return nullptr;
    auto font = std::make_shared<FileFont>(FontFile{file}, style);
    loaded[{name, style}] = font;
    return font;
}

}  // namespace engine
