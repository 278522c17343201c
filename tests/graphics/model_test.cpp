/*
 * Builds small models in memory, turns them into MDS files and checks what the loader and the
 * drawing code make of them. Row or a hand-made mesh goes through MakeModel into LoadMDSFile; the
 * tests then read the loaded frames, their attributes, the batches in vuData or the words added to
 * the VIF1 packet. They share the globals VisualData, TexManager and mgRenderInfo as well as the
 * packet, so the fixture sets the graphics up before each test. Each drawing is preceded by
 * MGBeginFrame.
 */
#include <gtest/gtest.h>

#include "disc/model_writer.h"
#include "graphics/mds_file.h"
#include "graphics/memory_layout.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/visual.h"
#include "support/vu_batches.h"

namespace {

// A row of corners, each with a vertex of its own.
ModelMesh Row(int corners, bool isStrip, bool isColoured) {
    ModelMesh mesh;
    mesh.materials = {{"skin"}};
    mesh.groups = {{isStrip, 0, {}}};
    for (int i = 0; i < corners; i++) {
        const float x = static_cast<float>(i);
        // The x of a position equals the corner's number, so a batch's first position tells which
        // corner it starts with. Corner 3 lies at (3, 9, -3).
        mesh.positions.push_back({x, x * x, -x, 1});
        mesh.normals.push_back({0, 1, x, 0});
        mesh.texCoords.push_back({x / 10, x / 20, 1, 0});
        if (isColoured) mesh.colors.push_back({1, x / 100, 0, 1});
        // Position, normal, texture coordinate and colour share the index i. The colour index is
        // set even when the mesh has no colours.
        mesh.groups[0].corners.push_back({i, i, i, i});
    }
    return mesh;
}

CFrameVu1* Load(const ModelMesh& mesh, int flags = 0) {
    // The file's bytes are a temporary that is gone when this returns, so whatever a test uses
    // afterwards has to live in VisualData or in the model itself.
    return LoadMDSFile(MakeModel({{.name = "root", .mesh = mesh}}), VisualData, flags);
}

// Takes a snapshot with memory of its own, so that later changes to the source can't alter what a
// test compares with.
std::vector<std::byte> Copy(ConstBytes bytes) { return {bytes.begin(), bytes.end()}; }

class Model : public testing::Test {
protected:
    void SetUp() override {
        MGInit();
        BufferAllClear();
        TexManager.Initialize(kVramTop);
    }
};

}  // namespace

// A batch holds at most 54 corners, or 33 with colours. A strip repeats the last two corners of a
// batch at the start of the next one, because the triangle across the cut needs them. 55 corners
// thus become 54 and 3: the second batch starts at corner 52. A list is cut between triangles, and
// corners that don't complete one are dropped: 50 give 48. Two corners make no triangle and no
// batch.
TEST_F(Model, BatchesFitTheVectorUnit) {
    const struct {
        int corners;
        bool isStrip, isColoured;
        std::vector<int> batches;
    } cases[] = {
        {3, true, false, {3}},       {54, true, false, {54}},
        {55, true, false, {54, 3}},  {100, true, false, {54, 48}},
        {60, false, false, {54, 6}}, {50, false, false, {48}},
        {33, true, true, {33}},      {100, true, true, {33, 33, 33, 7}},
        {60, false, true, {33, 27}}, {2, true, false, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.corners << (c.isStrip ? " strip" : " list") << c.isColoured);
        CFrameVu1* model = Load(Row(c.corners, c.isStrip, c.isColoured));
        std::vector<int> counts;
        int first = 0;
        for (const StreamBatch& batch : Batches(model->visual->vuData)) {
            counts.push_back(batch.info.count);
            // Works because Row stores the corner's number as x.
            EXPECT_EQ(batch.positions[0].x, static_cast<float>(first));
            EXPECT_EQ(batch.info.colours, c.isColoured ? kBatchColours : 0);
            // The first corner expected in the next batch. For the coloured strip of 100 it runs
            // 0, 31, 62, 93, which leaves 7 corners for the last batch.
            first += batch.info.count - (c.isStrip ? 2 : 0);
        }
        EXPECT_EQ(counts, c.batches);
    }
}

TEST_F(Model, RemakingTakesOverChangesOnly) {
    for (const bool isColoured : {false, true}) {
        // RemakeData runs after the file's bytes are gone, so the visual needs a copy of the
        // source data to read and to change.
        CFrameVu1* model = Load(Row(100, true, isColoured), kVisualOwnCopy);
        CVisualVu1* visual = model->visual;
        const auto before = Copy(visual->vuData);
        visual->RemakeData();
        // Remaking from unchanged data must give the same bytes, which shows that it doesn't lose
        // or reorder anything that loading wrote.
        EXPECT_EQ(Copy(visual->vuData), before);

        const Vector old = visual->GetMDTDataAddress()->Vertex(0);
        visual->GetMDTDataAddress()->SetVertex(0, {7, 8, 9, 1});
        visual->RemakeData();
        EXPECT_EQ(Batches(visual->vuData)[0].positions[0], (Vector{7, 8, 9, 1}));
        // Putting the old vertex back must restore the bytes exactly. A difference here would mean
        // that the remake in between had touched more than that vertex.
        visual->GetMDTDataAddress()->SetVertex(0, old);
        visual->RemakeData();
        EXPECT_EQ(Copy(visual->vuData), before);
    }
}

TEST_F(Model, BadCornersTakeOnlyTheirTrianglesAlong) {
    ModelMesh list = Row(12, false, false);
    // Twelve positions have the indices 0 to 11, so 12 is the first one past the end. Corner 4
    // belongs to the second triangle, corners 3 to 5. The first triangle stays as a batch of 3,
    // the last two as a batch of 6.
    list.groups[0].corners[4].position = 12;
    ModelMesh strip = Row(12, true, false);
    // In a strip the triangles that use corner 5 go, which splits it into corners 0 to 4 and 6 to
    // 11. Hence the batches of 5 and 6.
    strip.groups[0].corners[5].normal = -1;
    const auto listBatches = Batches(Load(list)->visual->vuData);
    ASSERT_EQ(listBatches.size(), 2u);
    EXPECT_EQ(listBatches[0].info.count, 3);
    EXPECT_EQ(listBatches[1].info.count, 6);
    const auto stripBatches = Batches(Load(strip)->visual->vuData);
    ASSERT_EQ(stripBatches.size(), 2u);
    EXPECT_EQ(stripBatches[0].info.count, 5);
    EXPECT_EQ(stripBatches[1].info.count, 6);
}

// Whatever a damaged file says, loading and drawing it touches nothing outside (the sanitizers watch) and ends.
TEST_F(Model, SurvivesDamage) {
    const ByteVector file = MakeModel({{.name = "root", .mesh = Row(20, true, true)},
                                       {.name = "arm__A", .parent = 0, .mesh = Row(9, false, false)},
                                       {.name = "hand__B", .parent = 1, .mesh = Row(12, false, false)}});
    // A fixed seed makes the rounds the same on each run, so that a failure can be repeated.
    uint32_t random = 1;
    // Gives a number from 0 to n - 1, and n must not be 0. The division takes the upper 16 bits,
    // since the low bits of such a generator repeat after a few steps.
    const auto below = [&](size_t n) { return (random = random * 1664525 + 1013904223) / 65536 % n; };
    int loaded = 0;
    for (int round = 0; round < 3000; round++) {
        // Makes room for this round's model. Without it the models of 3000 rounds would pile up in
        // the buffer.
        VisualData.Clear();
        ByteVector damaged = file;
        // One round in five cuts the file short, possibly down to nothing.
        if (round % 5 == 0) damaged.resize(below(damaged.size()));
        // Starting at 0 to 3 and ending at 4 gives one to four overwritten words. The size is
        // tested because a file cut below 4 bytes has no whole word, and below(0) would divide by
        // zero.
        for (size_t i = below(4); i < 4 && damaged.size() >= 4; i++) {
            // Whole words are hit, so that a count, an offset or an index is replaced entirely.
            // The highest offset still leaves 4 bytes to write.
            const size_t at = below(damaged.size() / 4) * 4;
            // Zero, -1, the largest and the smallest signed number, and a single random bit:
            // values at which sums and comparisons of sizes tend to overflow or change sign.
            const uint32_t values[] = {0, 0xFFFFFFFF, 0x7FFFFFFF, 0x80000000, 1u << below(32)};
            std::memcpy(&damaged[at], &values[below(5)], 4);
        }
        // Exactly as much memory as the file has, so that a byte too far shows.
        const std::vector<std::byte> exact(damaged);
        // The flags repeat after 4 rounds and the cutting after 5, so within 20 rounds each set of
        // flags meets both cut and uncut files.
        constexpr int kFlags[] = {0, kVisualOwnCopy, kVisualOwnCopy | kVisualShadow, kVisualShadow};
        CFrameVu1* model = LoadMDSFile(exact, VisualData, kFlags[round % 4]);
        // The result doesn't matter here; the call just has to come back without reading outside
        // the bytes.
        LoadCollisionFile(exact);
        // Refusing a damaged file is a proper outcome. The count at the end makes sure that this
        // doesn't happen too often.
        if (!model) continue;
        loaded++;
        // The copy is made before either of the two is drawn.
        for (CFrameVu1* frame : {model, CopyFrameVu1(model, VisualData)}) {
            MGBeginFrame();
            // Asks for the data to be remade during drawing, which takes the damaged source data
            // through that path too. A frame without a visual has nothing to remake.
            frame->attr.remake = frame->visual != nullptr;
            frame->DrawVu1(GetVif1Packet(), &mgRenderInfo);
        }
    }
    // Keeps the test from passing merely because the loader turns nearly everything down.
    EXPECT_GT(loaded, 2000);
}

// Letters count after a double underscore, in either case: body_VZ changes nothing, body__VZ does.
// An A takes the letters after it as its own. FF gives alphaRef 255, 1g gives 16 and PP a blend of
// 1, while the Z in a__AZ is used up and leaves zWrite alone. In a__APPZ the Z comes after the
// pair and clears it.
TEST_F(Model, LettersOfNamesSetAttributes) {
    const struct {
        const char* name;
        void (*change)(CFrameAttr&);
    } cases[] = {
        {"body", [](CFrameAttr&) {}},
        {"body_VZ", [](CFrameAttr&) {}},
        {"body__VZ", [](CFrameAttr& a) { a.drawState = 2, a.zWrite = 0; }},
        {"wing__BA8Z", [](CFrameAttr& a) { a.billboard = 3, a.zWrite = 0; }},
        {"sign__by", [](CFrameAttr& a) { a.billboard = 2; }},
        {"a__otmsn",
         [](CFrameAttr& a) { a.depthAlways = a.ambientOnly = a.vuFlag = 1, a.eyeLighting = 1, a.scissorOn = 0; }},
        {"a__C", [](CFrameAttr& a) { a.constColor = 1; }},
        {"a__AFF", [](CFrameAttr& a) { a.alphaRef = 255; }},
        {"a__a1gO", [](CFrameAttr& a) { a.alphaRef = 16, a.depthAlways = 1; }},
        {"a__APPZ", [](CFrameAttr& a) { a.blend = 1, a.zWrite = 0; }},
        {"a__Ann", [](CFrameAttr& a) { a.blend = -1; }},
        {"a__ZB", [](CFrameAttr& a) { a.zWrite = 0; }},
        {"a__AZ", [](CFrameAttr&) {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        CFrameAttr expected;
        // Loaded frames start with these two values. They are set before the case's change,
        // because a__otmsn switches scissorOn off again.
        expected.scissorOn = 1;
        expected.scissorDepth = 150;
        c.change(expected);
        const CFrameAttr& attr = LoadMDSFile(MakeModel({{.name = c.name}}))->attr;
        EXPECT_EQ(attr.drawState, expected.drawState);
        EXPECT_EQ(attr.scissorOn, expected.scissorOn);
        EXPECT_EQ(attr.scissorDepth, expected.scissorDepth);
        EXPECT_EQ(attr.vuFlag, expected.vuFlag);
        EXPECT_EQ(attr.constColor, expected.constColor);
        EXPECT_EQ(attr.ambientOnly, expected.ambientOnly);
        EXPECT_EQ(attr.alphaRef, expected.alphaRef);
        EXPECT_EQ(attr.blend, expected.blend);
        EXPECT_EQ(attr.zWrite, expected.zWrite);
        EXPECT_EQ(attr.depthAlways, expected.depthAlways);
        EXPECT_EQ(attr.eyeLighting, expected.eyeLighting);
        EXPECT_EQ(attr.billboard, expected.billboard);
    }
}

TEST_F(Model, NodesBecomeATree) {
    const ModelMesh mesh = Row(9, false, false);
    // A parent is the index of a node in this list. The last two are wrong on purpose: node 4
    // names itself, and 99 doesn't exist.
    const ByteVector file = MakeModel({{.name = "root", .mesh = mesh},
                                       {.name = "func_light", .parent = 0},
                                       {.name = "arm", .parent = 0, .mesh = mesh},
                                       {.name = "hand", .parent = 2, .mesh = mesh},
                                       {.name = "self", .parent = 4},
                                       {.name = "lost", .parent = 99}});
    CFrameVu1* model = LoadMDSFile(file);
    // Root, arm and hand. The func_light node isn't counted and loses its name, and the two with
    // impossible parents stand alone.
    EXPECT_EQ(model->GetFrameNum(), 3);
    EXPECT_EQ(model->SearchFrame("hand"), &model[3]);
    EXPECT_EQ(model[1].name[0], 0);
    EXPECT_EQ(model[4].parent, nullptr);
    EXPECT_EQ(model[5].parent, nullptr);

    CFrameVu1* copy = CopyFrameVu1(model, VisualData);
    EXPECT_EQ(copy->GetFrameNum(), 3);
    auto* hand = static_cast<CFrameVu1*>(copy->SearchFrame("hand"));
    EXPECT_NE(hand, &model[3]);
    // A copy has frames of its own but shares the visual, so changing the visual's data shows in
    // both.
    EXPECT_EQ(hand->visual, model[3].visual);
    // The parent has to be found through the copy's own links, so the tree is rebuilt and not just
    // the single frame.
    EXPECT_STREQ(hand->parent->name, "arm");

    EXPECT_EQ(LoadMDSFile({}), nullptr);
    EXPECT_EQ(LoadMDSFile(MakeModel({})), nullptr);
}

// Packs often load a model before its pictures.
TEST_F(Model, FindsItsTextureLater) {
    CFrameVu1* model = Load(Row(9, false, false));
    // Reads the value from the batch data anew on each call, so that it shows what drawing has
    // written there.
    const auto tex0 = [&] { return Reader(model->visual->vuData).U64(2 * kUnitSize); };
    // Texture 0 stands in as long as no texture called skin is known.
    EXPECT_EQ(tex0(), TexManager.GetTexture(0)->tex0);

    TexManager.BeginEnterTextureBlock(1);
    alignas(16) static const std::byte pixels[64 * 32 * 4] = {};
    TexManager.EnterTexture(1, "skin", {.width = 64, .height = 32, .bytesPerPixel = 4, .level = {pixels}});
    TexManager.EndEnterTextureBlock(1);
    MGBeginFrame();
    model->attr.cull = 0;
    model->DrawVu1(GetVif1Packet(), &mgRenderInfo);
    EXPECT_EQ(tex0(), TexManager.GetTexture("skin", 1)->tex0);
    // Without this check a search for skin that ended at texture 0 would satisfy the line above.
    EXPECT_NE(tex0(), TexManager.GetTexture(0)->tex0);
}

static ptrdiff_t WordsToDraw(CFrame* frame) {
    MGBeginFrame();
    // Taken after MGBeginFrame, so that what beginning a frame does to the packet isn't counted.
    // The pointers are to 32-bit words, so the difference is in words.
    const uint32_t* before = GetVif1Packet()->pCurrent;
    MGDraw(frame);
    return GetVif1Packet()->pCurrent - before;
}

// A mesh outside the view costs the list nothing; its children are drawn all the same.
TEST_F(Model, OnlyWhatIsInViewIsSent) {
    ModelMesh ball;  // 10 units across
    ball.positions = {{-5, -5, -5, 1}, {5, 5, 5, 1}, {5, -5, 5, 1}};
    ball.normals = {{0, 1, 0, 0}};
    ball.materials = {{""}};
    ball.groups = {{false, 0, {{0, 0}, {1, 0}, {2, 0}}}};
    const ByteVector file = MakeModel({{.name = "a", .mesh = ball}, {.name = "b", .parent = 0, .mesh = ball}});
    CFrameVu1* model = LoadMDSFile(file);
    CFrame& child = model[1];
    MGSetRenderInfo(640, 10, 1000);  // at depth 100 the screen is 100 wide and, in lines of a field, 75 high
    MGSetViewMatrix(kUnitMatrix);
    // Half the view is 320 * 100 / 640 = 50 wide at depth 100. A ball at x = 54 starts at 49 and
    // is still seen; one at 60 starts at 55 and isn't. The ball at depth 10 reaches from 5 to 15,
    // across the near plane, and is sent with eyeOutside at 0. Changed data is sent even from
    // outside the view.
    const struct {
        const char* what;
        Vector place;
        int remake;
        bool isSent, eyeOutside;
    } cases[] = {
        {"in the middle", {0, 0, 100, 0}, 0, true, true},
        {"over the edge", {54, 0, 100, 0}, 0, true, true},
        {"right of the view", {60, 0, 100, 0}, 0, false, false},
        {"above the view", {0, -50, 100, 0}, 0, false, false},
        {"behind the eye", {0, 0, -20, 0}, 0, false, false},
        {"through the near plane", {0, 0, 10, 0}, 0, true, false},
        {"outside, but its data has changed", {60, 0, 100, 0}, 1, true, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        model->SetPosition(c.place);
        // The child is left out here, as its words would hide whether the parent itself was sent.
        model->attr.drawState = kFrameOn | kFrameNoChildren;
        model->attr.remake = static_cast<uint8_t>(c.remake);
        EXPECT_EQ(WordsToDraw(model) > 0, c.isSent);
        // A model that isn't sent leaves 0 here, even right after one that set it.
        EXPECT_EQ(mgRenderInfo.eyeOutside, c.eyeOutside);
    }
    // The child stays in view when its parent leaves it.
    model->SetPosition(60, 0, 100);
    model->attr.drawState = kFrameOn;
    // The place is relative to the parent's, so the child stands at 60 - 60 = 0, in the middle of
    // the view.
    child.SetPosition(-60, 0, 0);
    EXPECT_GT(WordsToDraw(model), 0);
}
