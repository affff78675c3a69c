/*
 * Collects what is drawn as corners, indices and runs, and hands it to OpenGL in few draw calls.
 * Draw and DrawLabel find a picture and a program, StartRun joins the shape to the last run if
 * their states agree, and AddTriangles adds its corners; they wait until Flush or EndFrame calls
 * DrawWaiting. A flush comes early when the target changes, pixels are read, or a picture that
 * waiting shapes need is about to be written, which the batch number tells. EndFrame draws nothing
 * if the lists equal those of the frame that is shown.
 */
#include "engine/drawing/GlRenderer.h"

#include <epoxy/gl.h>
#include <malloc.h>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstring>
#include <string>
#include <utility>

#include "engine/drawing/Font.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/UprightBox.h"
#include "engine/program/Error.h"

namespace engine {

namespace {

// Has to stay below 1024, as FindGlyph's key has 10 bits for it.
constexpr int LargestGlyphSize = 256;  // larger letters are scaled
constexpr size_t UsualGlyphs = 4096;
constexpr uint64_t GlyphFrames = 60;  // that a letter is kept for after its last use, when there are many
constexpr float PixelsWorthADrawCall = 16384;
constexpr size_t IndicesOfPair = 6;  // that make a box
/// Of more, the software driver makes parts of 1023, and so tears the pairs apart.
constexpr size_t IndicesOfCall = 170 * IndicesOfPair;

// A picture with a texture and a framebuffer of its own. The hold on it keeps FreeUnused from
// freeing it while the target lives.
class CardTarget : public Target {
public:
    CardTarget(std::shared_ptr<CardPicture> picture, Filter filter)
        : picture(std::move(picture)), filter(filter) {}
    Size GetSize() const override { return picture->GetSize(); }

    const std::shared_ptr<CardPicture> picture;
    const Filter filter;
};

const CardTarget& AsCardTarget(const Target& target) {
    return static_cast<const CardTarget&>(target);
}

int16_t ToShort(int value) {
    return static_cast<int16_t>(std::clamp(value, -32768, 32767));
}

std::array<int16_t, 4> ToShorts(const Box& box) {
    return {ToShort(box.left), ToShort(box.top), ToShort(box.right), ToShort(box.bottom)};
}

Colour Multiplied(Colour colour) {
    return {MultiplyChannels(colour.red, colour.alpha),
            MultiplyChannels(colour.green, colour.alpha),
            MultiplyChannels(colour.blue, colour.alpha),
            colour.alpha};
}

/// A plain shape has no picture whose colours could move, so its own do.
Colour Tinted(Colour colour, Colour tint) {
    // Light that is added covers nothing; then its brightness tells how strong it is.
    const int strength = std::max({colour.red, colour.green, colour.blue, colour.alpha});
    // The first colour is multiplied with its alpha already, so the tint is brought to the same
    // strength. From 100 towards 255, with strength 128 and a tint alpha of 51: (100 * 204 + 128 *
    // 51 + 127) / 255 = 106.
    const auto mix = [&](int from, int towards) {
        return static_cast<uint8_t>(
            (from * (255 - tint.alpha) + MultiplyChannels(towards, strength) * tint.alpha + 127) / 255);
    };
    return {
        mix(colour.red, tint.red), mix(colour.green, tint.green), mix(colour.blue, tint.blue), colour.alpha};
}

/// Whether the picture is only multiplied with one colour, which is all that the simple programs can do.
bool IsSimplyShaded(const Paint& paint, std::span<const Vertex> vertices) {
    if (paint.tint.alpha != 0 || paint.isGrey || paint.fadesOut || paint.material || paint.mask) return false;
    return std::ranges::all_of(vertices,
                               [&](const Vertex& vertex) { return vertex.colour == vertices[0].colour; });
}

/// Answers the buffer's size. It only ever grows: for a new one the software driver clears fresh memory,
/// which took a quarter of a frame.
size_t FillBuffer(GLenum target, size_t room, std::span<const std::byte> bytes) {
    // Half as much again is kept in reserve: 3000 bytes that find room for 2000 get a buffer of
    // 4500.
    if (bytes.size() > room) {
        room = bytes.size() + bytes.size() / 2;
        glBufferData(target, static_cast<GLsizeiptr>(room), nullptr, GL_STREAM_DRAW);
    }
    glBufferSubData(target, 0, static_cast<GLsizeiptr>(bytes.size()), bytes.data());
    return room;
}

// A source of only zeros stands for the whole picture. One that lies beside the picture gives a
// width or height of 0 or less.
Box GetReadableArea(const Paint& paint, Size picture) {
    const Box whole = {0, 0, picture.width, picture.height};
    return paint.source == Box() ? whole : whole.Common(paint.source);
}

}  // namespace

// Needs a current OpenGL context, which the members use as soon as they are built. The vertex
// array and both buffers stay bound for good, so DrawWaiting fills and draws them without binding.
GlRenderer::GlRenderer()
    : pictures([this](const CardPicture& picture) { BeforeWriting(picture); }), glyphLimit(UsualGlyphs) {
    // The software driver takes much memory for each draw call. Were it given back to the system every time,
    // a frame with many letters would take four times as long.
    mallopt(M_TRIM_THRESHOLD, 64 << 20);

    UseProgram(programs.GetGeneral(nullptr, false));

    glGenVertexArrays(1, &vertexArray);
    glBindVertexArray(vertexArray);
    glGenBuffers(1, &cornerBuffer);
    glGenBuffers(1, &indexBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, cornerBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    // The order gives the locations in CornerPlacing. Colours arrive there as 0 to 1, but the
    // flags as they are, so that true is 1.0. The sixth entry reads isPointFiltered and the two
    // bytes behind it, isGrey and fadesOut, which must stay neighbours in Corner.
    const struct {
        int count;
        GLenum type;
        GLboolean isFraction;
        size_t offset;
    } attributes[] = {
        {4, GL_FLOAT, GL_FALSE, offsetof(Corner, x)},
        {4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Corner, colour)},
        {4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Corner, tint)},
        {4, GL_SHORT, GL_FALSE, offsetof(Corner, clip)},
        {4, GL_SHORT, GL_FALSE, offsetof(Corner, source)},
        {3, GL_UNSIGNED_BYTE, GL_FALSE, offsetof(Corner, isPointFiltered)},
        {2, GL_SHORT, GL_FALSE, offsetof(Corner, origin)},
    };
    for (GLuint i = 0; i < std::size(attributes); ++i) {
        const auto& [count, type, isFraction, offset] = attributes[i];
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(
            i, count, type, isFraction, sizeof(Corner), reinterpret_cast<const void*>(offset));
    }

    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glEnable(GL_BLEND);
    glDisable(GL_DITHER);
    // Stays on, so every vertex shader has to write all four distances, as Place does.
    for (int i = 0; i < 4; ++i) glEnable(GL_CLIP_DISTANCE0 + i);

    // Plain shapes read this texel, so that they need no other texture than the pictures on the
    // atlas and can share their runs.
    white = pictures.MakeOnAtlas({0, 0, 1, 1});
    pictures.Write(*white, {0, 0, 1, 1}, [](int, int, uint8_t* texel) { std::fill_n(texel, 4, 255); });
}

GlRenderer::~GlRenderer() {
    glDeleteBuffers(1, &cornerBuffer);
    glDeleteBuffers(1, &indexBuffer);
    glDeleteVertexArrays(1, &vertexArray);
}

void GlRenderer::BeginFrame(Size window) {
    // A target outlives the frame, so what waits for it is still drawn. What waits for the window
    // is dropped.
    if (target) Flush();
    DropWaiting();
    if (window != windowSize) ForgetShownFrame();
    ++frame;
    statistics = {};
    if (glyphs.size() > glyphLimit) {
        std::erase_if(glyphs,
                      [&](const auto& entry) { return entry.second.lastFrame + GlyphFrames < frame; });
        glyphLimit = std::max(UsualGlyphs, glyphs.size() * 2);
    }
    windowSize = window;
    target = nullptr;
    // After the letters, since those just dropped no longer hold their pictures, and these can now
    // go too.
    pictures.FreeUnused();
    // The white texel is never made again, so MakeRoom must not find it old. The mark comes after
    // FreeUnused, which moves on the frame count.
    pictures.MarkUsed(*white);
    BindTarget();
}

void GlRenderer::BeforeWriting(const CardPicture& picture) {
    // What waits has to show the old pixels. The pictures of materials get no lastBatch, so one
    // waiting material is enough to flush for any picture.
    if (picture.lastBatch == batch || lastMaterialBatch == batch) Flush();
    // Equal lists would otherwise pass for the same frame although a picture has changed.
    ForgetShownFrame();
}

std::shared_ptr<Target> GlRenderer::CreateTarget(Size size, Filter filter) {
    const auto picture =
        pictures.MakeAlone({0, 0, std::max(size.width, 1), std::max(size.height, 1)}, Wrap::Clamp);
    glGenFramebuffers(1, &picture->framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, picture->framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture->texture, 0);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    BindTarget();
    ForgetShownFrame();
    return std::make_shared<CardTarget>(picture, filter);
}

void GlRenderer::SetTarget(const std::shared_ptr<Target>& newTarget) {
    if (newTarget == target) return;
    // Runs don't say where they belong, so they must be drawn while the old target is bound.
    Flush();
    target = newTarget;
    BindTarget();
}

void GlRenderer::BindTarget() {
    const Size size = target ? target->GetSize() : windowSize;
    glBindFramebuffer(GL_FRAMEBUFFER, target ? AsCardTarget(*target).picture->framebuffer : 0);
    glViewport(0, 0, size.width, size.height);
    // The first row of a texture is its top one, that of the window the lowest.
    const float up = target ? 1.0f : -1.0f;
    // Across, x = 0 goes to -1 and the right edge to 1. Down, y = 0 goes to -1 in a target, which
    // is its first row, and to 1 in the window, which is its top.
    glUniform4f(program->toClip, 2.0f / size.width, up * 2.0f / size.height, -1, -up);
}

void GlRenderer::Clear(Colour colour) {
    DropWaiting();  // nobody would see it
    // Only noted here. DrawWaiting clears with it, so a frame that turns out to be shown already
    // costs no clearing.
    background = Multiplied(colour);
}

void GlRenderer::UseProgram(const GlPrograms::Program& wanted) {
    if (std::exchange(program, &wanted) == &wanted) return;

    glUseProgram(wanted.name);
    glUniform1i(wanted.mask, GlPrograms::MaskUnit);
    // Uniforms belong to their program, and this one may last have drawn at another size or into
    // another target.
    BindTarget();
}

/// Brings to the card what drawing with it will need. A shader that is refused is so now, to its caller.
void GlRenderer::PrepareMaterial(const Material& material, bool isMasked) {
    programs.GetGeneral(&material, isMasked);
    for (const Material::Property& property : material.properties) {
        const auto* picture = std::get_if<Material::Picture>(&property.value);
        if (!picture) continue;
        if (picture->target && picture->target == target) throw Error("A target can't be drawn into itself");
        if (CardPicture* copy = picture->texture ? pictures.Prepare(*picture->texture) : nullptr)
            pictures.MarkUsed(*copy);
    }
    // Last, because preparing the pictures may flush and so begin a new batch.
    lastMaterialBatch = batch;
}

void GlRenderer::UseShading(const Run& run) {
    switch (run.shading) {
        case Shading::Bare:
            UseProgram(programs.GetBare());
            break;
        case Shading::Coloured:
            UseProgram(programs.GetColoured());
            break;
        case Shading::General:
            UseProgram(programs.GetGeneral(run.material.get(), run.mask != 0));
            break;
    }
    if (run.mask) {
        glActiveTexture(GL_TEXTURE0 + GlPrograms::MaskUnit);
        glBindTexture(GL_TEXTURE_2D, run.mask);
    }
    // For each run anew, since materials with the same source share a program and its uniforms.
    if (run.material) SetProperties(*run.material);
    // Bind in DrawWaiting means unit 0, and the mask and the properties leave another one active.
    glActiveTexture(GL_TEXTURE0);
}

void GlRenderer::SetProperties(const Material& material) {
    int unit = GlPrograms::MaskUnit;
    for (const Material::Property& property : material.properties) {
        const auto find = [&](const char* field = "") {
            return glGetUniformLocation(program->name, (property.name + field).c_str());
        };
        const auto* value = &property.value;
        if (const auto* number = std::get_if<int32_t>(value)) glUniform1i(find(), *number);
        if (const auto* number = std::get_if<float>(value)) glUniform1f(find(), *number);
        if (const auto* vector = std::get_if<Material::Vector>(value))
            glUniform4fv(find(), 1, vector->data());
        if (const auto* matrix = std::get_if<Material::Matrix>(value))
            glUniformMatrix4fv(find(), 1, GL_FALSE, matrix->data());
        if (const auto* picture = std::get_if<Material::Picture>(value)) {
            const auto& [texture, from, area] = *picture;
            const CardPicture* prepared = texture ? GlPictures::FindCopy(*texture) : nullptr;
            const CardPicture& copy = from ? *AsCardTarget(*from).picture : prepared ? *prepared : *white;
            // The first picture gets unit 2, since 0 holds the run's own picture and 1 the mask.
            glActiveTexture(GL_TEXTURE0 + ++unit);
            pictures.Bind(copy.texture);
            glUniform1i(find(".atlas"), unit);
            // In texels of the bound texture: a copy whose left is 65 puts an area from 10 to 20
            // at 75 to 85.
            glUniform4f(find(".area"),
                        copy.left + area.left,
                        copy.top + area.top,
                        copy.left + area.right,
                        copy.top + area.bottom);
        }
    }
}

/// Few pixels are rather drawn by a slower program than cost a draw call.
void GlRenderer::StartRun(CardPicture& picture, const Paint& paint, Shading shading, float pixels) {
    picture.lastBatch = batch;
    pictures.MarkUsed(picture);
    const unsigned mask = paint.mask ? AsCardTarget(*paint.mask).picture->texture : 0;
    Run* last = runs.empty() ? nullptr : &runs.back();
    // Only the last run can take the shape, or it would be drawn before what it should cover. When
    // the programs differ, the pixels that count are those that would change to the slower one:
    // 100 bare pixels join a general run, but a bare run of 20000 isn't made general for a small
    // shape.
    if (last && last->texture == picture.texture && last->blend == paint.blend &&
        last->material == paint.material && last->mask == mask &&
        (last->shading == shading ||
         (last->shading > shading ? pixels : last->pixels) < PixelsWorthADrawCall)) {
        // Shading must be ordered from the simplest program to the most able, so that the larger
        // value can draw both.
        last->shading = std::max(last->shading, shading);
        last->pixels += pixels;
        return;
    }

    // The run ends where the next begins. The atlas may grow before it is drawn, so its size is
    // left open until then.
    runs.push_back({.texture = picture.texture,
                    .textureSize = picture.texture ? picture.GetSize() : Size(),
                    .blend = paint.blend,
                    .firstIndex = indices.size(),
                    .material = paint.material,
                    .mask = mask,
                    .shading = shading,
                    .pixels = pixels});
}

void GlRenderer::Draw(const Paint& paint, std::span<const Vertex> vertices,
                      std::span<const uint32_t> triangles) {
    if (triangles.size() < 3 || paint.clip.Width() <= 0 || paint.clip.Height() <= 0) return;
    if (paint.texture && paint.quality == Quality::Quick && paint.texture->filter == Filter::Linear &&
        paint.texture->wrap == Wrap::Clamp && IsSimplyShaded(paint, vertices))
        return DrawQuickly(paint, vertices, triangles);

    // Before StartRun, as writing the picture may flush, and a run must belong to the batch that
    // is still waiting.
    const Sampled sampled = FindSampled(paint);
    if (!sampled.picture) return;
    if (paint.material) PrepareMaterial(*paint.material, paint.mask != nullptr);

    // Only the first triangle is measured. For a box it is one of two equal halves, hence twice
    // its pixels below.
    const TriangleMeasure first(vertices[triangles[0]], vertices[triangles[1]], vertices[triangles[2]]);
    // Where nothing is drawn smaller and no neighbour shines in, all programs give the same pixels
    const bool staysAsItIs = sampled.picture == white.get() ||
                             (first.texelsPerPixel < 1.001f && !ReadsBeyond(sampled, vertices, triangles));
    const bool isSimple = vertices.size() <= 4 && sampled.filter == Filter::Linear && staysAsItIs &&
                          IsSimplyShaded(paint, vertices);
    StartRun(*sampled.picture,
             paint,
             isSimple ? ChooseShading(*sampled.picture, vertices[0].colour) : Shading::General,
             2 * first.pixels);
    AddTriangles(paint, sampled, vertices, triangles);
}

/// Whether neighbours of the area would shine in, if the program didn't hold them off.
bool GlRenderer::ReadsBeyond(const Sampled& sampled, std::span<const Vertex> vertices,
                             std::span<const uint32_t> triangles) {
    if (sampled.area == sampled.picture->area) return false;
    const std::optional<UprightBox> box = UprightBox::Find(vertices, triangles);
    // A shape that isn't an upright box counts as reading beyond, which only costs it the general
    // program.
    return !box || box->ReadsBeyond(sampled.area);
}

GlRenderer::Shading GlRenderer::ChooseShading(const CardPicture& picture, Colour colour) const {
    return &picture != white.get() && colour == Colour{255, 255, 255, 255} ? Shading::Bare
                                                                           : Shading::Coloured;
}

void GlRenderer::DrawQuickly(const Paint& paint, std::span<const Vertex> vertices,
                             std::span<const uint32_t> triangles) {
    const Box source = GetReadableArea(paint, paint.texture->GetSize());
    if (source.Width() <= 0 || source.Height() <= 0) return;
    quick.Prepare(*paint.texture, source, vertices, triangles);
    if (quick.triangles.empty()) return;

    CardPicture* picture =
        quick.part ? pictures.Prepare(*quick.texture, *quick.part) : pictures.Prepare(*quick.texture);
    const Vertex &from = quick.vertices[0], &to = quick.vertices[2];
    StartRun(
        *picture, paint, ChooseShading(*picture, from.colour), std::abs((to.x - from.x) * (to.y - from.y)));
    AddTriangles(paint, {picture, quick.source, Filter::Linear}, quick.vertices, quick.triangles);
}

GlRenderer::Sampled GlRenderer::FindSampled(const Paint& paint) {
    if (paint.texture)
        return {pictures.Prepare(*paint.texture),
                GetReadableArea(paint, paint.texture->GetSize()),
                paint.texture->filter};
    if (!paint.target) return {white.get(), {0, 0, 1, 1}, Filter::Linear};

    if (paint.target == target) throw Error("A target can't be drawn into itself");
    const CardTarget& drawn = AsCardTarget(*paint.target);
    return {drawn.picture.get(), GetReadableArea(paint, drawn.GetSize()), drawn.filter};
}

void GlRenderer::AddTriangles(const Paint& paint, const Sampled& sampled, std::span<const Vertex> vertices,
                              std::span<const uint32_t> triangles) {
    const CardPicture& picture = *sampled.picture;
    const bool isPlain = &picture == white.get();
    std::optional<UprightBox> box = UprightBox::Find(vertices, triangles);
    std::array<Vertex, 4> cut;
    if (box) {
        // A box is cut here, so its corners get no clip and the card has nothing left to cut off.
        // Other shapes take the clip with them to Place.
        box->CutToPixels(paint.clip);
        // StartRun has already been called, so a run may stay without indices; DrawWaiting makes
        // no draw call for it.
        if (box->IsEmpty()) return;
        cut = box->GetVertices();
        vertices = cut;
    }

    // Of the white texel the simple programs need the middle; a material knows plain shapes by their place 0
    const float plainPlace = paint.material ? 0.0f : 0.5f;
    // Places on a repeating picture go beyond its edges, so it gets no area to be held to. Plain
    // shapes get no tint here, as Tinted puts it into their colours below.
    Corner corner = {.x = 0,
                     .y = 0,
                     .u = plainPlace,
                     .v = plainPlace,
                     .colour = {},
                     .tint = isPlain ? Colour() : paint.tint,
                     .clip = ToShorts(box ? NoClip : paint.clip),
                     .source = ToShorts(picture.wrap == Wrap::Repeat ? NoClip : sampled.area),
                     .origin = {ToShort(picture.left), ToShort(picture.top)},
                     .isPointFiltered = sampled.filter == Filter::Point,
                     .isGrey = paint.isGrey && !isPlain,
                     .fadesOut = paint.fadesOut && !isPlain,
                     .unused = 0};
    const uint32_t first = static_cast<uint32_t>(corners.size());
    for (const Vertex& vertex : vertices) {
        corner.x = vertex.x;
        corner.y = vertex.y;
        if (!isPlain) {
            corner.u = vertex.u;
            corner.v = vertex.v;
        }
        corner.colour = isPlain ? Tinted(vertex.colour, paint.tint) : vertex.colour;
        corners.push_back(corner);
    }
    AddIndices(first, triangles);
}

/// Two triangles that make a box must be a pair, or the software driver doesn't see the box.
void GlRenderer::AddIndices(uint32_t first, std::span<const uint32_t> triangles) {
    for (const uint32_t index : triangles) indices.push_back(first + index);
    // A single triangle is filled up to 6 indices by repeating the last one, which adds a triangle
    // without area. The count must be a multiple of 3, or all later pairs would be shifted.
    if (indices.size() % IndicesOfPair != 0) indices.insert(indices.end(), 3, indices.back());
    statistics.triangles += static_cast<int>(triangles.size() / 3);
}

const GlRenderer::Glyph& GlRenderer::FindGlyph(const Font& font, uint32_t index, int size, int quarter) {
    // From the lowest bits up: 2 for the quarter, 10 for the size, 16 for the index, and the
    // font's number above. Size 32 and quarter 1 fill the lowest 12 with 32 * 4 + 1 = 129. A
    // larger value would run into its neighbour and find a wrong letter.
    const uint64_t key = ((font.Number() << 16 | index) << 10 | size) << 2 | quarter;
    auto found = glyphs.find(key);
    // A letter without pixels, such as a space, is kept without a picture and isn't drawn again;
    // one that lost its place is.
    if (found == glyphs.end() || (found->second.picture && found->second.picture->isLost)) {
        const GlyphImage image = font.DrawGlyph(index, size, quarter);
        Glyph glyph = {nullptr, image.left, image.top, frame};
        if (!image.coverage.empty()) {
            const Box whole = {0, 0, image.size.width, image.size.height};
            glyph.picture = pictures.MakeOnAtlas(whole);
            // The coverage in all four channels is white already multiplied with alpha, so that
            // the simple programs can colour it.
            pictures.Write(*glyph.picture, whole, [&](int x, int y, uint8_t* texel) {
                std::fill_n(texel, 4, image.coverage[size_t(y) * whole.right + x]);
            });
        }
        found = glyphs.insert_or_assign(key, std::move(glyph)).first;
    }
    found->second.lastFrame = frame;
    return found->second;
}

void GlRenderer::DrawLabel(const Label& label) {
    if (label.size <= 0 || label.clip.Width() <= 0 || label.clip.Height() <= 0) return;

    const int glyphSize = std::min(label.size, LargestGlyphSize);
    const float scale = float(label.size) / glyphSize;
    const auto layout = label.font->Layout(label.text);
    const Colour colour = Multiplied(label.colour);
    const Paint paint = {.clip = label.clip, .mask = label.mask};
    for (const auto& [font, index, line, x] : layout->glyphs) {
        const float baseline = std::round(label.y + (line + Font::Baseline) * label.size);
        // A place of 10.3 makes 41 quarters, so the pen is at 10 with quarter 1. Rounding down
        // keeps the quarter from 0 to 3 to the left of the window too: -0.3 makes -1 quarters, pen
        // -1 and quarter 3.
        const float quarters = std::round((label.x + x * label.size) * 4);
        const float pen = std::floor(quarters / 4);
        // May write to the atlas and so flush, hence before StartRun.
        const Glyph& glyph = FindGlyph(*font, index, glyphSize, int(quarters - pen * 4));
        if (!glyph.picture) continue;

        CardPicture& picture = *glyph.picture;
        // With a count of 0, letters join a slower run before them rather than part it. Only the
        // general program reads a mask.
        StartRun(picture, paint, label.mask ? Shading::General : ChooseShading(picture, colour), 0);
        const float width = float(picture.area.right), height = float(picture.area.bottom);
        const float left = pen + glyph.left * scale, top = baseline + glyph.top * scale;
        const Vertex vertices[] = {{left, top, 0, 0, colour},
                                   {left + width * scale, top, width, 0, colour},
                                   {left + width * scale, top + height * scale, width, height, colour},
                                   {left, top + height * scale, 0, height, colour}};
        AddTriangles(paint, {&picture, picture.area, Filter::Linear}, vertices, UprightBox::Triangles);
    }
}

void GlRenderer::Flush() {
    if (!background && runs.empty()) return;
    DrawWaiting();
    DropWaiting();
    ForgetShownFrame();
}

bool GlRenderer::EndFrame() {
    if (IsShown()) {
        DropWaiting();
        return false;
    }
    DrawWaiting();
    // Only a frame that was drawn in one go can be compared with the next.
    shown.background = target ? std::nullopt : background;
    // Swapped, not copied: the lists of the last frame come back, are cleared and lend their
    // memory to the next.
    shown.corners.swap(corners);
    shown.indices.swap(indices);
    shown.runs.swap(runs);
    DropWaiting();
    return true;
}

bool GlRenderer::IsShown() const {
    // Without a background the frame would build on what is there, so it is never taken for the
    // same. The bytes are compared last, being the most work. For that no byte of a Corner may be
    // left unset; AddTriangles sets even the unused one.
    return !target && background && background == shown.background && runs == shown.runs &&
           indices == shown.indices && corners.size() == shown.corners.size() &&
           (corners.empty() ||
            std::memcmp(corners.data(), shown.corners.data(), corners.size() * sizeof(Corner)) == 0);
}

void GlRenderer::DropWaiting() {
    background.reset();
    corners.clear();
    indices.clear();
    runs.clear();
    // From here on, pictures of the old batch can be written without a flush.
    ++batch;
}

void GlRenderer::DrawWaiting() {
    if (background) {
        const auto [red, green, blue, alpha] = *background;
        glClearColor(red / 255.0f, green / 255.0f, blue / 255.0f, alpha / 255.0f);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    if (runs.empty()) return;

    cornerRoom = FillBuffer(GL_ARRAY_BUFFER, cornerRoom, std::as_bytes(std::span(corners)));
    indexRoom = FillBuffer(GL_ELEMENT_ARRAY_BUFFER, indexRoom, std::as_bytes(std::span(indices)));
    for (size_t i = 0; i < runs.size(); ++i) {
        const Run& run = runs[i];
        const size_t end = i + 1 < runs.size() ? runs[i + 1].firstIndex : indices.size();
        UseShading(run);
        pictures.Bind(run.texture);
        const Size size = run.texture ? run.textureSize : pictures.GetAtlasSize();
        glUniform2f(program->texelSize, 1.0f / size.width, 1.0f / size.height);
        if (run.blend != Blend::Subtract) {
            glBlendEquation(GL_FUNC_ADD);
            // Colours come multiplied with alpha, hence GL_ONE for them. What is there stays
            // wholly for Add, else by 1 - alpha.
            glBlendFunc(GL_ONE, run.blend == Blend::Add ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA);
        } else {
            // Takes the colour from what is there, and leaves the alpha there as it is.
            glBlendEquationSeparate(GL_FUNC_REVERSE_SUBTRACT, GL_FUNC_ADD);
            glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
        }
        // 1800 indices go as 1020 and 780, and no box is torn, since both are multiples of 6.
        for (size_t first = run.firstIndex; first < end; first += IndicesOfCall)
            glDrawElements(GL_TRIANGLES,
                           static_cast<GLsizei>(std::min(end - first, IndicesOfCall)),
                           GL_UNSIGNED_INT,
                           reinterpret_cast<const void*>(first * sizeof(uint32_t)));
    }
    statistics.drawCalls += static_cast<int>(runs.size());
}

void GlRenderer::Enlarge(Size window) {
    Flush();
    const auto [width, height] = windowSize;
    if (!smaller || smaller->GetSize() != windowSize) smaller = CreateTarget(windowSize, Filter::Linear);
    const unsigned buffer = AsCardTarget(*smaller).picture->framebuffer;

    // In two steps: a buffer can't be copied onto itself where the areas overlap.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, buffer);
    // Rows count from below here, so the frame is taken from the window's lower left corner, where
    // BindTarget's viewport put it.
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, buffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, width, height, 0, 0, window.width, window.height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    BindTarget();
}

void GlRenderer::ReadPixels(const std::shared_ptr<Target>& from, const Box& area, std::span<uint8_t> pixels) {
    const int width = area.Width(), height = area.Height();
    if (width <= 0 || height <= 0) return;
    if (pixels.size() < size_t(width) * height * 4)
        throw IndexError("There is no room for the pixels that are to be read");
    Flush();

    const Size size = from ? from->GetSize() : windowSize;
    const Box inside = area.Common({0, 0, size.width, size.height});
    std::fill_n(pixels.begin(), size_t(width) * height * 4, uint8_t(0));
    if (inside.Width() <= 0 || inside.Height() <= 0) return;

    glBindFramebuffer(GL_READ_FRAMEBUFFER, from ? AsCardTarget(*from).picture->framebuffer : 0);
    std::vector<uint8_t> read(size_t(inside.Width()) * inside.Height() * 4);
    // The window's rows count from below: at a height of 100, rows 10 to 30 begin at 100 - 30 =
    // 70.
    glReadPixels(inside.left,
                 from ? inside.top : size.height - inside.bottom,
                 inside.Width(),
                 inside.Height(),
                 GL_RGBA,
                 GL_UNSIGNED_BYTE,
                 read.data());
    BindTarget();

    const uint8_t* in = read.data();
    for (int row = 0; row < inside.Height(); ++row) {
        const int y = from ? inside.top + row : inside.bottom - 1 - row;
        uint8_t* out = &pixels[(size_t(y - area.top) * width + inside.left - area.left) * 4];
        for (int x = 0; x < inside.Width(); ++x, in += 4, out += 4) {
            const int alpha = in[3];
            // Undoes the multiplication: 100 at alpha 128 becomes (25500 + 64) / 128 = 199. Added
            // light can be brighter than its alpha, hence the limit. At alpha 0 the zeros from
            // above stay.
            for (int i = 0; i < 3 && alpha > 0; ++i)
                out[i] = static_cast<uint8_t>(std::min(255, (in[i] * 255 + alpha / 2) / alpha));
            out[3] = in[3];
        }
    }
}

}  // namespace engine
