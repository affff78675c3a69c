#include <gtest/gtest.h>

#include <string>

#include "engine/files/Files.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/animation/KeyframeData.h"
#include "library/storage/files/ResourcePack.h"
#include "tests/TemporaryFolder.h"
#include "tools/painter/MapPacks.h"
#include "tools/painter/art/ObjectArt.h"

using namespace painter;
using enum game::ObjectKind;
using enum game::ObjectFlag;
using engine::Files;
using vorel::AnimationPart;
using vorel::ResourcePack;

namespace {

using Flags = std::vector<game::ObjectFlag>;

constexpr const char* Kiosk = R"(model thing
  box 9 3 5
  point place at 0 18 0 turn 180
  point approach at 0 32 0
)";

/// What every pack of the map needs.
constexpr const char* FixedModels = R"(model bead
  ball 2
model wall
model basement-wall
model platform-end
model basement-platform-end
model booking-hall-wall
model gate-railing
model scaffold
model lift-doors
model held-cup
  bead
model held-parcel
  bead
model held-camera
  bead
)";

ObjectOrder Object(game::ObjectKind kind, const Flags& flags, int32_t size, int32_t id = 112,
                   const char* model = "thing") {
    ObjectOrder order{{id, model, "a.table:7"}, {.kind = kind}};
    for (const game::ObjectFlag flag : flags) order.Add(flag);
    order.width = order.depth = size;
    order.userSlots = 1;
    return order;
}

ObjectOrder Shop(int32_t size, Flags flags = {}) {
    flags.insert(flags.end(), {IsObject, InBuildMenu, HasRatings});
    return Object(Facility, flags, size);
}

ObjectOrder Washroom() {
    ObjectOrder order = Shop(2);
    order.hasPlaceForEachGender = true;
    return order;
}

/// Of the tracks from `first` on: x,y and the facing.
std::string MarkersAt(const Artwork& artwork, size_t time, size_t first = 1) {
    std::string text;
    for (size_t track = first; track < artwork.picture.size(); ++track) {
        const AnimationPart& part = artwork.picture[track].at(time);
        text += (text.empty() ? "" : " ") + std::to_string(part.x) + "," + std::to_string(part.y);
        if (part.sourceX != 0) text += ">" + std::to_string(part.sourceX);
    }
    return text;
}

class PainterTest : public testing::Test {
protected:
    void Write(const std::string& name, std::string_view text) {
        Files::Write(sources / name, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    }
    Artwork Paint(std::string_view models, const ObjectOrder& order) {
        Write("models/a.model", models);
        return Studio(sources.Path(), cache).Paint({CommissionObject(order)})[0];
    }

    const TemporaryFolder sources, cacheFolder;
    const BuildCache cache{cacheFolder.Path()};
};

}  // namespace

TEST_F(PainterTest, TurnsPlacesAndApproachPointsWithThePicture) {
    const Artwork shop = Paint(Kiosk, Shop(2, {TwoFacings}));
    EXPECT_EQ(MarkersAt(shop, 2), "15,8 3,13");
    EXPECT_EQ(MarkersAt(shop, 1), "45,8>3 57,13");
    EXPECT_EQ(MarkersAt(shop, 0), MarkersAt(shop, 2));
    EXPECT_EQ(shop.images.size(), 2u);

    const Artwork stall =
        Paint("model thing\n  ball 2\n  point place\n  point approach at 0 14.4 0", Shop(1));
    const char* expected[] = {"30,15 42,9", "30,15>1 42,21", "30,15>2 18,21", "30,15>3 18,9"};
    for (size_t rotation = 0; rotation < 4; ++rotation)
        EXPECT_EQ(MarkersAt(stall, rotation), expected[rotation]);
}

TEST_F(PainterTest, GivesWhatWindowsShowOneEvenSize) {
    const Artwork artwork = Paint("model thing\n  box 9 2 3\n  tube 2 12 at 0 -9 0",
                                  Object(Facility, {IsObject, InBuildMenu}, 1));
    const AnimationPart &first = artwork.picture[0][0], &shown = artwork.picture[0][2];
    EXPECT_EQ(first.GetSource(), shown.GetSource());
    EXPECT_EQ(shown.width % 2 + shown.height % 2, 0);
    EXPECT_NE(first.y, shown.y);
}

TEST_F(PainterTest, CutsAnEscalatorIntoItsEndsAndMarksTheLanes) {
    const Artwork artwork = Paint(R"(model thing
  ball 2 at 0 40 4
  layer right
    ball 2 at 0 -40 90
  point up at -14.4 46.8 0
  point down at 14.4 46.8 0
  point up at -14.4 -46.8 90
  point down at 14.4 -46.8 90)",
                                  Object(Stairs, {IsObject, InBuildMenu, Escalator}, 2));
    const char* lanes[] = {"66,-6 42,-18",
                           "18,6 -6,-6",
                           "42,18 66,6",
                           "24,-3 48,-15",
                           "-6,6 18,18",
                           "12,-15 36,-3",
                           "18,-18 -6,-6",
                           "66,-6 42,6"};
    for (size_t time = 0; time < 8; ++time) EXPECT_EQ(MarkersAt(artwork, time, 6), lanes[time]) << time;

    // The right balustrade is the near one when the foot is on side 2, and the far one on side 1.
    const auto shows = [&](size_t track, size_t time) { return artwork.picture[track][time].kind >= 0; };
    EXPECT_TRUE(shows(0, 4) && !shows(5, 4));
    EXPECT_TRUE(shows(5, 5) && !shows(0, 5));
    EXPECT_TRUE(shows(0, 3) && !shows(5, 3));
}

TEST_F(PainterTest, PutsHazeBeforeTheModelThatAsksForIt) {
    Write("map-palette.css", ".felt { fill: #102030 }");
    const auto getRed = [&](const std::string& firstLines) {
        const Artwork artwork =
            Paint("model part\n  haze 0.5\n  ball 2 felt\nmodel thing\n" + firstLines + "  box 12 12 12 felt",
                  Object(Facility, {IsObject}, 1));
        const Picture picture = Picture::FromPng(artwork.images.at(0).In(0));
        return picture.At(picture.width / 2, picture.height / 2).color.x;
    };
    const float clear = getRed("");
    EXPECT_GT(getRed("  haze 0.5\n"), clear + 0.2f);
    EXPECT_EQ(getRed("  ball 2 felt\n  part\n"), clear) << "the haze of one of its parts";
}

TEST_F(PainterTest, RefusesWhatTheGameCouldNotUse) {
    const struct {
        const char* body;
        ObjectOrder order;
        const char* complaint;
    } cases[] = {
        {"  tube 2 56",
         Object(Facility, {IsObject, InBuildMenu}, 1),
         "a.model:1: thing leaves its box by 7 at the top"},
        {"  ball 2", Shop(1), "a.model:1: thing is used by passengers: give it 1 \"point place\""},
        {"  point place\n  point approach",
         Object(Gate, {IsObject, FixedFacing}, 1),
         "give it 2 \"point approach\""},
        {"  point place\n  point approach", Washroom(), "give it 2 \"point place\""},
        {"  ball 2 at 0 40 0", Object(Stairs, {IsObject, InBuildMenu, Escalator}, 2), "needs a \"point up\""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.complaint);
        try {
            Paint("model thing\n" + std::string(c.body), c.order);
            ADD_FAILURE() << "accepted";
        } catch (const vorel::FormatError& error) {
            EXPECT_NE(std::string(error.what()).find(c.complaint), std::string::npos) << error.what();
            EXPECT_TRUE(std::string(error.what()).ends_with("used by a.table:7")) << error.what();
        }
    }
}

TEST_F(PainterTest, PaintsAgainOnlyWhatAChangeTouches) {
    const auto isPainted = [&] {
        bool painted = false;
        const auto paint = [&](Easel& easel) {
            painted = true;
            return Artwork{{Image::Of(easel.Paint({}, {}).day)}};
        };
        Studio(sources.Path(), cache).Paint({{{0, "thing", "a.table:7"}, "test", paint}});
        return painted;
    };
    const std::string thing = "model thing hat=bowler\n  hat-$hat\n";
    Write("map-palette.css", ".felt { fill: #102030 }");
    Write("models/a.model", thing + "model hat-bowler\n  ball 2 felt-light");
    EXPECT_TRUE(isPainted());

    Write("map-palette.css", ".felt { fill: #102030 }\n.straw { fill: #ffee00 }");
    Write("models/a.model",
          "model other\n  ball 3\n" + thing + "model hat-bowler\n  ball 2 felt-light  # a remark");
    EXPECT_FALSE(isPainted());

    Write("models/a.model", thing + "model hat-bowler\n  ball 3 felt-light");
    EXPECT_TRUE(isPainted());
    Write("map-palette.css", ".felt { fill: #102031 }");
    EXPECT_TRUE(isPainted());
    EXPECT_FALSE(isPainted());

    for (const auto& name : Files::List(cacheFolder.Path())) {
        std::vector<uint8_t> damaged = *Files::Read(cacheFolder / name);
        damaged[0] ^= 1;
        Files::Write(cacheFolder / name, damaged);
    }
    EXPECT_TRUE(isPainted());
}

TEST(DigestOfCode, CountsTheHeadersOfTheGameThatAreIncluded) {
    const TemporaryFolder project;
    const auto write = [&](const std::string& name, std::string_view text) {
        Files::Write(project / name, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    };
    write("content/palette.css", "");
    write("tools/painter/a.cpp", "#include <map>\n\n#include \"game/Kind.h\"\n#include \"tools/Other.h\"\n");
    write("game/Kind.h", "#include \"game/Code.h\"\n");
    write("game/Code.h", "#include \"game/Kind.h\"\n");

    const struct {
        const char* file;
        bool counts;
    } cases[] = {{"tools/painter/a.h", true},
                 {"game/Code.h", true},
                 {"game/Kind.h", true},
                 {"game/Window.h", false},
                 {"tools/Other.h", false}};
    for (const auto& c : cases) {
        const Digest before = DigestOfCode(project / "content", {"painter/"});
        write(c.file, "enum Kind {};\n");
        EXPECT_EQ(DigestOfCode(project / "content", {"painter/"}) != before, c.counts) << c.file;
    }
}

TEST_F(PainterTest, MakesPacksThatAgreeWithWhatItAnswers) {
    Write("models/fixed.model", FixedModels);
    Write("models/a.model", R"(model bush
  frames 2 3
  ball 4+2*($season=3)+6*$frame
model bulb
  ball 3 glow
model wagon
  ball 3 at 40*$cab 0 9
  point door at 21.6 14.5 12 mirror mirror-y)");
    Studio studio(sources.Path(), cache);
    MapPacks packs(studio);
    MapOrders orders;
    orders.objects = {Object(Ground, {}, 1, 1, "bush"),
                      Object(Ground, {IsObject, FixedFacing}, 1, 112, "bulb"),
                      Object(Stairs, {IsObject}, 2, 113)};
    orders.characters = {{5, "bead", "a.table:8"}};
    orders.cars = {{0, "wagon", "a.table:9"}};
    const MapPictures pictures = packs.Paint(orders);

    EXPECT_EQ(pictures.objects.at(1).glowAnimation, -1);
    EXPECT_EQ(pictures.objects.at(112).glowAnimation, 403);
    EXPECT_EQ(pictures.objects.at(113).animation, 112);
    EXPECT_EQ(pictures.characters.at(5).image, 1);
    EXPECT_EQ(pictures.cars.at(0).litImage, -1);
    using Doors = std::vector<std::array<int32_t, 2>>;
    for (const Doors& doors : pictures.cars.at(0).doorLayouts)
        EXPECT_EQ(doors, (Doors{{-60, -30}, {-24, -12}}));

    const auto open = [&](const char* name) {
        return ResourcePack::OpenFromBytes(packs.Packs().at(name).ToBytes());
    };
    const ResourcePack spring = open("objects"), summer = open("objects-summer"),
                       winter = open("objects-winter");
    const auto isAsInSpring = [&](const ResourcePack& pack, const vorel::Text& entry) {
        return std::ranges::equal(pack.ReadBytes(entry).Span(), spring.ReadBytes(entry).Span());
    };
    EXPECT_TRUE(isAsInSpring(winter, u"animations.txt") && isAsInSpring(winter, u"1.animation"));
    EXPECT_FALSE(summer.Exists(u"0.png")) << "the bush is as in spring";
    ASSERT_TRUE(winter.Exists(u"0.png"));
    EXPECT_FALSE(isAsInSpring(winter, u"0.png"));
    EXPECT_TRUE(spring.Exists(u"2.png") && !winter.Exists(u"2.png")) << "the bulb has no seasons";

    const vorel::KeyframeData bush(*spring.OpenEntryStream(u"1.animation"));
    EXPECT_EQ(bush.GetPeriod(), 6);
    EXPECT_EQ(bush.GetFrameBounds(2), bush.GetFrameBounds(0));
    EXPECT_NE(bush.GetFrameBounds(3), bush.GetFrameBounds(2));
    EXPECT_EQ(vorel::KeyframeData(*spring.OpenEntryStream(u"403.animation")).GetPeriod(), 4);
}
