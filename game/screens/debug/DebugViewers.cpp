/*
 * Supplies the debug menu with viewers, each a page count and a plain function that draws one
 * page, and with two previews of single records. The remark and balloon viewers share DrawGallery,
 * which lays numbered entries out in a grid, while the pose and atlas viewers draw one character
 * or atlas page at a time. Page counts are taken when a viewer is made, but the contents are
 * looked up again in each drawing. The functions keep no state: the page and its age in frames
 * come from the caller.
 */
#include "game/screens/debug/DebugViewers.h"

#include <algorithm>
#include <functional>

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Mark.h"
#include "game/data/ids/Pose.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/ids/Remark.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/field/hud/NoticePainting.h"
#include "game/windows/WindowDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/images/TextureAtlas.h"
#include "library/graphics/images/TextureAtlasPage.h"

namespace game {

using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;
using vorel::TextureAtlas;

namespace {

struct SampleBalloon {
    Text text;
    vorel::ColorArgb color;
};
// The viewer takes its page count from the size of this array, so a new sample needs no other
// change.
constexpr SampleBalloon SampleBalloons[] = {
    {u"Lovely!", {0, 78, 255}}, {u"Hmm...", Palette::Ink}, {u"So tired", {39, 81, 129}}};

// Three columns of five, 15 entries to a page.
constexpr int GalleryRows = 5, GalleryPage = 3 * GalleryRows;

// Rounds up: 15 entries give 29 / 15 = 1 page, 16 give 30 / 15 = 2, and none give 0.
constexpr int CountGalleryPages(int entries) {
    return (entries + GalleryPage - 1) / GalleryPage;
}

// Pages count from 0 in the code and from 1 on the screen.
Text DescribePage(int page, int count) {
    return FormatNumber(page + 1) + u"/" + FormatNumber(count);
}

/// Column by column.
void DrawGallery(Graphics2D& g, int page, int entries,
                 const std::function<void(int index, int x, int y)>& draw) {
    g.DrawString(DescribePage(page, CountGalleryPages(entries)), 15, 0);
    const int first = page * GalleryPage;
    // The last page stops at `entries`: of 20, page 1 draws 15 to 19. Within a page, i = 7 falls
    // in column 1, row 2, at x 150, y 128.
    for (int i = 0; i < GalleryPage && first + i < entries; ++i)
        draw(first + i, 50 + 100 * (i / GalleryRows), 40 + 44 * (i % GalleryRows));
}

void DrawRemarks(Graphics2D& g, int page, int /*frames*/) {
    // The gallery's indexes serve directly as remark ids, from 0 to `Remark::Count` - 1.
    DrawGallery(g, page, Remark::Count, [&](int remark, int x, int y) {
        DrawLabelFromTable(g, remark, x, y);
        DrawInterfacePicture(g, x, y + 21, InterfacePicture::SampleBubble);
        // The image holds one strip of 80 by 10 for each remark, one below the other: remark 7 is
        // cut out from y 70.
        g.DrawRegion(GetPack(Sheet::Labels).GetImage(0), x - 42, y + 4, {0, remark * 10, 80, 10});
    });
}

// Shows each sample twice, as a label and, 21 lower, in a bubble, so that both ways of drawing can
// be compared.
void DrawBalloons(Graphics2D& g, int page, int /*frames*/) {
    DrawGallery(g, page, std::ssize(SampleBalloons), [&](int index, int x, int y) {
        const auto& [text, color] = SampleBalloons[index];
        DrawLabelText(g, text, x, y, color);
        DrawBubbleText(g, text, x, y + 21, color);
    });
}

void DrawPoses(Graphics2D& g, int page, int frames) {
    constexpr int Facings = 4;
    // The page is the index in the table, which need not equal the id shown below.
    const CharacterDefinition& character = GameContext::Instance().tables.characters[page];
    g.DrawString(u"Character " + FormatNumber(character.id), 15, 10);
    g.DrawString(character.name, 15, 25);

    // Adds the facing to the pose id, so the ids of a pose's four facings must follow one another.
    // At 25 apart, a group that starts at x 20 has its last figure at 95, clear of the group at
    // 120.
    const auto drawAround = [&](int x, int y, int32_t pose, int time) {
        for (int facing = 0; facing < Facings; ++facing)
            DrawCompositeSpriteOf(g, x + 25 * facing, y, pose + facing, time, character);
    };
    drawAround(20, 70, Pose::Stand, frames);
    drawAround(120, 70, Pose::Walk, frames);
    drawAround(20, 105, Pose::Reach, frames);
    drawAround(120, 105, Pose::Cheer, frames);
    // Sitting is shown twice: held at time 0 on the left, and running on the right.
    drawAround(20, 140, Pose::Sit, 0);
    drawAround(120, 140, Pose::Sit, frames);
    drawAround(20, 175, Pose::Consume, frames);
    drawAround(120, 175, Pose::Admire, frames);
}

void DrawChequers(Graphics2D& g, const IntRect& box) {
    constexpr int Side = 8;
    // Squares at the right and bottom edges may reach past a box whose sides aren't multiples of
    // 8.
    const vorel::DrawingGuard clip = ClipTo(g, box);
    FillRectColor(g, box, {240, 240, 240});
    g.SetColor(Palette::White);
    for (int y = 0; y < box.height; y += Side)
        for (int x = y % (2 * Side); x < box.width; x += 2 * Side)
            g.FillRect(box.x + x, box.y + y, Side, Side);
}

Text DescribeUsage(const vorel::TextureAtlasPage::Usage& usage) {
    // The lower bound of 1 keeps an empty page from dividing by zero. The result is cut, not
    // rounded: 2 used of 3 gives 66.
    const auto percent = static_cast<int32_t>(usage.used * 100 / std::max<int64_t>(usage.total, 1));
    const Text line = FormatIntPadded(percent, 3) + u"% used, images " + FormatNumber(usage.placed) + u"/" +
                      FormatNumber(usage.count);
    // Images without a place are mentioned only if there are some: 18 placed of 20 adds "(2 out)".
    return usage.placed < usage.count ? line + u" (" + FormatNumber(usage.count - usage.placed) + u" out)"
                                      : line;
}

void DrawAtlas(Graphics2D& g, int page, int /*frames*/) {
    constexpr int Side = 240;
    const TextureAtlas& atlas = TextureAtlas::Instance();
    // The atlas is asked anew, because the viewer's page count dates from when it was made. With
    // no pages at all, the menu still draws page 0 and ends up here.
    if (page >= atlas.PageCount()) return g.DrawString(u"The atlas has no page", 20, 10);
    g.DrawString(u"Atlas " + DescribePage(page, atlas.PageCount()), 20, 10);
    const vorel::TextureAtlasPage* shown = atlas.GetPage(page);
    if (!shown) return;
    g.DrawString(DescribeUsage(shown->GetUsage()), 90, 10);

    const vorel::Ref<vorel::ImageTexture>& image = shown->GetImage();
    const int width = image->GetWidth(), height = image->GetHeight(), longer = std::max(width, height);
    // The longer side becomes 240 and the other keeps its proportion: 1024 by 512 is shown as 240
    // by 120. Multiplying before dividing matters, as the division of integers would otherwise
    // lose the fraction.
    const IntRect box = {0, 28, width * Side / longer, height * Side / longer};
    // The pattern goes beneath the image, where it shows through transparent parts.
    DrawChequers(g, box);
    g.DrawRegionScaled(image, box.ToFloatRect(), {0, 0, width, height});
}

}  // namespace

DebugViewer MakeRemarkViewer() {
    return {CountGalleryPages(Remark::Count), DrawRemarks};
}

DebugViewer MakeBalloonViewer() {
    return {CountGalleryPages(std::ssize(SampleBalloons)), DrawBalloons};
}

DebugViewer MakePoseViewer() {
    return {GameContext::Instance().tables.characters.GetSize(), DrawPoses};
}

DebugViewer MakeAtlasViewer() {
    return {TextureAtlas::Instance().PageCount(), DrawAtlas};
}

// `notice` is an index in the table of notices. All is placed upwards from `bottom`: in a view 240
// high that is 220, with the frame at 150 to 172 and the sender at 202.
void DrawNoticePreview(Graphics2D& g, int notice) {
    const MasterDataTables& tables = GameContext::Instance().tables;
    const RewardDefinition& definition = tables.notices[notice];
    const int bottom = GetViewSize().y - 20;  // above the buttons
    const vorel::DrawingGuard font = g.PushFontSize(10);
    DrawTitledFrame(g,
                    definition.messageText,
                    Palette::Ink,
                    {5, bottom - 70, 215, 22},
                    {203},
                    vorel::Anchor::VCenter,
                    30);
    DrawImagePartsAt(g, 12, bottom - 68, GetPackEntry(Sheet::Marks, Mark::RewardBox), 0, 50);

    // A negative sender means that the notice names none, so a sample character stands in.
    const CharacterDefinition& sender =
        tables.characters[definition.sender < 0 ? CharacterId::SampleSender : definition.sender];
    DrawPerson(g, 216, bottom - 18, sender, FacingLeft, 0);
}

void DrawHintPreview(Graphics2D& g, int hint) {
    DrawHintBox(g, GameContext::Instance().tables.hints[hint], 15, GetViewSize().y - 60);
}

}  // namespace game
