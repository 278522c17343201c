/*
 * Builds trees of frames from model and collision files. NodeList reads the node table that both
 * kinds share and gives each frame its name, matrix and parent; the loaders then add a visual or a
 * collision mesh. Model frames also take drawing attributes from letters in their names, through
 * SetFrameAttr. Frames come from the caller's arena in one array in node order, since the files
 * name parents by node number, while CopyFrameVu1 takes them one at a time.
 */
#include "graphics/mds_file.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstring>

#include "core/numbers.h"
#include "graphics/collision.h"
#include "graphics/mesh_view.h"
#include "graphics/visual.h"

// Reads hexadecimal digits in either case: "80" gives 8 * 16 + 0 = 128. Any other character counts
// as the digit 0, so "1G" gives 16, and of more than eight digits only the last eight matter.
int htoi(const char* text) {
    int value = 0;
    for (; *text; text++) {
        const int c = std::toupper(static_cast<unsigned char>(*text));
        const int digit = c >= '0' && c <= '9' ? c - '0' : c >= 'A' && c <= 'F' ? c - 'A' + 10 : 0;
        value = static_cast<int>(static_cast<uint32_t>(value) << 4) + digit;
    }
    return value;
}

// Names.

static char UpperCase(char c) { return static_cast<char>(std::toupper(static_cast<unsigned char>(c))); }

// PP and NN choose adding and subtracting in SetStates; any other pair is a hexadecimal alpha
// reference.
static void SetAlphaAttr(CFrameAttr& attr, char first, char second) {
    const char code[3] = {UpperCase(first), UpperCase(second), 0};
    if (std::strcmp(code, "PP") == 0) {
        attr.blend = 1;
    } else if (std::strcmp(code, "NN") == 0) {
        attr.blend = -1;
    } else {
        attr.alphaRef = static_cast<int16_t>(htoi(code));
    }
}

// Letters count from the first double underscore on: "wall__ZA80" turns depth writes off and sets
// alphaRef to 128. Unknown letters are ignored. With `all` set, the frames below are treated by
// their own names.
void SetFrameAttr(CFrame* frame, int all) {
    CFrameAttr& attr = frame->attr;
    attr.scissorOn = 1;
    attr.scissorDepth = 150.0f;
    const char* letter = std::strstr(frame->name, "__");
    for (letter = letter ? letter + 2 : ""; *letter; letter++) {
        switch (UpperCase(*letter)) {
            // Without kFrameOn this state makes DrawVu1 return before the mesh and the children.
            case 'V': attr.drawState = frame->collisionState = kFrameNoChildren; break;
            case 'O': attr.depthAlways = 1; break;
            case 'T': attr.ambientOnly = 1; break;
            case 'M': attr.eyeLighting = 1; break;
            case 'S': attr.vuFlag = 1; break;
            case 'F': attr.fog = 0; break;
            case 'Z': attr.zWrite = 0; break;
            case 'N': attr.scissorOn = 0; break;
            case 'C':
                attr.constColor = 1;
                attr.color = {128, 128, 128, 128};
                break;
            case 'B':
                // At the end of the name there is nothing to step over; moving on would take the
                // loop past the terminator.
                if (!letter[1]) break;
                letter++;
                if (UpperCase(*letter) == 'Y') attr.billboard = kBillboardUpright;
                if (UpperCase(*letter) == 'A') attr.billboard = kBillboardFull;
                break;
            case 'A':
                if (letter[1] && letter[2]) SetAlphaAttr(attr, letter[1], letter[2]);
                // Steps over the two code letters so that they aren't read as attributes, and
                // stops at the end of a name that is too short.
                for (int i = 0; i < 2 && letter[1]; i++) letter++;
                break;
            default: break;
        }
    }
    if (!all) return;
    for (CFrame* child = frame->child; child; child = child->brother) SetFrameAttr(child, all);
}

// Nodes, as both kinds of files have them.

namespace {

class NodeList {
public:
    explicit NodeList(ConstBytes data) : file(data) {
        if (!file.Has(0, Mds::kNodes)) return;
        const size_t room = (file.Size() - Mds::kNodes) / Mds::kNodeSize;
        // The count is held to the nodes that fit in the file. Data too short for the header
        // leaves it at 0, on which both loaders return null.
        count = static_cast<int>(std::min<size_t>(file.U32(Mds::kNodeCount), room));
    }

    int Count() const { return count; }

    // Name, matrix and parent. A parent that doesn't exist, or that hangs below the node itself, makes it a root.
    void SetUp(CFrame* frame, int index, CFrameVu1* frames) const {
        // One byte is kept back for the terminator, so a longer name is cut.
        const std::string_view name = file.Text(Node(index) + Mds::kNodeName, sizeof frame->name - 1);
        frame->name[name.copy(frame->name, sizeof frame->name - 1)] = 0;
        Matrix matrix;
        std::memcpy(&matrix, file.Sub(Node(index) + Mds::kNodeMatrix, sizeof matrix).data(), sizeof matrix);
        frame->SetTransMatrix(matrix);
        const int parent = file.S32(Node(index) + Mds::kNodeParent);
        if (!Within(parent, count)) return;
        // Climbs from the wanted parent to its root. Meeting the node itself, also when it names
        // itself as parent, means that attaching it would close a loop, and a walk over children
        // such as DrawVu1 would never end.
        for (const CFrame* above = &frames[parent]; above; above = above->parent) {
            if (above == frame) return;
        }
        frame->SetParent(&frames[parent]);
    }

    std::string_view Name(int index) const { return file.Text(Node(index) + Mds::kNodeName, Mds::kNodeNameSize); }

    // From the mesh block's start to the end of the file; empty: no mesh.
    ConstBytes Mesh(int index) const {
        const size_t offset = file.U32(Node(index) + Mds::kNodeMesh);
        return offset ? file.From(offset) : ConstBytes();
    }

private:
    static size_t Node(int index) { return Mds::kNodes + static_cast<size_t>(index) * Mds::kNodeSize; }

    Reader file;
    int count = 0;
};

bool IsNamed(const CFrame& frame, NodeNames names) {
    for (const char* name : names) {
        if (FrameNameComp(frame.name, name)) return true;
    }
    return false;
}

}  // namespace

CFrameVu1* LoadMDSFile(ConstBytes mds, CDataAlloc2& arena, int flags, NodeNames dbuffNames, NodeNames copyNames) {
    const auto address = reinterpret_cast<uintptr_t>(mds.data());
    if (address % 16) std::printf("address error!! %d \n", static_cast<int>(address));
    const NodeList nodes(mds);
    if (nodes.Count() == 0) return nullptr;

    auto* frames = arena.Make<CFrameVu1>(nodes.Count());
    for (int i = 0; i < nodes.Count(); i++) {
        // A skipped node keeps its place in the array, so that node numbers still match frame
        // numbers.
        if (nodes.Name(i).starts_with("func_")) continue;
        CFrameVu1& frame = frames[i];
        frame.Initialize();
        frame.SetScale(1, 1, 1);
        frame.SetRotation(0, 0, 0);
        frame.SetPosition(0, 0, 0);
        nodes.SetUp(&frame, i, frames);
        // Nothing is passed down to children, as this loop reaches each node itself.
        SetFrameAttr(&frame, 0);

        const MeshView mesh(nodes.Mesh(i));
        frame.box = mesh.Box();
        // A name in either list is enough to add kVisualOwnCopy; the other frames get the caller's
        // flags unchanged.
        const bool canChange = IsNamed(frame, dbuffNames) || IsNamed(frame, copyNames);
        frame.SetVisual(CreateVisual(mesh, arena, canChange ? flags | kVisualOwnCopy : flags));
    }
    return frames;
}

int GetMDSFrameNum(ConstBytes mds) { return NodeList(mds).Count(); }

void LoadMDSFileLOD(std::span<CFrameVu1*, 4> out, std::span<const ConstBytes, 4> data, CDataAlloc2& arena, int flags) {
    // Empty data gives a null entry, so all four places are written.
    for (size_t i = 0; i < out.size(); i++) out[i] = data[i].empty() ? nullptr : LoadMDSFile(data[i], arena, flags);
}

// The node layout is the same as in models, but name letters set no attributes here. A node
// without a mesh still becomes a frame, as others may hang from it.
CFrameVu1* LoadCollisionFile(ConstBytes col, CDataAlloc2& arena) {
    const NodeList nodes(col);
    if (nodes.Count() == 0) return nullptr;

    auto* frames = arena.Make<CFrameVu1>(nodes.Count());
    for (int i = 0; i < nodes.Count(); i++) {
        CFrameVu1& frame = frames[i];
        frame.Initialize();
        nodes.SetUp(&frame, i, frames);
        const ConstBytes mesh = nodes.Mesh(i);
        if (mesh.empty()) continue;
        frame.SetCollision(CreateCollisionMDT(mesh, arena));
        frame.box = MeshView(mesh).Box();
    }
    return frames;
}

// Copies the frame and everything below it. The copies have to be reached through their links, not
// by node number as in a loaded array.
CFrameVu1* CopyFrameVu1(const CFrameVu1* source, CDataAlloc2& arena) {
    if (!source) return nullptr;
    auto* copy = arena.Make<CFrameVu1>();
    *copy = *source;
    for (const CFrame* child = source->child; child; child = child->brother) {
        // The cast isn't checked: every frame below the source must be a CFrameVu1.
        CopyFrameVu1(static_cast<const CFrameVu1*>(child), arena)->SetParent(copy);
    }
    return copy;
}
