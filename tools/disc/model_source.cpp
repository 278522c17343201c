/*
 * Reads a model from lines of text and makes a game file of it. ModelParser looks up the first
 * word of a line in kCommands and calls the method for it, which changes what later lines get
 * (placement, paint, material, tile, lamps, land) or adds faces to the newest node. Order
 * therefore counts: a setting doesn't reach back to earlier shapes. Most shapes pass through
 * AddShape, which applies those settings, while vertices take theirs as they are read. An included
 * text runs through the same parser by a nested Read, and MakeModelFile turns the finished
 * SourceModel into bytes.
 */
#include "disc/model_source.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <numbers>
#include <optional>
#include <utility>

#include "disc/model_country.h"
#include "disc/model_land.h"
#include "disc/model_shapes.h"
#include "disc/notes.h"
#include "disc/source_text.h"

namespace fs = std::filesystem;

namespace {

// What shapes and vertices look like until the next such line.
struct Paint {
    Vector low{1, 1, 1, 1};
    Vector high{1, 1, 1, 1};
    float lowHeight = 0;
    float highHeight = 1;

    // With heights from 0 to 200, a height of 50 takes a quarter of the way from `low` to `high`;
    // beyond the ends the colour stays. The two heights must differ.
    Vector At(float height) const {
        const float part = std::clamp((height - lowHeight) / (highHeight - lowHeight), 0.0f, 1.0f);
        Vector color;
        for (int i = 0; i < 4; i++) color[i] = low[i] + (high[i] - low[i]) * part;
        return color;
    }
};

// Where shapes, vertices and pivots go until the next such line.
struct Placement {
    Vector shift{0, 0, 0, 0};
    float size = 1;
    float sine = 0, cosine = 1;
    float slope = 0;  // upward along its own x axis, upright things staying so

    // Turns about the y axis only, 90 degrees taking +x to -z. Normals use this alone, as shift
    // and size mustn't change them.
    Vector Turned(const Vector& v) const { return {v.x * cosine + v.z * sine, v.y, v.z * cosine - v.x * sine, v.w}; }
    // The order is turn, tilt, size, shift. The tilt uses x from before the turn: with a slope of
    // 0.1, a point at x = 50 goes up by 5, times the size.
    Vector Placed(const Vector& point) const {
        const Vector turned = Turned(point);
        return {shift.x + turned.x * size, shift.y + (turned.y + slope * point.x) * size, shift.z + turned.z * size,
                point.w};
    }
    // The inner one first.
    Placement operator*(const Placement& inner) const {
        // The sines and cosines are those of the two angles added. The outer slope lifts the inner
        // origin to its place but isn't handed on, so what stands there is level.
        return {Placed(inner.shift), size * inner.size, sine * inner.cosine + cosine * inner.sine,
                cosine * inner.cosine - sine * inner.sine};
    }
};

// Brightens what is near it.
struct Lamp {
    Vector pos;
    float radius;
    Vector color;

    // At half the radius the light is 0.5, squared 0.25, so a lamp colour of 2 makes a channel 1.5
    // times as bright. It multiplies, so black stays black, and opacity is left alone. The corner
    // must already be placed.
    void Shine(SourceCorner& corner) const {
        const Vector& p = corner.position;
        const float distance = std::hypot(p.x - pos.x, p.y - pos.y, p.z - pos.z);
        const float light = std::max(0.0f, 1 - distance / radius);
        for (int i = 0; i < 3; i++) corner.color[i] *= 1 + color[i] * light * light;
    }
};

// One parser serves a text and those it includes. Its lists and settings grow or change from line
// to line, and `model` is complete once the outermost Read returns.
class ModelParser {
public:
    // The size is set as a placement before the first Read, which takes it as the file's own;
    // later placements are multiplied into it.
    explicit ModelParser(float size) { placement.size = size; }
    void Read(SourceText source);

    SourceModel model;

private:
    struct Command {
        const char* word;
        void (ModelParser::*act)();
    };
    static const Command kCommands[];

    [[noreturn]] void Fail(const std::string& what) const { text.Fail(what); }
    bool HasMore() { return text.HasMore(); }
    std::string Word() { return text.Word(); }
    float Number() { return text.Number(); }
    int Whole(int fallback) { return text.Whole(fallback); }
    Vector Point() { return text.Point(); }
    // A fourth number sets w; without it w stays as Point gives it.
    Vector Color() {
        Vector color = Point();
        if (HasMore()) color.w = Number();
        return color;
    }

    // Faces may come before any object line, and then get a node named root. The reference holds
    // until another node is added.
    SourceNode& Node() {
        if (model.nodes.empty()) model.nodes.push_back({.name = "root"});
        return model.nodes.back();
    }
    // The first match counts, which matters in shadows, where names can repeat.
    int FindNode(const std::string& name) const {
        const auto node = std::ranges::find(model.nodes, name, &SourceNode::name);
        return node == model.nodes.end() ? -1 : static_cast<int>(node - model.nodes.begin());
    }
    // An unknown name makes a new material whose texture has that name, so a picture can be used
    // without a material line. Callers keep the index, since the list can move as it grows.
    int FindMaterial(const std::string& name) {
        const auto found = std::ranges::find(model.materials, name, &SourceMaterial::name);
        if (found != model.materials.end()) return static_cast<int>(found - model.materials.begin());
        model.materials.push_back({.name = name, .look = {name}, .surface = {}});
        return static_cast<int>(model.materials.size()) - 1;
    }
    // The nameless material is only made when something needs it before a material was chosen.
    int CurrentMaterial() { return material < 0 ? material = FindMaterial("") : material; }
    void AddShape(Faces faces);

    void ReadObject();
    void ReadParent();
    void ReadPivot() { Node().pivot = placement.Placed(Point()); }
    void ReadPlace();
    void ReadSizeAndAngle();
    void ReadVertex();
    void ReadTexCoord();
    // Size and slope don't affect normals; w = 0 marks a direction.
    void ReadNormal() { normals.push_back(placement.Turned(Point())), normals.back().w = 0; }
    void ReadFace();
    SourceCorner ReadCorner(const std::string& text);
    void ReadSmooth() { isSmooth = Word() != "off"; }
    void ReadMaterial();
    void ReadSurface();
    void ReadUse() { material = FindMaterial(Word()); }
    void ReadColor();
    void ReadGradient();
    void ReadTile();
    void ReadLamp();
    float CellSize();
    void ReadBox();
    void ReadWall();
    void ReadFloor();
    void ReadTube();
    void ReadBall();
    void ReadRings();
    void ReadSheet();
    void ReadRoof();
    void ReadWedge();
    void ReadPaint();
    void ReadLand();
    void ReadGrid();
    Country& Land();
    Field ReadField();
    std::vector<Vector> ReadCourse(float step);
    void ReadCountry();
    void ReadRise();
    void ReadHill();
    void ReadRough();
    void ReadLevel();
    void ReadDig();
    void ReadHole();
    void ReadGround();
    void ReadFade() { fade = Number(); }
    void ReadRoad();
    void ReadRampart();
    void ReadFence();
    void ReadClear();
    void ReadStand();
    void ReadScatter();
    void ReadHorizon();
    void ReadInclude() { Read(text.Include(Word())); }
    void ReadCollision() { model.isCollision = true; }
    void ReadShadow() { model.isShadow = true; }
    void Ignore() { text.SkipLine(); }

    SourceText text;

    // Already placed, so a later placement doesn't move them.
    std::vector<SourceCorner> vertices;  // position and colour
    std::vector<Vector> texCoords;
    std::vector<Vector> normals;
    // Sizes of the three lists when this text began. Positive numbers in faces count from there,
    // so an included file can number its vertices from 1.
    struct {
        size_t vertex, texCoord, normal;
    } begin{};  // of this text's own
    int material = -1;
    // For faces that are written out; shapes decide by themselves.
    bool isSmooth = false;
    Paint paint;
    PictureMap picture;  // scales the colours; empty: none does
    // What counts now, with filePlacement already multiplied in.
    Placement placement;
    Placement filePlacement;  // where the file before has put this one
    float tile = 32;
    // These add up and stay to the end, even when an included text has set them.
    std::vector<Lamp> lamps;
    // Empty until a country line; Land() guards the access.
    std::optional<Country> country;
    float fade = 400;  // of roads
    struct Way {
        std::vector<Vector> course;
        float width;
    };
    std::vector<Way> ways;  // nothing is scattered there
};

// A new word needs an entry here besides its method. The ones that go to Ignore are known but have
// no effect.
const ModelParser::Command ModelParser::kCommands[] = {
    {"o", &ModelParser::ReadObject},
    {"v", &ModelParser::ReadVertex},
    {"vt", &ModelParser::ReadTexCoord},
    {"vn", &ModelParser::ReadNormal},
    {"f", &ModelParser::ReadFace},
    {"s", &ModelParser::ReadSmooth},
    {"usemtl", &ModelParser::ReadUse},
    {"g", &ModelParser::Ignore},
    {"l", &ModelParser::Ignore},
    {"mtllib", &ModelParser::Ignore},
    {"parent", &ModelParser::ReadParent},
    {"pivot", &ModelParser::ReadPivot},
    {"place", &ModelParser::ReadPlace},
    {"material", &ModelParser::ReadMaterial},
    {"surface", &ModelParser::ReadSurface},
    {"color", &ModelParser::ReadColor},
    {"gradient", &ModelParser::ReadGradient},
    {"tile", &ModelParser::ReadTile},
    {"lamp", &ModelParser::ReadLamp},
    {"box", &ModelParser::ReadBox},
    {"wall", &ModelParser::ReadWall},
    {"floor", &ModelParser::ReadFloor},
    {"tube", &ModelParser::ReadTube},
    {"ball", &ModelParser::ReadBall},
    {"rings", &ModelParser::ReadRings},
    {"sheet", &ModelParser::ReadSheet},
    {"roof", &ModelParser::ReadRoof},
    {"wedge", &ModelParser::ReadWedge},
    {"land", &ModelParser::ReadLand},
    {"grid", &ModelParser::ReadGrid},
    {"horizon", &ModelParser::ReadHorizon},
    {"country", &ModelParser::ReadCountry},
    {"rise", &ModelParser::ReadRise},
    {"hill", &ModelParser::ReadHill},
    {"rough", &ModelParser::ReadRough},
    {"level", &ModelParser::ReadLevel},
    {"dig", &ModelParser::ReadDig},
    {"hole", &ModelParser::ReadHole},
    {"ground", &ModelParser::ReadGround},
    {"fade", &ModelParser::ReadFade},
    {"road", &ModelParser::ReadRoad},
    {"rampart", &ModelParser::ReadRampart},
    {"fence", &ModelParser::ReadFence},
    {"clear", &ModelParser::ReadClear},
    {"stand", &ModelParser::ReadStand},
    {"scatter", &ModelParser::ReadScatter},
    {"paint", &ModelParser::ReadPaint},
    {"include", &ModelParser::ReadInclude},
    {"collision", &ModelParser::ReadCollision},
    {"shadow", &ModelParser::ReadShadow},
};

// What is saved here is put back at the end: the text, the placements and the numbering.
// Everything else, such as paint, material, tile or lamps, carries over into the text that
// included this one.
void ModelParser::Read(SourceText source) {
    SourceText outer = std::move(text);
    const Placement outerPlacement = placement;
    // The placement at the include line becomes the base for all place lines inside, so a nested
    // file moves as a whole.
    const Placement outerFile = std::exchange(filePlacement, placement);
    const auto outerBegin = std::exchange(begin, {vertices.size(), texCoords.size(), normals.size()});
    text = std::move(source);
    while (text.NextLine()) {
        const std::string word = Word();
        const auto command = std::ranges::find(kCommands, word, [](const Command& c) { return std::string(c.word); });
        if (command == std::end(kCommands)) Fail("unknown word \"" + word + "\"");
        (this->*command->act)();
    }
    text = std::move(outer);
    placement = outerPlacement;
    filePlacement = outerFile;
    begin = outerBegin;
}

// Nodes.

void ModelParser::ReadObject() {
    // Names are shared with included texts, so including one that has an object line twice fails
    // unless the model is a shadow.
    const std::string name = Word();
    // Of shadows there can be many alike: each counts by itself where it stands.
    if (!model.isShadow && FindNode(name) >= 0) Fail("there are two objects " + name);
    // The first object is the root unless told otherwise.
    model.nodes.push_back({.name = name, .parent = model.nodes.empty() ? -1 : 0});
}

// The parent must be an earlier node. That rules out circles and ensures that a parent's index is
// lower than its child's.
void ModelParser::ReadParent() {
    const std::string name = Word();
    const int parent = FindNode(name);
    if (parent < 0 || parent == static_cast<int>(model.nodes.size()) - 1)
        Fail("no object " + name + " before this one");
    Node().parent = parent;
}

// Starts afresh instead of adding to the last place line: without further numbers the size is 1
// and the angle 0.
void ModelParser::ReadPlace() {
    placement = {.shift = Point()};
    ReadSizeAndAngle();
}

// Takes an optional size and, after it, an optional angle in degrees. The file's placement is
// multiplied in last, when size and angle are complete.
void ModelParser::ReadSizeAndAngle() {
    if (HasMore()) placement.size = Number();
    const float angle = HasMore() ? Number() * std::numbers::pi_v<float> / 180 : 0;
    placement.sine = std::sin(angle);
    placement.cosine = std::cos(angle);
    if (placement.size <= 0) Fail("the size must be above 0");
    placement = filePlacement * placement;
}

// Vertices and faces.

void ModelParser::ReadVertex() {
    SourceCorner vertex{.position = Point()};
    // A gradient goes by the height in the text, before placing. Lamps and the picture don't reach
    // these vertices.
    vertex.color = HasMore() ? Color() : paint.At(vertex.position.y);
    vertex.position = placement.Placed(vertex.position);
    vertices.push_back(vertex);
}

void ModelParser::ReadTexCoord() {
    const float u = Number();
    texCoords.push_back({u, 1 - Number(), 1, 0});  // pictures begin at their top
    text.SkipLine();                               // some programs write a third number
}

// "3/1/2": vertex, texture coordinate, normal, counted from 1 in each text; negative ones from the end.
SourceCorner ModelParser::ReadCorner(const std::string& text) {
    // In a text that began with 10 vertices in the list, 3 gives index 12; with 13 in the list, -1
    // gives 12 as well. Negative numbers count back from what has been read so far.
    const auto pick = [&](const auto& list, size_t first, std::string_view number) {
        int index = 0;
        std::from_chars(number.data(), number.data() + number.size(), index);
        const int size = static_cast<int>(list.size());
        index += index < 0 ? size : static_cast<int>(first) - 1;
        if (index < 0 || index >= size) Fail("\"" + text + "\" names something that isn't there");
        return list[static_cast<size_t>(index)];
    };
    std::vector<std::string_view> parts;
    // Empty parts are kept, so "3//2" makes three of them, and the normal stays in its place
    // though there is no texture coordinate.
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find('/', start), text.size());
        parts.push_back(std::string_view(text).substr(start, end - start));
        start = end + 1;
    }
    // The vertex brings its position and colour; the other two stay at their defaults when they
    // aren't named.
    SourceCorner corner = pick(vertices, begin.vertex, parts[0]);
    if (parts.size() > 1 && !parts[1].empty()) corner.texCoord = pick(texCoords, begin.texCoord, parts[1]);
    if (parts.size() > 2 && !parts[2].empty()) corner.normal = pick(normals, begin.normal, parts[2]);
    return corner;
}

void ModelParser::ReadFace() {
    SourceFace face{.corners = {}, .material = CurrentMaterial(), .isSmooth = isSmooth};
    while (HasMore()) face.corners.push_back(ReadCorner(Word()));
    if (face.corners.size() < 3) Fail("a face has three corners or more");
    Node().faces.push_back(std::move(face));
}

// Materials and colours.

void ModelParser::ReadMaterial() {
    // Creates the material if need be. As faces refer to it by index, this line may also come
    // after the faces that use it.
    SourceMaterial& target = model.materials[static_cast<size_t>(FindMaterial(Word()))];
    target.look.texture = Word();
    if (HasMore()) target.look.color = Color();
}

void ModelParser::ReadSurface() {
    SourceMaterial& target = model.materials[static_cast<size_t>(FindMaterial(Word()))];
    // Numbers that the line leaves out become 0.
    target.surface.footSound = static_cast<int16_t>(Whole(0));
    target.surface.groundKind = static_cast<int16_t>(Whole(0));
    target.surface.event = static_cast<int16_t>(Whole(0));
    target.surface.flags = static_cast<int16_t>(Whole(0));
}

void ModelParser::ReadColor() {
    const Vector color = Color();
    // Both ends get the same colour, and the heights return to 0 and 1, so an earlier gradient is
    // gone.
    paint = {.low = color, .high = color};
}

void ModelParser::ReadGradient() {
    paint.lowHeight = Number();
    paint.low = Point();
    paint.highHeight = Number();
    paint.high = Point();
    // Equal heights would make Paint::At divide by 0.
    if (paint.highHeight <= paint.lowHeight) Fail("the second height must be the higher one");
}

// Shapes.

void ModelParser::ReadTile() {
    tile = Number();
    // AddShape divides by it.
    if (tile <= 0) Fail("the length must be above 0");
}

// The one way into the model for nearly all shapes. The steps depend on their order: paint needs
// the height before placing, lamps and the picture the position after it.
void ModelParser::AddShape(Faces faces) {
    for (SourceFace& face : faces) {
        face.material = CurrentMaterial();
        for (SourceCorner& corner : face.corners) {
            // From lengths to repetitions: 64 with a tile of 32 becomes 2.
            corner.texCoord = {corner.texCoord.x / tile, corner.texCoord.y / tile, 1, 0};
            // Multiplied into the colour that the shape brings, opacity included.
            Lanes(corner.color) *= Lanes(paint.At(corner.position.y));
            corner.position = placement.Placed(corner.position);
            for (const Lamp& lamp : lamps) lamp.Shine(corner);
            corner.normal = placement.Turned(corner.normal);
            // The picture lies over the finished model, not over the single shape, so moving a
            // shape changes which part of it falls there.
            if (!picture.IsEmpty()) Lanes(corner.color) *= Lanes(picture.At(corner.position));
        }
        Node().faces.push_back(std::move(face));
    }
}

void ModelParser::ReadLamp() {
    // The lamp's position follows the placement, but its radius is taken as it stands, whatever
    // the size.
    const Vector pos = placement.Placed(Point());
    const float radius = Number();
    if (radius <= 0) Fail("the radius must be above 0");
    lamps.push_back({pos, radius, Point()});
}

// The last number of a line that may have one.
float ModelParser::CellSize() {
    // Without a number the cell is so large that the count rounds to 0, which the shapes raise to
    // 1: a single piece.
    const float cell = HasMore() ? Number() : 1e9f;
    if (cell <= 0) Fail("squares must be larger than 0");
    return cell;
}

void ModelParser::ReadBox() {
    // Read on its own line first, as the order in which the arguments of a call are evaluated
    // isn't fixed.
    const Vector corner = Point();
    AddShape(MakeBox(corner, Point()));
}

void ModelParser::ReadWall() {
    const float x = Number();
    const float z = Number();
    const float endX = Number();
    const float endZ = Number();
    const float low = Number();
    const float high = Number();
    // MakeWall doesn't sort its heights, so this keeps the wall from standing on its head.
    if (high <= low) Fail("the second height must be the higher one");
    AddShape(MakeWall({x, low, z, 1}, {endX, high, endZ, 1}, CellSize()));
}

void ModelParser::ReadFloor() {
    const Vector corner = Point();
    const float x = Number();
    const float z = Number();
    AddShape(MakeFloor(corner, {x, corner.y, z, 1}, CellSize()));
}

void ModelParser::ReadTube() {
    const Vector from = Point();
    const float fromRadius = Number();
    const Vector to = Point();
    const float toRadius = Number();
    // 12 sides unless the line says otherwise. MakeTube gets the tile to fit whole repetitions
    // round it, and AddShape then divides by the same one.
    AddShape(MakeTube(from, fromRadius, to, toRadius, std::clamp(Whole(12), 3, 100), tile));
}

void ModelParser::ReadBall() {
    const Vector centre = Point();
    const Vector radius = Point();
    AddShape(MakeBall(centre, radius, std::clamp(Whole(12), 4, 100), tile));
}

void ModelParser::ReadRings() {
    // Must come first in the line, since the rings take all that is left, five numbers each: the
    // centre and the radii along x and z.
    const int sides = std::clamp(Whole(0), 3, 100);
    std::vector<Ring> rings;
    while (HasMore()) {
        const Vector centre = Point();
        const float radiusX = Number();
        rings.push_back({centre, {radiusX, 0, Number(), 0}});
    }
    // MakeRings needs a section to draw, and an empty list would break it.
    if (rings.size() < 2) Fail("it takes two rings or more");
    AddShape(MakeRings(rings, sides, tile));
}

void ModelParser::ReadSheet() {
    Sheet sheet;
    // Fewer than 2 would make SheetPoints divide by 0.
    sheet.rows = std::clamp(Whole(0), 2, 16);
    sheet.columns = std::clamp(Whole(0), 2, 16);
    for (Vector* corner : {&sheet.topLeft, &sheet.topRight, &sheet.bottomLeft, &sheet.bottomRight}) *corner = Point();
    sheet.bulge = HasMore() ? Number() : 0;
    // With a tile of 1, AddShape leaves the coordinates from 0 to 1 unchanged.
    const float oldTile = std::exchange(tile, 1.0f);  // the texture fits as it is
    AddShape(MakeSheet(sheet));
    tile = oldTile;
    // The node also keeps the bare points, in SheetPoints' order and placed like the faces.
    // Another sheet in the same node replaces them.
    Node().firstPositions = SheetPoints(sheet);
    for (Vector& point : Node().firstPositions) point = placement.Placed(point);
}

void ModelParser::ReadRoof() {
    Roof roof;
    roof.a = Point();
    const float x = Number();
    const float z = Number();
    roof.b = {x, roof.a.y, z, 1};
    roof.height = Number();
    // A height of 100 gives an overhang of 12 and a thickness of 8.
    roof.overhang = HasMore() ? Number() : 0.12f * roof.height;
    roof.thickness = HasMore() ? Number() : 0.08f * roof.height;
    // Half the depth divides the height in MakeRoof.
    if (z == roof.a.z) Fail("a roof needs some depth");
    AddShape(MakeRoof(roof));
}

void ModelParser::ReadWedge() {
    const Vector corner = Point();
    const float x = Number();
    const float z = Number();
    AddShape(MakeWedge(corner, {x, corner.y, z, 1}, Number()));
}

// Landscapes.

void ModelParser::ReadPaint() {
    const std::string name = Word();
    if (name == "off") {
        picture = {};
        return;
    }
    const fs::path file = text.Beside(name);
    const float x = Number();
    const float z = Number();
    const float x2 = Number();
    picture = PictureMap(file, {x, 0, z, 1}, {x2, 0, Number(), 1});
}

void ModelParser::ReadLand() {
    const fs::path file = text.Beside(Word());
    float n[7];
    for (float& number : n) number = Number();
    // Bound in the order of the line: two corners, the heights of black and white, and the size of
    // the squares.
    const auto [x, z, x2, z2, low, high, cell] = n;
    const Vector a{x, 0, z, 1}, b{x2, 0, z2, 1};
    // Corners with the same x or z would make PictureMap::At divide by 0.
    if (cell <= 0 || x == x2 || z == z2) Fail("there is no land of that size");
    AddShape(MakeLand(PictureMap(file, a, b), a, b, low, high, cell));
}

void ModelParser::ReadGrid() {
    const int columns = Whole(0);
    const int rows = Whole(0);
    const float unit = Number();
    if (columns < 1 || rows < 1 || columns > 16 || rows > 16 || unit <= 0) Fail("an area has 1 to 16 cells a side");
    AddShape(MakeGrid(columns, rows, unit));
    Node().firstPositions = GridPoints(columns, rows, unit);
}

// The lie of the land, and what follows it.

Country& ModelParser::Land() {
    if (!country) Fail("there is no country before this line");
    return *country;
}

// Takes the numbers as they are, without the placement, since the land isn't placed either.
Field ModelParser::ReadField() {
    const float x = Number();
    const float z = Number();
    const float x2 = Number();
    return {{x, 0, z, 1}, {x2, 0, Number(), 1}};
}

// X Z X Z..., to the end of the line.
std::vector<Vector> ModelParser::ReadCourse(float step) {
    // Uses up the line, so callers must read their own numbers first.
    std::vector<Vector> points;
    while (HasMore()) {
        const float x = Number();
        points.push_back({x, 0, Number(), 1});
    }
    if (points.size() < 2) Fail("it takes two points or more");
    return MakeCourse(points, step);
}

void ModelParser::ReadCountry() {
    // A line that begins like a number describes flat land: corners, cell, reach. Any other first
    // word is a picture, followed by corners, low, high and cell. A picture's name therefore can't
    // begin with a digit, a minus or a point.
    const bool isNumber = std::strchr("-.0123456789", text.Peek()) != nullptr;
    const fs::path picture = isNumber ? fs::path() : text.Beside(Word());
    const Field field = ReadField();
    if (field.a.x == field.b.x || field.a.z == field.b.z) Fail("there is no country of that size");
    const float low = isNumber ? 0 : Number();
    const float high = isNumber ? 0 : Number();
    const float cell = Number();
    if (cell <= 0) Fail("squares must be larger than 0");
    if (isNumber) {
        // Replaces a country that was there before; shapes already drawn from it stay in the
        // model.
        country.emplace(field, cell, Number());
    } else {
        country.emplace(PictureMap(picture, field.a, field.b), field, low, high, cell);
    }
    // The old ways belonged to the old land.
    ways.clear();
}

void ModelParser::ReadRise() {
    const float height = Number();
    const float length = Number();
    // All four sides unless the line names some.
    const std::string sides = HasMore() ? Word() : "nesw";
    if (length <= 0 || sides.find_first_not_of("nesw") != sides.npos)
        Fail("it rises by a height, within a length, to n, e, s, w");
    Land().Rise(height, length, sides);
}

void ModelParser::ReadHill() {
    const float x = Number();
    const float z = Number();
    const float radiusX = Number();
    const float radiusZ = Number();
    if (radiusX <= 0 || radiusZ <= 0) Fail("the radius must be above 0");
    Land().Hill({x, 0, z, 1}, {radiusX, 0, radiusZ, 0}, Number());
}

void ModelParser::ReadRough() {
    const float height = Number();
    const float length = Number();
    if (length <= 0) Fail("the length must be above 0");
    Land().Roughen(height, length);
}

void ModelParser::ReadLevel() {
    const Field field = ReadField();
    const float y = Number();
    // Even a bank of 0 gets a little width, so the country is never given one without any.
    Land().Level(field, y, std::max(0.01f, Number()));
}

void ModelParser::ReadDig() {
    const float width = Number();
    const float depth = Number();
    const float bank = Number();
    // Digging doesn't enter the line in `ways`; a clear line keeps scattered things out of it.
    Land().Dig(ReadCourse(40), width, depth, std::max(0.01f, bank));
}

void ModelParser::ReadHole() {
    const Field field = ReadField();
    Land().LeaveOut(field, HasMore() ? Number() : 0);
}

// Draws the land as it is at this moment. Words that change heights must come before, as they
// don't alter faces already made.
void ModelParser::ReadGround() { AddShape(Land().Draw()); }

void ModelParser::ReadRoad() {
    const float width = Number();
    // Pieces of an eighth of the width follow bends and ground closely. Being in `ways`, the road
    // also keeps scattered things away, but only those of later lines.
    ways.push_back({ReadCourse(width / 8), width});
    const float oldTile = std::exchange(tile, 1.0f);  // the picture is as wide as the road
    AddShape(Land().Road(ways.back().course, width, fade));
    tile = oldTile;
}

// Draws nothing and just keeps a strip free of scattered things.
void ModelParser::ReadClear() {
    const float width = Number();
    ways.push_back({ReadCourse(40), width});
}

void ModelParser::ReadRampart() {
    const float width = Number();
    const float height = Number();
    // In `ways` by its full width, like a road.
    ways.push_back({ReadCourse(40), width});
    AddShape(Land().Wall(ways.back().course, width, height));
}

// Copies of a model side by side, so that each ends on the ground where the next one begins.
void ModelParser::ReadFence() {
    const std::string file = Word();
    const float length = Number();
    const Field line = ReadField();
    const Vector way{line.b.x - line.a.x, 0, line.b.z - line.a.z, 0};
    const float whole = std::hypot(way.x, way.z);
    if (length <= 0 || whole == 0) Fail("a fence of no length");
    // A width of 0 still leaves the margin that ReadScatter adds.
    ways.push_back({{line.a, line.b}, 0});
    // The copies are stretched to fill the line: 1000 with a length of 300 makes 3 pieces of
    // 333.3, at a size of 1.11.
    const float count = std::max(1.0f, std::round(whole / length)), piece = whole / count;
    const auto at = [&](float pieces) {
        const float x = line.a.x + way.x * pieces / count, z = line.a.z + way.z * pieces / count;
        return Vector{x, Land().HeightAt(x, z), z, 0};
    };
    for (float i = 0; i < count; i++) {
        const Vector from = at(i), to = at(i + 1);
        // The model is put by its middle, so it should be `length` long along x with its middle at
        // 0. With a rise of 20 over a piece of 100 and a length of 80, the slope is 0.2 and the
        // size 1.25: its end at x = 40 goes up by 0.2 * 40 * 1.25 = 10, half the rise, and meets
        // the ground.
        placement = {.shift = {(from.x + to.x) / 2, (from.y + to.y) / 2, (from.z + to.z) / 2, 0},
                     .size = piece / length,
                     .sine = -way.z / whole,
                     .cosine = way.x / whole,
                     .slope = (to.y - from.y) / piece};
        Read(text.Include(file));
    }
    // Back to the file's own placement; a place line from before the fence no longer counts.
    placement = filePlacement;
}

void ModelParser::ReadStand() {
    const float x = Number();
    const float z = Number();
    // Takes the height of the land so far; levelling it afterwards leaves this where it is.
    placement = {.shift = {x, Land().HeightAt(x, z), z, 0}};
    ReadSizeAndAngle();
}

// Copies of a model at random places, which are the same each time.
void ModelParser::ReadScatter() {
    constexpr int kMany = 1000;
    const std::string file = Word();
    const int count = Whole(0);
    if (count > kMany) Fail("scatters at most " + std::to_string(kMany) + ": the game draws each of them");
    const Field field = ReadField();
    const float low = HasMore() ? Number() : -1e9f;
    const float high = HasMore() ? Number() : 1e9f;
    constexpr float kSteepest = 0.8f, kMargin = 40;
    const Country& land = Land();
    // The seed comes from the line's own numbers, so other lines can change without moving these
    // copies. Lines with the same count and field start the same sequence.
    uint32_t state = static_cast<uint32_t>(count) * 7919 + static_cast<uint32_t>(std::abs(field.a.x + field.b.z));
    const auto random = [&](float from, float to) {
        // The multiplication wraps at 32 bits, as unsigned numbers do. The lowest 8 bits are
        // dropped, because they repeat soonest in such a sequence; the other 24, divided by 2^24,
        // give 0 up to but not including 1.
        state = state * 1664525 + 1013904223;
        return from + (to - from) * static_cast<float>(state >> 8) / 16777216.0f;
    };
    // Half the side of the square that each copy would have to itself: 100 copies on 1000 by 1000
    // get 100 each, so they keep 50 apart.
    const float room = 0.5f * std::sqrt(std::abs((field.b.x - field.a.x) * (field.b.z - field.a.z)) /
                                        static_cast<float>(std::max(1, count)));
    std::vector<Vector> places;
    // Up to 60 tries for each copy. On a crowded or steep field it ends with fewer than asked for,
    // without a message.
    for (int i = 0; i < count * 60 && static_cast<int>(places.size()) < count; i++) {
        // The braces fix the order, x before z, which the same places each time depend on.
        Vector place{random(field.a.x, field.b.x), 0, random(field.a.z, field.b.z), 1};
        place.y = land.HeightAt(place.x, place.z);
        // Distances are measured from above. A way of width 100 keeps the middle of a copy 90 away
        // from its line.
        const bool isFree =
            std::ranges::none_of(
                places, [&](const Vector& other) { return std::hypot(other.x - place.x, other.z - place.z) < room; }) &&
            std::ranges::none_of(
                ways, [&](const Way& way) { return DistanceToLine(way.course, place) < way.width / 2 + kMargin; });
        if (!isFree || place.y < low || place.y > high || !land.IsOpen(place, kMargin) ||
            land.SteepnessAt(place.x, place.z) > kSteepest)
            continue;
        places.push_back(place);
    }
    // Sizes and angles are drawn after all places are found, so the places don't depend on them.
    for (const Vector& place : places) {
        // Sunk by 1, so that the foot doesn't hang in the air on sloping ground.
        placement = {.shift = {place.x, place.y - 1, place.z, 0}, .size = random(0.75f, 1.3f)};
        const float angle = random(0, std::numbers::pi_v<float>);
        placement.sine = std::sin(angle);
        placement.cosine = std::cos(angle);
        Read(text.Include(file));
    }
    placement = filePlacement;
}

// Passes by AddShape: paint, lamps or a picture would change the shades that tell the corners
// apart, and placements don't move the sky.
void ModelParser::ReadHorizon() {
    const float radius = Number();
    for (SourceFace& face : MakeHorizon(radius, Number())) {
        face.material = CurrentMaterial();
        Node().faces.push_back(std::move(face));
    }
}

}  // namespace

SourceModel ReadModel(const fs::path& source, const SourceValues& values, float size) {
    return ReadModel(SourceText(source, values), size);
}

// `size` scales the whole model, whatever placements the text uses.
SourceModel ReadModel(SourceText text, float size) {
    ModelParser parser(size);
    parser.Read(std::move(text));
    // A member isn't moved by itself on return, so without this the whole model would be copied.
    return std::move(parser.model);
}

ByteVector ConvertModel(const fs::path& source) { return ConvertModel(source, {}); }

ByteVector ConvertModel(const fs::path& source, const SourceValues& values) {
    return MakeModelFile(ReadModel(source, values), source);
}

// Goes by the faces, so a material that no face uses asks for no picture. Collision and shadow
// models give an empty set.
std::set<std::string> PicturesOf(const SourceModel& model) {
    std::set<std::string> pictures;
    if (model.isCollision || model.isShadow) return pictures;
    for (const SourceNode& node : model.nodes) {
        for (const SourceFace& face : node.faces)
            pictures.insert(model.materials[static_cast<size_t>(face.material)].look.texture);
    }
    // Materials without a texture have an empty name there, which is no picture.
    pictures.erase("");
    return pictures;
}

// Notes the pictures in use first, then builds one of two kinds of file. A shadow is built like a
// model that is drawn.
ByteVector MakeModelFile(const SourceModel& model, const fs::path& source) {
    for (const std::string& picture : PicturesOf(model))
        NoteUse(Made::Picture, picture, source, "no picture is named " + picture);
    try {
        return model.isCollision ? BuildCollisionFile(model) : MakeModel(BuildNodes(model));
    } catch (const std::runtime_error& error) {
        // The builders know only the model, so the path of its source is added to their message
        // here.
        throw SourceError(source, error.what());
    }
}
