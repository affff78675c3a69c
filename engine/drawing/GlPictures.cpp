/*
 * Keeps the pixels of pictures in OpenGL textures: clamped ones that fit a page lie side by side
 * on a shared atlas, the others get a texture each. Prepare makes a copy where there is none that
 * fits and writes the changed area, whose texels pass through Write and Upload on their way to the
 * card, multiplied with their alpha. Room on the atlas is sought in free space, then by dropping
 * pictures not drawn lately, then by enlarging it. FreeUnused moves on the frame count by which
 * that age is told, so it belongs at the start of each frame.
 */
#include "engine/drawing/GlPictures.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <string>
#include <utility>

#include "engine/pictures/Silhouette.h"
#include "engine/program/Error.h"

namespace engine {

namespace {

constexpr int PagesAcross = 2;  // on the atlas
constexpr int Gutter = 1;
constexpr int PixelsWorthATexture = 1 << 14;  // though that takes a draw call more

// Leaves the new texture bound, which Enlarge needs for its copy.
unsigned MakeTexture(Size size, Wrap wrap) {
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    const GLint edge = wrap == Wrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
    // The shader moves point-filtered samples to the texel's middle, where this gives the texel itself.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
    // The software driver keeps the order that is named here, and is quick only with its window's.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, size.width, size.height, 0, GL_BGRA, GL_UNSIGNED_BYTE, nullptr);
    return texture;
}

// 30 x 20 texels take 32 x 22 on the atlas. Taking and giving back must both count this way.
Size WithGutter(Size size) {
    return {size.width + 2 * Gutter, size.height + 2 * Gutter};
}

// 6 pages lie in 3 rows of 2. An odd count would lose its last page in the division, so Enlarge
// rounds up first.
Size MeasureAtlas(int pages) {
    return {PagesAcross * AtlasSpace::PageSize, pages / PagesAcross * AtlasSpace::PageSize};
}

}  // namespace

GlPictures::GlPictures(std::function<void(const CardPicture&)> beforeWriting)
    : beforeWriting(std::move(beforeWriting)) {
    if (epoxy_gl_version() < 33) throw Error("OpenGL 3.3 is needed to draw");
    glGenFramebuffers(1, &copyBuffer);
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largestSide);
}

GlPictures::~GlPictures() {
    for (const auto& picture : pictures) {
        glDeleteTextures(1, &picture->texture);
        glDeleteFramebuffers(1, &picture->framebuffer);
        // Others may hold the picture for longer than this object lives, and learn here that its
        // texture is gone.
        picture->isLost = true;
    }
    glDeleteTextures(1, &atlas);
    glDeleteFramebuffers(1, &copyBuffer);
}

int GlPictures::CountMostPages() const {
    return largestSide / AtlasSpace::PageSize * PagesAcross;
}

/// Nothing: the atlas is full.
std::optional<AtlasSpace::Place> GlPictures::TakePlace(Size size) {
    // The answer may lie on a page that the atlas doesn't have yet; then it goes back, or it would
    // stay taken.
    const AtlasSpace::Place place = space.Take(WithGutter(size));
    if (place.page < atlasPages) return place;
    space.GiveBack(place, WithGutter(size));
    return std::nullopt;
}

std::shared_ptr<CardPicture> GlPictures::MakeOnAtlas(const Box& area) {
    const Size size = {area.Width(), area.Height()};
    std::optional<AtlasSpace::Place> place = TakePlace(size);
    // Those unused for longest go first. 2 spares what this frame and the last one drew, which may
    // still be waiting to be drawn.
    for (const uint64_t unusedFrames : {60, 2}) {
        if (place) break;
        MakeRoom(unusedFrames);
        place = TakePlace(size);
    }
    const bool isLarge = size.width * size.height >= PixelsWorthATexture;
    if (!place && !(isReserved && isLarge)) {  // takes the software driver half a second
        // 8 pages ask for 8 + 1 + 2 = 11 and get 12, in whole rows. At the card's limit nothing
        // grows, and the next TakePlace fails again.
        Enlarge(atlasPages + 1 + atlasPages / 4);
        place = TakePlace(size);
    }
    if (!place) return MakeAlone(area, Wrap::Clamp);
    // A part that begins at 300 of its picture and lies at 40 on page 0 gets left = 40 + 1 - 300 =
    // -259, so its first texel lands at 41, behind the gutter.
    return pictures.emplace_back(std::make_shared<CardPicture>(CardPicture{
        .area = area,
        .wrap = Wrap::Clamp,
        .place = *place,
        .left = place->page % PagesAcross * AtlasSpace::PageSize + place->left + Gutter - area.left,
        .top = place->page / PagesAcross * AtlasSpace::PageSize + place->top + Gutter - area.top,
        .lastFrame = frame}));
}

/// Pictures that are seen again come back by themselves, from the program's memory.
void GlPictures::MakeRoom(uint64_t unusedFrames) {
    std::erase_if(pictures, [&](const std::shared_ptr<CardPicture>& picture) {
        // In frame 100, with 60 unused frames, a picture last marked in frame 40 goes and one of
        // frame 41 stays.
        if (picture->texture != 0 || picture->lastFrame + unusedFrames > frame) return false;
        Free(*picture);
        picture->isLost = true;
        return true;
    });
}

std::shared_ptr<CardPicture> GlPictures::MakeAlone(const Box& area, Wrap wrap) {
    const Size size = {area.Width(), area.Height()};
    if (size.width > largestSide || size.height > largestSide)
        throw Error("A picture of " + std::to_string(size.width) + " x " + std::to_string(size.height) +
                    " pixels is too large for the graphics card");
    return pictures.emplace_back(
        std::make_shared<CardPicture>(CardPicture{.area = area,
                                                  .wrap = wrap,
                                                  .left = -area.left,
                                                  .top = -area.top,
                                                  .texture = MakeTexture(size, wrap)}));
}

// A part of the atlas can't repeat by itself, so that wrap needs a texture of its own.
std::shared_ptr<CardPicture> GlPictures::Make(const Box& area, Wrap wrap) {
    const Size place = WithGutter({area.Width(), area.Height()});
    const bool fits = place.width <= AtlasSpace::PageSize && place.height <= AtlasSpace::PageSize;
    return fits && wrap == Wrap::Clamp ? MakeOnAtlas(area) : MakeAlone(area, wrap);
}

void GlPictures::Upload(const CardPicture& picture, const Box& area) {
    // Comes first, as it may draw what still waits for the old pixels, and that binds other
    // textures.
    beforeWriting(picture);
    Bind(picture.texture);
    glTexSubImage2D(GL_TEXTURE_2D,
                    0,
                    picture.left + area.left,
                    picture.top + area.top,
                    area.Width(),
                    area.Height(),
                    GL_BGRA,
                    GL_UNSIGNED_BYTE,
                    texels.data());
}

/// With that part of it which lies beside the area.
Box GlPictures::AddGutter(const CardPicture& picture, const Box& area) {
    if (picture.texture != 0) return area;
    const Box& all = picture.area;
    // Only sides at the picture's edge get a gutter. The first 64 rows of a picture 200 high get
    // it above, but not below.
    return {area.left == all.left ? area.left - Gutter : area.left,
            area.top == all.top ? area.top - Gutter : area.top,
            area.right == all.right ? area.right + Gutter : area.right,
            area.bottom == all.bottom ? area.bottom + Gutter : area.bottom};
}

CardPicture* GlPictures::Prepare(Texture& texture) {
    const Size size = texture.size;
    if (size.width == 0 || size.height == 0) return nullptr;

    if (!texture.copy || texture.copy->isLost || texture.copy->wrap != texture.wrap) {
        texture.changed = {0, 0, size.width, size.height};
        texture.copy = Make(texture.changed, texture.wrap);
    }
    if (texture.changed != Box()) WritePixels(*texture.copy, std::exchange(texture.changed, {}), texture);
    return texture.copy.get();
}

CardPicture* GlPictures::Prepare(const Texture& texture, Silhouette& part) {
    if (!part.copy || part.copy->isLost) {
        part.copy = Make(part.visible, Wrap::Clamp);
        WritePixels(*part.copy, part.visible, texture);
    }
    return part.copy.get();
}

void GlPictures::WritePixels(const CardPicture& picture, const Box& area, const Texture& texture) {
    PixelRows rows(texture, area);
    const uint8_t* row = nullptr;
    int rowRead = area.top - 1;
    Write(picture, area, [&](int x, int y, uint8_t* texel) {
        if (std::exchange(rowRead, y) != y) row = rows.Get(y);
        const uint8_t* pixel = row + size_t(x - area.left) * BytesPerTexel;
        const uint8_t alpha = pixel[3];
        // Swaps red and blue for the card. A channel of 200 at alpha 128 becomes (25600 + 127) /
        // 255 = 100.
        for (int i = 0; i < 3; ++i) texel[i] = MultiplyChannels(pixel[2 - i], alpha);
        texel[3] = alpha;
    });
}

void GlPictures::ReserveAtlas(int pages) {
    isReserved = true;
    Enlarge(pages);
}

void GlPictures::Enlarge(int pages) {
    const int wholeRows = (pages + PagesAcross - 1) / PagesAcross * PagesAcross;
    pages = std::min(wholeRows, CountMostPages());
    // Never shrinks, or places that are taken would lie outside.
    if (pages <= atlasPages) return;

    const Size size = GetAtlasSize();
    const GLuint larger = MakeTexture(MeasureAtlas(pages), Wrap::Clamp);
    if (atlas) {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, copyBuffer);
        glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, atlas, 0);
        // The width stays, so the pictures keep their places.
        glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, size.width, size.height);
        glFramebufferTexture2D(
            GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, 0, 0);  // else it would stay
        glDeleteTextures(1, &atlas);
    }
    // Waiting runs know the atlas as 0 and so draw from the new one.
    atlas = larger;
    atlasPages = pages;
}

void GlPictures::FreeUnused() {
    ++frame;
    std::erase_if(pictures, [&](const std::shared_ptr<CardPicture>& picture) {
        if (picture.use_count() > 1) return false;
        Free(*picture);
        return true;
    });
}

void GlPictures::Free(CardPicture& picture) {
    if (picture.texture == 0) space.GiveBack(picture.place, WithGutter(picture.GetSize()));
    glDeleteTextures(1, &picture.texture);
    glDeleteFramebuffers(1, &picture.framebuffer);
}

void GlPictures::Bind(unsigned texture) const {
    glBindTexture(GL_TEXTURE_2D, texture ? texture : atlas);
}

Size GlPictures::GetAtlasSize() const {
    return MeasureAtlas(atlasPages);
}

}  // namespace engine
