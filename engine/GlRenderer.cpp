/*
 * Gathers shapes, pictures and letters as corners and indices, split into runs that share texture,
 * blending, material and mask, and draws each run with one OpenGL call. Draw and DrawLabel only
 * fill this queue; Flush and EndFrame draw it. A change of target, or new pixels for a picture
 * that the queue still reads, forces a Flush first. EndFrame compares the queue with the frame
 * last shown and draws nothing when they are equal. A frame runs from BeginFrame through Clear and
 * the draws to EndFrame. Colours carry their opacity multiplied in until ReadPixels divides it
 * out.
 */
#include "engine/GlRenderer.h"

#include <epoxy/gl.h>
#include <malloc.h>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstring>
#include <string>
#include <utility>

#include "engine/Error.h"
#include "engine/Font.h"
#include "engine/Material.h"

namespace engine {

/// The graphics card's copy of a picture. It is freed at the start of a frame, when only the renderer still
/// holds it.
struct CardPicture {
    Size size;
    Wrap wrap;
    AtlasSpace::Place place = {};  // of no meaning for a texture of its own
    unsigned texture = 0;          // 0: on the atlas
    unsigned framebuffer = 0;      // of a target
    // Equals the renderer's batch while a waiting draw reads this picture; Write then flushes
    // before it changes the pixels.
    uint64_t lastBatch = 0;        // that draws with it
    bool isLost = false;           // the renderer is gone
};

namespace {

// It also has to fit the 10 bits that the key in FindGlyph leaves for the size.
constexpr int LargestGlyphSize = 256;  // larger letters are scaled
constexpr size_t UsualGlyphs = 4096;
constexpr uint64_t GlyphFrames = 60;  // that a letter is kept for after its last use, when there are many

// Holding the picture keeps its texture alive: FreePictures may delete it once no target holds it
// any more.
class CardTarget : public Target {
public:
    CardTarget(std::shared_ptr<CardPicture> picture, Filter filter)
        : picture(std::move(picture)), filter(filter) {}
    Size GetSize() const override { return picture->size; }

    const std::shared_ptr<CardPicture> picture;
    const Filter filter;
};

// The cast is unchecked, so only targets that CreateTarget made may come here.
const CardTarget& AsCardTarget(const Target& target) {
    return static_cast<const CardTarget&>(target);
}

// Brings a corner from pixels to clip space and passes on the box that it may read from. The box
// shrinks by half a texel on each side, so that linear filtering doesn't reach a neighbour on the
// atlas. On the window, an edge at y = 10.5 moves to about 10.492, which decides who gets the
// pixels whose middle it crosses. The attribute numbers are the positions in the constructor's
// list.
constexpr const char* VertexShader = R"(#version 330 core
layout(location = 0) in vec4 place;
layout(location = 1) in vec4 colour;
layout(location = 2) in vec4 tint;
layout(location = 3) in vec4 clip;
layout(location = 4) in vec4 source;
layout(location = 5) in vec4 kind;
uniform vec4 toClip;
out vec2 texel;
out vec4 shade;
flat out vec4 towards;
flat out vec4 readable;
flat out vec4 how;
out float gl_ClipDistance[4];

void main() {
    // The window counts its rows from below, so an edge through the middle of pixels would give them to its
    // other side there.
    float y = place.y;
    if (toClip.y < 0.0 && abs(fract(y) - 0.5) < 1.0 / 256.0) y -= 1.0 / 128.0;
    gl_Position = vec4(vec2(place.x, y) * toClip.xy + toClip.zw, 0.0, 1.0);
    gl_ClipDistance[0] = place.x - clip.x;
    gl_ClipDistance[1] = place.y - clip.y;
    gl_ClipDistance[2] = clip.z - place.x;
    gl_ClipDistance[3] = clip.w - place.y;
    texel = place.zw;
    shade = colour;
    towards = tint;
    readable = source + vec4(0.5, 0.5, -0.5, -0.5);
    how = kind;
}
)";

constexpr const char* FragmentShader = R"(#version 330 core
uniform sampler2DArray pictures;
uniform vec2 texelSize;
in vec2 texel;
in vec4 shade;
flat in vec4 towards;
flat in vec4 readable;
flat in vec4 how;  // page, point-filtered, grey, fading out
out vec4 result;

vec4 Shade(vec4 colour, vec2 place);
float Coverage();

void main() {
    // Rounding must not decide between two texels where a sample falls on their border.
    vec2 spot = mix(texel, floor(texel + 1.0 / 256.0) + 0.5, how.y);

    // The mean of the texels that lie under the pixel. One sample reads up to two of them across and two down,
    // each as far as it is covered: where the picture isn't drawn smaller, the first sample is the only one.
    vec2 across = dFdx(texel), down = dFdy(texel);
    vec2 size = sqrt(max(across * across + down * down, 1.0 / 65536.0));
    vec2 reach = max(size * (1.0 - how.y), 1.0) * 0.5 - 1.0 / 512.0;
    vec2 start = spot - reach, end = spot + reach;
    vec2 first = floor(start) + 1.0, border = first;  // between the two texels
    vec4 picture = vec4(0.0);
    do {
        vec2 covered = min(end, border + 1.0) - max(start, border - 1.0);
        vec2 second = max(min(end, border + 1.0) - max(start, border), 0.0);
        vec2 place = clamp(border - 0.5 + second / covered, readable.xy, readable.zw);
        picture += texture(pictures, vec3(place * texelSize, how.x)) * covered.x * covered.y;
        border.x += 2.0;
        if (border.x - 1.0 >= end.x) border = vec2(first.x, border.y + 2.0);
    } while (border.y - 1.0 < end.y);
    picture /= 4.0 * reach.x * reach.y;

    picture.rgb = mix(picture.rgb, vec3(dot(picture.rgb, vec3(1.0 / 3.0))), how.z);
    picture.rgb = mix(picture.rgb, towards.rgb * picture.a, towards.a);
    vec2 outside = max(readable.xy - 0.5 - texel, texel - readable.zw - 0.5) / size;  // pixels
    result = picture * shade * clamp(1.0 - max(outside.x, outside.y), 1.0 - how.w, 1.0);
    result = Shade(result, (texel - readable.xy + 0.5) / (readable.zw - readable.xy + 1.0)) * Coverage();
}
)";

constexpr const char* UsualShading = "vec4 Shade(vec4 colour, vec2 place) { return colour; }";

// Two programs, so that only masked pixels pay for reading a mask
constexpr const char* Unmasked = "float Coverage() { return 1.0; }\n";
// The mask spans the whole target whatever its own size, and its red channel counts. In a window
// 600 high, the lowest pixel, at 0.5, gives -0.998; the negative toClip.y turns that into 0.998,
// so the mask's last row is read there.
constexpr const char* Masked = R"(
uniform sampler2DArray mask;
uniform vec4 toClip;

float Coverage() {
    vec2 place = (gl_FragCoord.xy * abs(toClip.xy) - 1.0) * sign(toClip.xy);
    return texture(mask, vec3(place * 0.5 + 0.5, 0.0)).r;
}
)";
constexpr int MaskUnit = 1;  // the pictures of a material follow it

// Throws with the driver's own message. The shader is deleted before that, so a refused one leaves
// nothing behind.
unsigned Compile(GLenum kind, const char* source) {
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (compiled) return shader;

    char log[1024] = "";
    glGetShaderInfoLog(shader, sizeof log, nullptr, log);
    glDeleteShader(shader);
    throw Error(std::string("The graphics driver refuses a shader: ") + log);
}

unsigned MakeProgram(const std::string& fragmentShader) {
    const GLuint shaders[] = {Compile(GL_FRAGMENT_SHADER, fragmentShader.c_str()),
                              Compile(GL_VERTEX_SHADER, VertexShader)};
    const GLuint program = glCreateProgram();
    for (const GLuint shader : shaders) {
        glAttachShader(program, shader);
        // This only marks it: an attached shader lives on until its program is deleted.
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    GLint linked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (linked) return program;

    glDeleteProgram(program);
    throw Error("The graphics driver can't link the shaders");
}

// Clip boxes may be larger than a short holds. Cut off, 40000 becomes 32767; merely cast, it would
// turn into -25536 and, as a right edge, hide everything.
int16_t ToShort(int value) {
    return static_cast<int16_t>(std::clamp(value, -32768, 32767));
}

std::array<int16_t, 4> ToShorts(const Box& box) {
    return {ToShort(box.left), ToShort(box.top), ToShort(box.right), ToShort(box.bottom)};
}

// Adding 127 before the division rounds to the nearest: 200 by 128 gives 25727 / 255 = 100, and a
// value by 255 stays itself.
uint8_t Multiply(int value, int by) {
    return static_cast<uint8_t>((value * by + 127) / 255);
}

Colour Multiplied(Colour colour) {
    return {Multiply(colour.red, colour.alpha),
            Multiply(colour.green, colour.alpha),
            Multiply(colour.blue, colour.alpha),
            colour.alpha};
}

/// A plain shape has no picture whose colours could move, so its own do.
Colour Tinted(Colour colour, Colour tint) {
    // Light that is added covers nothing; then its brightness tells how strong it is.
    const int strength = std::max({colour.red, colour.green, colour.blue, colour.alpha});
    // The tint is first scaled to the shape's strength, so that it has the opacity multiplied in
    // as well. Red at half opacity, (128, 0, 0, 128), has strength 128 and under a full blue tint,
    // (0, 0, 255, 255), becomes (0, 0, 128, 128). Added light such as (60, 20, 0, 0) has strength
    // 60 although its opacity is 0.
    const auto mix = [&](int from, int towards) {
        return static_cast<uint8_t>(
            (from * (255 - tint.alpha) + Multiply(towards, strength) * tint.alpha + 127) / 255);
    };
    return {
        mix(colour.red, tint.red), mix(colour.green, tint.green), mix(colour.blue, tint.blue), colour.alpha};
}

unsigned MakeTexture(Size size, int pages, Wrap wrap) {
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
    const GLint edge = wrap == Wrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, edge);
    // The shader moves point-filtered samples to the texel's middle, where this gives the texel itself.
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    // There is only level 0; the fragment shader does the averaging when a picture is drawn
    // smaller.
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAX_LEVEL, 0);
    glTexImage3D(GL_TEXTURE_2D_ARRAY,
                 0,
                 GL_RGBA8,
                 size.width,
                 size.height,
                 pages,
                 0,
                 GL_RGBA,
                 GL_UNSIGNED_BYTE,
                 nullptr);
    return texture;
}

}  // namespace

GlRenderer::GlRenderer() : glyphLimit(UsualGlyphs) {
    if (epoxy_gl_version() < 33) throw Error("OpenGL 3.3 is needed to draw");

    // The software driver takes much memory for each draw call. Were it given back to the system every time,
    // a frame with many letters would take four times as long.
    mallopt(M_TRIM_THRESHOLD, 64 << 20);

    UseProgram(FindProgram(nullptr, false));

    glGenVertexArrays(1, &vertexArray);
    // Bound before the rest, since it records the index buffer and the attribute layout.
    // DrawWaiting later refills both buffers through the bindings made here.
    glBindVertexArray(vertexArray);
    glGenBuffers(1, &cornerBuffer);
    glGenBuffers(1, &indexBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, cornerBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    // In the order of the vertex shader's locations. Fractions arrive there as 0 to 1, the others
    // as plain numbers. The last entry reads four bytes from page on, so page, isPointFiltered,
    // isGrey and fadesOut must stay side by side in this order.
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
        {4, GL_UNSIGNED_BYTE, GL_FALSE, offsetof(Corner, page)},
    };
    for (GLuint i = 0; i < std::size(attributes); ++i) {
        const auto& [count, type, isFraction, offset] = attributes[i];
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(
            i, count, type, isFraction, sizeof(Corner), reinterpret_cast<const void*>(offset));
    }

    glGenFramebuffers(1, &copyBuffer);
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largestSide);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glEnable(GL_BLEND);
    glDisable(GL_DITHER);
    // The vertex shader's four clip distances have no effect unless enabled. They cut a shape to
    // its own clip box, where a scissor would need a draw call for each box.
    for (int i = 0; i < 4; ++i) glEnable(GL_CLIP_DISTANCE0 + i);

    // Plain shapes read this one texel. It lies on the atlas, so they can share a run with letters
    // and small pictures.
    white = MakePicture({1, 1}, true, Wrap::Clamp);
    const uint8_t pixel[] = {255, 255, 255, 255};
    Write(*white, {0, 0, 1, 1}, pixel);
}

GlRenderer::~GlRenderer() {
    target = nullptr;
    glyphs.clear();
    for (const auto& picture : pictures) {
        glDeleteTextures(1, &picture->texture);
        glDeleteFramebuffers(1, &picture->framebuffer);
        picture->isLost = true;
    }
    glDeleteTextures(1, &atlas);
    glDeleteFramebuffers(1, &copyBuffer);
    glDeleteBuffers(1, &cornerBuffer);
    glDeleteBuffers(1, &indexBuffer);
    glDeleteVertexArrays(1, &vertexArray);
    for (const auto& bySource : programs)
        for (const auto& [source, program] : bySource) glDeleteProgram(program);
}

void GlRenderer::BeginFrame(Size window) {
    // Drawing into a target outlives the frame, so it is finished; what still waits for the window
    // is thrown away.
    if (target) Flush();
    DropWaiting();
    if (window != windowSize) ForgetShownFrame();
    ++frame;
    statistics = {};
    if (glyphs.size() > glyphLimit) {
        // A letter last used in frame 100 is kept through frame 160 and goes in 161.
        std::erase_if(glyphs,
                      [&](const auto& entry) { return entry.second.lastFrame + GlyphFrames < frame; });
        // If 3000 letters remain, the next sweep waits until there are more than 6000, so that it
        // doesn't run in every frame.
        glyphLimit = std::max(UsualGlyphs, glyphs.size() * 2);
    }
    windowSize = window;
    target = nullptr;
    // Only now: the queue is empty, and the dropped letters and the released target no longer hold
    // their pictures, so their space is free in this frame already.
    FreePictures();
    BindTarget();
}

// A count of one means that only the list holds it. Atlas pictures have texture and framebuffer 0,
// which OpenGL ignores when asked to delete.
void GlRenderer::FreePictures() {
    std::erase_if(pictures, [&](const std::shared_ptr<CardPicture>& picture) {
        if (picture.use_count() > 1) return false;
        if (picture->texture == 0) space.GiveBack(picture->place, picture->size);
        glDeleteTextures(1, &picture->texture);
        glDeleteFramebuffers(1, &picture->framebuffer);
        return true;
    });
}

// The caller must see to it that a picture for the atlas fits on a page, since the check here is
// for the card's own limit. The pixels mean nothing until they are written.
std::shared_ptr<CardPicture> GlRenderer::MakePicture(Size size, bool onAtlas, Wrap wrap) {
    if (size.width > largestSide || size.height > largestSide)
        throw Error("A picture of " + std::to_string(size.width) + " x " + std::to_string(size.height) +
                    " pixels is too large for the graphics card");

    auto picture = std::make_shared<CardPicture>();
    picture->size = size;
    picture->wrap = wrap;
    if (onAtlas) {
        picture->place = space.Take(size);
        if (space.PageCount() > atlasPages) GrowAtlas();
    } else {
        picture->texture = MakeTexture(size, 1, wrap);
    }
    pictures.push_back(picture);
    return picture;
}

// Goes to 1, 2, 4, 7, 11 pages. Waiting runs stay valid, since they name the atlas as texture 0
// and DrawWaiting looks up the real texture only when it draws.
void GlRenderer::GrowAtlas() {
    const int pages = atlasPages + 1 + atlasPages / 2;
    const GLuint larger = MakeTexture({AtlasSpace::PageSize, AtlasSpace::PageSize}, pages, Wrap::Clamp);
    // Binding only the reading side leaves the target that is being drawn to in place.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, copyBuffer);
    for (int page = 0; page < atlasPages; ++page) {
        glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, atlas, 0, page);
        glCopyTexSubImage3D(
            GL_TEXTURE_2D_ARRAY, 0, 0, 0, page, 0, 0, AtlasSpace::PageSize, AtlasSpace::PageSize);
    }
    glDeleteTextures(1, &atlas);
    atlas = larger;
    atlasPages = pages;
}

/// Brings the card's copy up to date. Null: the picture has no pixels.
CardPicture* GlRenderer::Prepare(Texture& texture) {
    const Size size = texture.size;
    if (size.width == 0 || size.height == 0) return nullptr;

    if (!texture.copy || texture.copy->isLost || texture.copy->wrap != texture.wrap) {
        // A repeating picture needs a texture of its own, as OpenGL repeats whole textures and not
        // parts of them.
        const bool fits = size.width <= AtlasSpace::PageSize && size.height <= AtlasSpace::PageSize;
        texture.copy = MakePicture(size, fits && texture.wrap == Wrap::Clamp, texture.wrap);
        texture.MarkChanged();
    }
    if (texture.changed == Box()) return texture.copy.get();

    const Box area = std::exchange(texture.changed, {});
    multiplied.resize(size_t(area.Width()) * area.Height() * 4);
    uint8_t* out = multiplied.data();
    for (int y = area.top; y < area.bottom; ++y) {
        // Skips to the changed part of the row: with a width of 100, y = 2 and area.left = 10,
        // that is 210 texels or 840 bytes.
        const uint8_t* in = texture.pixels.data() + (size_t(y) * size.width + area.left) * 4;
        for (int x = area.left; x < area.right; ++x, in += 4, out += 4) {
            for (int i = 0; i < 3; ++i) out[i] = Multiply(in[i], in[3]);
            out[3] = in[3];
        }
    }
    Write(*texture.copy, area, multiplied);
    return texture.copy.get();
}

void GlRenderer::Write(CardPicture& picture, const Box& area, std::span<const uint8_t> pixels) {
    // Waiting draws must still see the old pixels. Materials don't mark their pictures, so while
    // one of them waits, a write to whatever picture flushes.
    if (picture.lastBatch == batch || lastMaterialBatch == batch) Flush();
    // The next queue may equal the shown one while the pixels behind it differ.
    ForgetShownFrame();
    glBindTexture(GL_TEXTURE_2D_ARRAY, picture.texture ? picture.texture : atlas);
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY,
                    0,
                    picture.place.left + area.left,
                    picture.place.top + area.top,
                    picture.place.page,
                    area.Width(),
                    area.Height(),
                    1,
                    GL_RGBA,
                    GL_UNSIGNED_BYTE,
                    pixels.data());
}

std::shared_ptr<Target> GlRenderer::CreateTarget(Size size, Filter filter) {
    const auto picture = MakePicture({std::max(size.width, 1), std::max(size.height, 1)}, false, Wrap::Clamp);
    glGenFramebuffers(1, &picture->framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, picture->framebuffer);
    glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, picture->texture, 0, 0);
    // The texture's first pixels are undefined, so the target is made transparent.
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    BindTarget();
    // Runs record only the name of a texture, and the new one may bear that of a deleted texture
    // in the shown frame.
    ForgetShownFrame();
    return std::make_shared<CardTarget>(picture, filter);
}

// Null is the window. What waits belongs to the old target and has to be drawn before the switch.
void GlRenderer::SetTarget(const std::shared_ptr<Target>& newTarget) {
    if (newTarget == target) return;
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
    // Maps pixels to the range -1 to 1. In a window 600 high, y = 0 gives 1 and y = 600 gives -1;
    // in a target, y = 0 gives -1, which is its first row. The value goes to the program in use,
    // so one must be in use before this is called.
    glUniform4f(toClip, 2.0f / size.width, up * 2.0f / size.height, -1, -up);
}

// Only notes the colour; DrawWaiting clears the target with it just before it draws the runs.
void GlRenderer::Clear(Colour colour) {
    DropWaiting();  // nobody would see it
    background = Multiplied(colour);
}

/// Makes it when it is first asked for. No material: the usual shading.
unsigned GlRenderer::FindProgram(const Material* material, bool isMasked) {
    static const std::string usual = UsualShading;
    const std::string& shading = material ? material->source : usual;
    // Materials with the same source share a program; masked and unmasked ones are kept apart.
    auto& bySource = programs[isMasked];
    if (const auto found = bySource.find(shading); found != bySource.end()) return found->second;

    // When a shader is refused, this throws before anything is stored, so the next call tries
    // again.
    const unsigned made = MakeProgram(std::string(FragmentShader) + (isMasked ? Masked : Unmasked) + shading);
    return bySource[shading] = made;
}

void GlRenderer::UseProgram(unsigned program) {
    if (std::exchange(usedProgram, program) == program) return;

    glUseProgram(program);
    toClip = glGetUniformLocation(program, "toClip");
    texelSize = glGetUniformLocation(program, "texelSize");
    // The uniform for the drawn picture is left at its default of 0, which is its unit.
    glUniform1i(glGetUniformLocation(program, "mask"), MaskUnit);
    // Uniforms belong to their program, and the target may have changed since this one was last
    // used.
    BindTarget();
}

/// Brings to the card what drawing with it will need. A shader that is refused is so now, to its caller.
void GlRenderer::PrepareMaterial(const Material& material, bool isMasked) {
    FindProgram(&material, isMasked);
    for (const Material::Property& property : material.properties) {
        const auto* picture = std::get_if<Material::Picture>(&property.value);
        if (!picture) continue;
        // Reading a texture while drawing into it is undefined in OpenGL.
        if (picture->target && picture->target == target) throw Error("A target can't be drawn into itself");
        if (picture->texture) Prepare(*picture->texture);
    }
    // Comes last, because Prepare may flush and so begin a new batch; Write compares this with the
    // current one.
    lastMaterialBatch = batch;
}

void GlRenderer::UseShading(const Run& run) {
    UseProgram(FindProgram(run.material.get(), run.mask != 0));
    if (run.mask) {
        glActiveTexture(GL_TEXTURE0 + MaskUnit);
        glBindTexture(GL_TEXTURE_2D_ARRAY, run.mask);
    }
    if (run.material) SetProperties(*run.material);
    // Other methods bind textures without choosing a unit and count on unit 0.
    glActiveTexture(GL_TEXTURE0);
}

// The values are read when a run is drawn, not when it was queued. A name that the shader doesn't
// use gives location -1, which OpenGL ignores.
void GlRenderer::SetProperties(const Material& material) {
    int unit = MaskUnit;
    for (const Material::Property& property : material.properties) {
        const auto find = [&](const char* field = "") {
            return glGetUniformLocation(usedProgram, (property.name + field).c_str());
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
            // A target wins over a texture; a texture without pixels, which has no copy, reads as
            // white.
            const CardPicture& copy = from                       ? *AsCardTarget(*from).picture
                                      : texture && texture->copy ? *texture->copy
                                                                 : *white;
            const auto [page, left, top] = copy.place;
            glActiveTexture(GL_TEXTURE0 + ++unit);
            glBindTexture(GL_TEXTURE_2D_ARRAY, copy.texture ? copy.texture : atlas);
            // To the shader a picture is a struct: the texture array, its edges there in texels,
            // and its page.
            glUniform1i(find(".pages"), unit);
            glUniform4f(
                find(".area"), left + area.left, top + area.top, left + area.right, top + area.bottom);
            glUniform1f(find(".page"), page);
        }
    }
}

// To be called before indices are added, since a run begins at their current end. Only the last
// run is compared, so shapes keep the order in which they were drawn. All atlas pictures count as
// the same texture, 0.
void GlRenderer::StartRun(const CardPicture& picture, Blend blend,
                          const std::shared_ptr<const Material>& material, const Target* mask) {
    const unsigned maskTexture = mask ? AsCardTarget(*mask).picture->texture : 0;
    if (!runs.empty() && runs.back().texture == picture.texture && runs.back().blend == blend &&
        runs.back().material == material && runs.back().mask == maskTexture)
        return;
    const Size page = {AtlasSpace::PageSize, AtlasSpace::PageSize};
    runs.push_back({picture.texture,
                    picture.texture ? picture.size : page,
                    blend,
                    indices.size(),
                    material,
                    maskTexture});
}

void GlRenderer::Draw(const Paint& paint, std::span<const Vertex> vertices,
                      std::span<const uint32_t> triangles) {
    if (triangles.empty() || paint.clip.Width() <= 0 || paint.clip.Height() <= 0) return;

    CardPicture* picture = white.get();
    Filter filter = Filter::Linear;
    bool repeats = false;
    if (paint.texture) {
        // This and PrepareMaterial below may flush and so empty the queue; both have to come
        // before a corner is added.
        picture = Prepare(*paint.texture);
        filter = paint.texture->filter;
        repeats = paint.texture->wrap == Wrap::Repeat;
    } else if (paint.target) {
        if (paint.target == target) throw Error("A target can't be drawn into itself");
        picture = AsCardTarget(*paint.target).picture.get();
        filter = AsCardTarget(*paint.target).filter;
    }
    if (!picture) return;
    if (paint.material) PrepareMaterial(*paint.material, paint.mask != nullptr);
    // Set after everything that may flush, or it would name a batch already drawn.
    picture->lastBatch = batch;
    StartRun(*picture, paint.blend, paint.material, paint.mask.get());

    const bool isPlain = picture == white.get();
    const auto [page, left, top] = picture->place;
    // For a plain shape this is the white texel. The shader shrinks the box to the texel's middle,
    // so u and v don't matter there.
    Box source = {left, top, left + picture->size.width, top + picture->size.height};
    // An empty source means the whole picture. A given one is cut to the picture, so it can't show
    // neighbours on the atlas.
    if (!isPlain && paint.source != Box())
        source = source.Common({left + paint.source.left,
                                top + paint.source.top,
                                left + paint.source.right,
                                top + paint.source.bottom});

    // Holds what the corners of the shape share; the loop fills in the rest. A repeating picture
    // is read without bounds, or positions past its edge would be held at the edge. A plain shape
    // gets its tint through the vertex colours instead.
    Corner corner = {.x = 0,
                     .y = 0,
                     .u = 0,
                     .v = 0,
                     .colour = {},
                     .tint = isPlain ? Colour() : paint.tint,
                     .clip = ToShorts(paint.clip),
                     .source = ToShorts(repeats ? Renderer::NoClip : source),
                     .page = static_cast<uint8_t>(page),
                     .isPointFiltered = filter == Filter::Point,
                     .isGrey = paint.isGrey && !isPlain,
                     .fadesOut = paint.fadesOut && !isPlain};
    const uint32_t first = static_cast<uint32_t>(corners.size());
    for (const Vertex& vertex : vertices) {
        corner.x = vertex.x;
        corner.y = vertex.y;
        corner.u = vertex.u + left;
        corner.v = vertex.v + top;
        corner.colour = isPlain ? Tinted(vertex.colour, paint.tint) : vertex.colour;
        corners.push_back(corner);
    }
    // Triangles count from the shape's own first vertex: with 40 corners waiting, index 2 becomes
    // 42.
    for (const uint32_t index : triangles) indices.push_back(first + index);
    statistics.triangles += static_cast<int>(triangles.size() / 3);
}

const GlRenderer::Glyph& GlRenderer::FindGlyph(const Font& font, uint32_t index, int size, int quarter) {
    // From the lowest bits up: 2 for the quarter, 10 for the size, 16 for the letter's index, then
    // the font's number. An index of 65536 or more would run into the number.
    const uint64_t key = ((font.Number() << 16 | index) << 10 | size) << 2 | quarter;
    auto found = glyphs.find(key);
    if (found == glyphs.end()) {
        const GlyphImage image = font.DrawGlyph(index, size, quarter);
        Glyph glyph = {nullptr, image.left, image.top, frame};
        // A blank gets an entry without a picture, so the font isn't asked for it again while the
        // entry lasts.
        if (!image.coverage.empty()) {
            glyph.picture = MakePicture(image.size, true, Wrap::Clamp);
            multiplied.clear();
            // Coverage 128 becomes (128, 128, 128, 128), white with its opacity multiplied in,
            // which the corner's colour then shades.
            for (const uint8_t coverage : image.coverage) multiplied.insert(multiplied.end(), 4, coverage);
            Write(*glyph.picture, {0, 0, image.size.width, image.size.height}, multiplied);
        }
        found = glyphs.emplace(key, std::move(glyph)).first;
    }
    found->second.lastFrame = frame;
    return found->second;
}

void GlRenderer::DrawLabel(const Label& label) {
    if (label.size <= 0 || label.clip.Width() <= 0 || label.clip.Height() <= 0) return;

    // A letter of size 512 is made at 256 and scaled by 2.
    const int glyphSize = std::min(label.size, LargestGlyphSize);
    const float scale = float(label.size) / glyphSize;
    const auto layout = label.font->Layout(label.text);
    const Colour colour = Multiplied(label.colour);
    const auto clip = ToShorts(label.clip);
    for (const auto& [index, line, x] : layout->glyphs) {
        const float baseline = std::round(label.y + (line + Font::Baseline) * label.size);
        // A position of 10.3 gives 41 quarters, so pen 10 and quarter 1; -0.3 gives -1, so pen -1
        // and quarter 3. Rounding down keeps the quarter between 0 and 3 also left of zero.
        const float quarters = std::round((label.x + x * label.size) * 4);
        const float pen = std::floor(quarters / 4);
        const Glyph& glyph = FindGlyph(*label.font, index, glyphSize, int(quarters - pen * 4));
        if (!glyph.picture) continue;

        CardPicture& picture = *glyph.picture;
        // FindGlyph may have flushed, so the batch is read after it.
        picture.lastBatch = batch;
        StartRun(picture, Blend::Over, nullptr, label.mask.get());
        const auto [page, left, top] = picture.place;
        const auto [width, height] = picture.size;
        const float fromX = pen + glyph.left * scale, fromY = baseline + glyph.top * scale;
        const uint32_t first = static_cast<uint32_t>(corners.size());
        for (const auto& [right, down] : {std::pair(0, 0), {1, 0}, {1, 1}, {0, 1}})
            corners.push_back({.x = fromX + right * width * scale,
                               .y = fromY + down * height * scale,
                               .u = float(left + right * width),
                               .v = float(top + down * height),
                               .colour = colour,
                               .tint = {},
                               .clip = clip,
                               .source = ToShorts({left, top, left + width, top + height}),
                               .page = static_cast<uint8_t>(page),
                               .isPointFiltered = 0,
                               .isGrey = 0,
                               .fadesOut = 0});
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(first + corner);
        statistics.triangles += 2;
    }
}

void GlRenderer::Flush() {
    if (!background && runs.empty()) return;
    DrawWaiting();
    DropWaiting();
    ForgetShownFrame();
}

// False: the window shows this very frame already, and nothing was drawn.
bool GlRenderer::EndFrame() {
    if (IsShown()) {
        DropWaiting();
        return false;
    }
    DrawWaiting();
    // Only a frame that was drawn in one go can be compared with the next.
    shown.background = target ? std::nullopt : background;
    shown.corners.swap(corners);
    shown.indices.swap(indices);
    shown.runs.swap(runs);
    DropWaiting();
    return true;
}

bool GlRenderer::IsShown() const {
    // Without a background, earlier pixels would show through, so equal queues wouldn't prove
    // equal pictures. The corners are compared as bytes and after their count, and the test for
    // none keeps null pointers from memcmp.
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
    // Puts the lastBatch of all pictures out of date at once, so writing to them needs no Flush.
    ++batch;
}

// Leaves the queue as it is: EndFrame keeps it for the next comparison, and Flush drops it.
void GlRenderer::DrawWaiting() {
    if (background) {
        const auto [red, green, blue, alpha] = *background;
        glClearColor(red / 255.0f, green / 255.0f, blue / 255.0f, alpha / 255.0f);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    if (runs.empty()) return;

    glBufferData(GL_ARRAY_BUFFER, corners.size() * sizeof(Corner), corners.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size() * sizeof(uint32_t), indices.data(), GL_STREAM_DRAW);
    for (size_t i = 0; i < runs.size(); ++i) {
        const Run& run = runs[i];
        // A run ends where the next one begins: with starts at 0 and 30 and 36 indices in all,
        // they draw 30 and 6.
        const size_t end = i + 1 < runs.size() ? runs[i + 1].firstIndex : indices.size();
        UseShading(run);
        glBindTexture(GL_TEXTURE_2D_ARRAY, run.texture ? run.texture : atlas);
        glUniform2f(texelSize, 1.0f / run.textureSize.width, 1.0f / run.textureSize.height);
        // The opacity is multiplied in already, so the source counts in full: Over gives source +
        // target * (1 - opacity), Add gives source + target.
        if (run.blend != Blend::Subtract) {
            glBlendEquation(GL_FUNC_ADD);
            glBlendFunc(GL_ONE, run.blend == Blend::Add ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA);
        } else {
            // Takes the source from the colour below it, so that 200 and 50 give 150, and keeps
            // the opacity of the target.
            glBlendEquationSeparate(GL_FUNC_REVERSE_SUBTRACT, GL_FUNC_ADD);
            glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
        }
        glDrawElements(GL_TRIANGLES,
                       static_cast<GLsizei>(end - run.firstIndex),
                       GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(run.firstIndex * sizeof(uint32_t)));
    }
    statistics.drawCalls += static_cast<int>(runs.size());
}

// Stretches the drawn frame, which lies in the window's lower left corner, over the whole window.
// windowSize is the size that was drawn, the argument the one to fill.
void GlRenderer::Enlarge(Size window) {
    Flush();
    const auto [width, height] = windowSize;
    if (!smaller || smaller->GetSize() != windowSize) smaller = CreateTarget(windowSize, Filter::Linear);
    const unsigned buffer = AsCardTarget(*smaller).picture->framebuffer;

    // In two steps: a buffer can't be copied onto itself where the areas overlap.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, buffer);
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
    // Parts of the area that lie outside the target stay zero.
    std::fill_n(pixels.begin(), size_t(width) * height * 4, uint8_t(0));
    if (inside.Width() <= 0 || inside.Height() <= 0) return;

    glBindFramebuffer(GL_READ_FRAMEBUFFER, from ? AsCardTarget(*from).picture->framebuffer : 0);
    std::vector<uint8_t> read(size_t(inside.Width()) * inside.Height() * 4);
    // The window's rows count from below: at height 600, an area from 10 to 30 is read from 570
    // on, and the first row to arrive is row 29.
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
            // Divides the opacity out: 100 at 128 gives (25500 + 64) / 128 = 199. Added light may
            // exceed its opacity, hence the limit of 255; at opacity 0 the colour stays zero.
            for (int i = 0; i < 3 && alpha > 0; ++i)
                out[i] = static_cast<uint8_t>(std::min(255, (in[i] * 255 + alpha / 2) / alpha));
            out[3] = in[3];
        }
    }
}

}  // namespace engine
