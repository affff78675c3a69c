/*
 * Follows scene nodes through attaching, drawing, stepping, input and their end by the hooks they
 * call. NotingNode writes its name and a mark for each hook into the fixture's string, and Draw
 * returns what one drawing of the screen's nodes added. Nodes are counted by attachment as well as
 * held by references, so a test can still hold a node that has already been destroyed. The layer
 * test also reads real pixels back.
 */
#include <gtest/gtest.h>

#include <string>
#include <utility>

#include "engine/program/Application.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/screens/SceneNode.h"
#include "library/device/screens/ScreenStack.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/RenderLayer.h"

namespace vorel {
namespace {

/// Notes its hooks behind its name.
class NotingNode : public SceneNode {
public:
    NotingNode(std::string& notes, const Text& name) : SceneNode(name), notes(notes) {}

private:
    void Note(const char* hook) { notes += GetName().ToUtf8() + hook + ' '; }

    void OnAttached() override { Note("+"); }
    void OnDetached() override { Note("-"); }
    void OnDestroyed() override { Note("x"); }
    void OnMoved() override { Note(":moved"); }
    void OnUpdate() override { Note(":step"); }
    void OnDrawBackground(Graphics2D&) override { Note(":back"); }
    void OnDraw(Graphics2D& g, const FloatRect& area) override {
        Note(":draw");
        if (GetLayer()) g.DrawImage(GetLayer()->GetImage(), area.x, area.y);
    }
    void OnRenderLayer(Graphics2D& g, RenderLayer&) override {
        Note(":layer");
        g.FillRectColored(0, 0, 10, 20, ColorArgb(255, 0, 0));
    }
    bool OnKey(int32_t) override { return false; }
    // The sum shows that both coordinates arrive: 1 and 2 give 3.
    std::optional<int32_t> OnPointer(int32_t x, int32_t y) override { return x + y; }

    std::string& notes;
};

class SceneNodeTest : public testing::Test {
protected:
    SceneNodeTest() {
        stack.Push(screen);
        // No test here runs a frame of the stack, so the renderer's frame is opened by hand for
        // drawing and reading pixels.
        renderer.BeginFrame(application.GetWindow().GetSize());
    }
    // Runs before the members are destroyed, so the layers are released while the application and
    // its renderer still exist.
    ~SceneNodeTest() override { RenderLayer::ReleaseAll(); }

    Ref<NotingNode> Make(const Text& name) { return MakeRef<NotingNode>(notes, name); }
    std::string TakeNotes() { return std::exchange(notes, {}); }
    /// The hooks that drawing the screen's nodes calls.
    std::string Draw() {
        notes.clear();
        screen->DrawChildren(*device.BeginScreenDraw());
        return TakeNotes();
    }

    engine::Application application{{.size = {640, 480}}};
    engine::Renderer& renderer = application.GetWindow().GetRenderer();
    DeviceCanvas device;
    std::string notes;
    ScreenStack stack;
    const Ref<LibraryScreen> screen = MakeRef<LibraryScreen>(1);
};

TEST_F(SceneNodeTest, EndsWithItsChildrenWhenNobodyHoldsItAnyMore) {
    SceneNode& parent = *screen->AddChild(Make(u"p"));  // the screen is its only owner
    const Ref<NotingNode> first = parent.AddChild(Make(u"a"));
    parent.AddChild(Make(u"b"));
    const Ref<NotingNode> moved = parent.AddChild(Make(u"c"));
    EXPECT_EQ(parent.FindChild(u"a"), first);
    EXPECT_EQ(first->GetScreen(), screen.get());
    screen->AddChild(moved);
    // A second attachment. It keeps the parent alive when the screen removes it, and the plain
    // reference stays usable until Detach.
    parent.Attach();
    EXPECT_EQ(TakeNotes(), "p+ a+ b+ c+ p+ ");

    screen->RemoveChild(parent);
    EXPECT_EQ(TakeNotes(), "p- ");
    parent.Detach();
    // Children end from the last to the first and before their parent. The moved node is missing
    // here because it now belongs to the screen.
    EXPECT_EQ(TakeNotes(), "p- bx ax px ");
    EXPECT_TRUE(first->IsDestroyed() && !first->GetScreen());
    EXPECT_EQ(screen->GetChildren(), NodeHolder::Nodes{moved});
}

TEST_F(SceneNodeTest, IsPlacedAlsoWhenItCannotBeSeen) {
    const Ref<NotingNode> node = screen->AddChild(Make(u"n")), child = node->AddChild(Make(u"c"));
    EXPECT_EQ(Draw(), "n:back n:moved n:draw c:back c:moved c:draw ");
    // With alpha 0 the node still gets its background and placing hooks but is not drawn, nor are
    // its children; made invisible, it keeps the background hook alone.
    node->alpha = 0;
    EXPECT_EQ(Draw(), "n:back n:moved ");
    node->SetVisible(false);
    EXPECT_EQ(Draw(), "n:back ");
}

TEST_F(SceneNodeTest, MayGoWhileItIsDrawn) {
    // The node goes after its background hook, so no further hook of it may follow, and the walk
    // must still reach its sibling.
    screen->AddChild(Make(u"a"))->drawCallback = [](SceneNode& node, Graphics2D&) {
        node.SetVisible(false);
        node.Destroy();
    };
    screen->AddChild(Make(u"b"));
    EXPECT_EQ(Draw(), "a:back ax b:back b:moved b:draw ");
}

TEST_F(SceneNodeTest, TakesStepsAndInputOnlyWhenInteractive) {
    const Ref<NotingNode> node = screen->AddChild(Make(u"n"));
    // Drawn first, so that the missing step below is due to the node not being interactive and not
    // to its never having been seen.
    Draw();
    node->Update();
    EXPECT_EQ(TakeNotes(), "");
    node->Update(SceneNode::Force::Yes);
    EXPECT_EQ(TakeNotes(), "n:step ");
    // True means that the key goes on unused: OnKey isn't asked yet. Once interactive, the node
    // passes on OnKey's false.
    EXPECT_TRUE(node->HandleKey('a') && !node->HandlePointer(1, 2));
    node->interactive = true;
    EXPECT_TRUE(!node->HandleKey('a') && node->HandlePointer(1, 2) == 3);
}

TEST_F(SceneNodeTest, PaintsItsLayerWhileItsScreenIsOnTop) {
    const Ref<NotingNode> node = Make(u"n");
    node->SetPositionAndSize({100, 50, 20, 20});
    node->layerClearColor = ColorArgb(0, 0, 255);
    node->SetLayerSettings({.enabled = true});
    EXPECT_EQ(node->GetLayer(), nullptr) << "not attached";
    screen->AddChild(node);
    const auto paints = [&] {
        notes.clear();
        RenderLayer::RenderAll();
        return notes == "n:layer ";
    };
    EXPECT_FALSE(paints()) << "never drawn";

    EXPECT_EQ(Draw(), "n:back n:moved n:layer n:draw ");
    uint8_t pixels[20][4];
    renderer.ReadPixels(nullptr, {100, 60, 120, 61}, {pixels[0], sizeof pixels});
    // The row covers x 100 to 120 on the screen. The hook fills the left ten pixels red, so pixel
    // 5 is red and pixel 15 shows the blue clear colour.
    EXPECT_EQ(std::pair(int{pixels[5][0]}, int{pixels[15][2]}), std::pair(255, 255)) << "red, then blue";
    EXPECT_TRUE(paints());

    stack.PostOpen(MakeRef<LibraryScreen>(2));
    EXPECT_FALSE(paints());
    // Below another screen the layer keeps its old image; marking it dirty gets it painted in
    // spite of that.
    node->MarkLayerDirty();
    EXPECT_TRUE(paints());
    node->layerEnabled = false;
    node->SetLayerBlurred(true);
    EXPECT_FALSE(paints());
    node->SetLayerBlurred(false);
    EXPECT_TRUE(paints()) << "sharp again";

    node->Detach();
    EXPECT_EQ(node->GetLayer(), nullptr);
}

TEST_F(SceneNodeTest, HearsNothingMoreOnceItHasEndedItself) {
    const Ref<NotingNode> node = Make(u"a");
    node->interactive = true;
    node->updateCallback = [](SceneNode& self) { self.Detach(); };
    screen->AddChild(node, NodeMode::Drawn, 0);
    const std::string hooks = Draw();
    // What comes before the end is left open, but nothing may follow it. The test's own reference
    // keeps the object in memory meanwhile.
    EXPECT_TRUE(hooks.ends_with("ax ")) << hooks;
}

}  // namespace
}  // namespace vorel
