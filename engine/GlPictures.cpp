/*
 * Keeps pictures on the graphics card, either at a place on the pages of one shared texture array,
 * the atlas, or in a texture array of their own. Prepare makes or renews the copy of a texture and
 * hands its changed pixels to Write, which uploads them at the picture's place. What was made
 * stays in one list until FreeUnused finds that nothing but the list holds it. An OpenGL context
 * must be current from construction to destruction.
 */
#include "engine/GlPictures.h"

#include <epoxy/gl.h>

#include <string>
#include <utility>

#include "engine/Error.h"

namespace engine {

// The pixels are undefined until they are written. The new texture stays bound, which ReserveAtlas
// relies on for its copying.
static unsigned MakeTexture(Size size, int pages, Wrap wrap) {
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
    const GLint edge = wrap == Wrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, edge);
    // The shader moves point-filtered samples to the texel's middle, where this gives the texel itself.
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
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

GlPictures::GlPictures(std::function<void(const CardPicture&)> beforeWriting)
    : beforeWriting(std::move(beforeWriting)) {
    if (epoxy_gl_version() < 33) throw Error("OpenGL 3.3 is needed to draw");
    glGenFramebuffers(1, &copyBuffer);
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largestSide);
}

GlPictures::~GlPictures() {
    // Textures may still share these entries after this object is gone; the mark makes a later
    // Prepare build a new copy instead of using a deleted one.
    for (const auto& picture : pictures) {
        glDeleteTextures(1, &picture->texture);
        glDeleteFramebuffers(1, &picture->framebuffer);
        picture->isLost = true;
    }
    glDeleteTextures(1, &atlas);
    glDeleteFramebuffers(1, &copyBuffer);
}

std::shared_ptr<CardPicture> GlPictures::MakeOnAtlas(Size size) {
    const AtlasSpace::Place place = space.Take(size);
    // Take may have opened a page that the atlas lacks. It grows by half and one more, to 1, 2, 4,
    // 7, 11 pages, so that the copying in ReserveAtlas stays rare.
    if (space.PageCount() > atlasPages) ReserveAtlas(atlasPages + 1 + atlasPages / 2);
    return pictures.emplace_back(
        std::make_shared<CardPicture>(CardPicture{.size = size, .wrap = Wrap::Clamp, .place = place}));
}

std::shared_ptr<CardPicture> GlPictures::MakeAlone(Size size, Wrap wrap) {
    if (size.width > largestSide || size.height > largestSide)
        throw Error("A picture of " + std::to_string(size.width) + " x " + std::to_string(size.height) +
                    " pixels is too large for the graphics card");
    return pictures.emplace_back(std::make_shared<CardPicture>(
        CardPicture{.size = size, .wrap = wrap, .texture = MakeTexture(size, 1, wrap)}));
}

void GlPictures::Write(const CardPicture& picture, const Box& area, std::span<const uint8_t> pixels) {
    // Must come before the upload: afterwards the old pixels are gone for draws that still wait to
    // read them.
    beforeWriting(picture);
    Bind(picture.texture);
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

CardPicture* GlPictures::Prepare(Texture& texture) {
    const Size size = texture.size;
    if (size.width == 0 || size.height == 0) return nullptr;

    if (!texture.copy || texture.copy->isLost || texture.copy->wrap != texture.wrap) {
        // Repeating works on a whole texture, so on the atlas it would run into the neighbours;
        // such a picture gets its own, however small.
        const bool fits = size.width <= AtlasSpace::PageSize && size.height <= AtlasSpace::PageSize;
        texture.copy =
            fits && texture.wrap == Wrap::Clamp ? MakeOnAtlas(size) : MakeAlone(size, texture.wrap);
        // A new copy has nothing in it yet, so all pixels count as changed.
        texture.changed = {0, 0, size.width, size.height};
    }
    if (texture.changed == Box()) return texture.copy.get();

    const Box area = std::exchange(texture.changed, {});
    multiplied.resize(size_t(area.Width()) * area.Height() * 4);
    uint8_t* out = multiplied.data();
    for (int y = area.top; y < area.bottom; ++y) {
        const uint8_t* in = texture.pixels.data() + (size_t(y) * size.width + area.left) * 4;
        for (int x = area.left; x < area.right; ++x, in += 4, out += 4) {
            const uint8_t alpha = in[3];
            // 200 at opacity 128 becomes (25600 + 127) / 255 = 100. At 255 the product would be
            // the same value, so it is skipped.
            for (int i = 0; i < 3; ++i) out[i] = alpha == 255 ? in[i] : MultiplyChannels(in[i], alpha);
            out[3] = alpha;
        }
    }
    Write(*texture.copy, area, multiplied);
    return texture.copy.get();
}

void GlPictures::ReserveAtlas(int pages) {
    if (pages <= atlasPages) return;

    const GLuint larger = MakeTexture({AtlasSpace::PageSize, AtlasSpace::PageSize}, pages, Wrap::Clamp);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, copyBuffer);
    // Pages keep their numbers and their size, so the places already handed out stay right.
    for (int page = 0; page < atlasPages; ++page) {
        glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, atlas, 0, page);
        glCopyTexSubImage3D(
            GL_TEXTURE_2D_ARRAY, 0, 0, 0, page, 0, 0, AtlasSpace::PageSize, AtlasSpace::PageSize);
    }
    glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, 0, 0, 0);  // else it would stay
    glDeleteTextures(1, &atlas);
    atlas = larger;
    atlasPages = pages;
}

void GlPictures::FreeUnused() {
    std::erase_if(pictures, [&](const std::shared_ptr<CardPicture>& picture) {
        if (picture.use_count() > 1) return false;
        // Texture 0 tells that it lies on the atlas; deleting the name 0 below does nothing.
        if (picture->texture == 0) space.GiveBack(picture->place, picture->size);
        glDeleteTextures(1, &picture->texture);
        glDeleteFramebuffers(1, &picture->framebuffer);
        return true;
    });
}

void GlPictures::Bind(unsigned texture) const {
    glBindTexture(GL_TEXTURE_2D_ARRAY, texture ? texture : atlas);
}

}  // namespace engine
