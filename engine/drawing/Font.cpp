#include "engine/drawing/Font.h"

#include <ft2build.h>
#include <hb.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <mutex>
#include <unordered_map>
#include <utility>

#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include "engine/files/Folders.h"
#include "engine/program/Error.h"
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

    void MakeRoom() {
        if (recent.size() < Capacity) return;
        earlier.clear();
        std::swap(recent, earlier);
    }

    Layouts recent, earlier;
};

/// Letters of a file, set out by HarfBuzz and drawn by FreeType.
class FileFont : public Font {
public:
    FileFont(const std::filesystem::path& file, bool slanted) : slanted(slanted) {
        FT_Library newLibrary = nullptr;
        if (FT_Init_FreeType(&newLibrary)) throw Error("The font library doesn't start");
        library.reset(newLibrary);

        FT_Face newFace = nullptr;
        if (FT_New_Face(library.get(), file.c_str(), 0, &newFace) || !FT_IS_SCALABLE(newFace))
            throw FormatError(file.string() + ": not a font, or damaged");
        face.reset(newFace);

        const std::unique_ptr<hb_blob_t, Release<hb_blob_destroy>> blob(
            hb_blob_create_from_file(file.c_str()));
        const std::unique_ptr<hb_face_t, Release<hb_face_destroy>> letters(hb_face_create(blob.get(), 0));
        shaper.reset(hb_font_create(letters.get()));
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
        for (size_t start = 0; start <= text.size(); ++line) {
            const size_t end = std::min(text.find(u'\n', start), text.size());
            AddLine(text.substr(start, end - start), line, start, *layout);
            start = end + 1;
        }
        layouts.Add(text, layout);
        return layout;
    }

    GlyphImage DrawGlyph(uint32_t index, int size, int quarter) const override {
        const std::lock_guard lock(mutex);
        FT_Set_Pixel_Sizes(face.get(), 0, size);
        if (FT_Load_Glyph(face.get(), index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return {};

        const FT_GlyphSlot slot = face->glyph;
        if (slanted) {
            const FT_Matrix slant = {0x10000, 0x3800, 0, 0x10000};
            FT_Outline_Transform(&slot->outline, &slant);
        }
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

    void AddLine(std::u16string_view text, int line, size_t start, TextLayout& layout) const {
        hb_buffer_clear_contents(buffer.get());
        // One script and direction for all, so that a width never depends on what else stands in the line.
        hb_buffer_set_direction(buffer.get(), HB_DIRECTION_LTR);
        hb_buffer_set_script(buffer.get(), HB_SCRIPT_LATIN);
        hb_buffer_set_content_type(buffer.get(), HB_BUFFER_CONTENT_TYPE_UNICODE);
        for (size_t i = 0; i < text.size();) {
            const auto first = static_cast<unsigned>(i);
            hb_buffer_add(buffer.get(), std::max(TakeCharacter(text, i), U' '), first);
        }

        const hb_feature_t features[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, HB_FEATURE_GLOBAL_END},
                                         {HB_TAG('c', 'l', 'i', 'g'), 0, 0, HB_FEATURE_GLOBAL_END},
                                         {HB_TAG('c', 'a', 'l', 't'), 0, 0, HB_FEATURE_GLOBAL_END}};
        hb_shape(shaper.get(), buffer.get(), features, std::size(features));

        unsigned count = 0;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
        const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer.get(), &count);
        int pen = 0;
        for (unsigned i = 0; i < count; ++i) {
            layout.glyphs.push_back({infos[i].codepoint, line, (pen + positions[i].x_offset) / unitsPerSize});
            const int advance = positions[i].x_advance + (infos[i].codepoint == space ? extraSpace : 0);
            layout.advances[start + infos[i].cluster] += advance / unitsPerSize;
            pen += advance;
        }
        layout.width = std::max(layout.width, pen / unitsPerSize);
    }

    const bool slanted;
    float unitsPerSize;
    hb_codepoint_t space = 0;
    int extraSpace;  // what a space is narrower than a full stop, so that it is as wide at least
    std::unique_ptr<FT_LibraryRec_, Release<FT_Done_FreeType>> library;
    std::unique_ptr<FT_FaceRec_, Release<FT_Done_Face>> face;
    std::unique_ptr<hb_font_t, Release<hb_font_destroy>> shaper;

    mutable std::mutex mutex;  // for all below, and for the face
    std::unique_ptr<hb_buffer_t, Release<hb_buffer_destroy>> buffer;
    mutable LayoutCache layouts;
};

}  // namespace

std::shared_ptr<Font> Font::Load(const std::string& name, FontStyle style) {
    static std::mutex mutex;
    static std::map<std::pair<std::string, FontStyle>, std::weak_ptr<Font>> loaded;

    if (name.empty() || name.find('/') != std::string::npos) return nullptr;
    const std::lock_guard lock(mutex);
    if (const auto known = loaded.find({name, style}); known != loaded.end())
        if (auto font = known->second.lock()) return font;

    const std::filesystem::path folder = Folders::Shipped() / "fonts";
    std::filesystem::path file = folder / (name + (style == FontStyle::Bold ? "-bold.ttf" : ".ttf"));
    if (!std::filesystem::exists(file)) return nullptr;
    auto font = std::make_shared<FileFont>(file, style == FontStyle::Italic);
    loaded[{name, style}] = font;
    return font;
}

}  // namespace engine
