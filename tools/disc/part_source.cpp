/*
 * Reads the text of a part into a Part and lays that out as a binary file: a header of offsets, a
 * section with cells, elements and points, then the models that there are. PartParser does the
 * reading and fails at the text it has reached; MakeInfo and MakePartFile do the writing, each
 * with offsets from the start of what it makes. ConvertPart joins the two, and MakeScene puts
 * finished parts behind a table of names. A source can also be read for its cells alone, without
 * its models.
 */
#include "disc/part_source.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <set>

#include "actors/part_formats.h"
#include "core/formats.h"
#include "disc/geometry.h"
#include "disc/model_source.h"
#include "disc/place_check.h"
#include "disc/source_text.h"
#include "town/map/formats.h"
#include "town/map/map_records.h"

namespace fs = std::filesystem;

PartShape ReadPartShape(int width, int height, std::string_view codes) {
    // Checked before the sides are multiplied, so the product is at most 256.
    if (width < 1 || height < 1 || width > 16 || height > 16)
        throw std::runtime_error("a part has 1 to 16 cells a side");
    PartShape shape{width, height, {}};
    for (const char code : codes) {
        if (code >= '0' && code <= '9') {
            shape.cells.push_back(static_cast<uint8_t>(code - '0'));
        } else if (code == 'x' || code == 'd') {
            shape.cells.push_back(code == 'x' ? kCellOccupied : kCellDug);
        } else {
            throw std::runtime_error(std::string("a cell is x, d or 0 to 9, not ") + code);
        }
    }
    // For 3 by 2 cells "xx0d12" fits, while five or seven letters throw.
    if (shape.cells.size() != static_cast<size_t>(width * height))
        throw std::runtime_error("there should be a letter for each of " + std::to_string(width * height) + " cells");
    return shape;
}

namespace {

// What the text says, before it is laid out. Angles are in radians here, cells stay empty without
// a `cells` line, and an empty model means that there is none.
struct Part {
    PartShape shape;
    int value = 0;
    Vector place{};
    float turn = 0;
    struct Element {
        int value = 0;
        std::string names;
    };
    std::vector<Element> elements;
    ByteVector models[kPartsModels];
    std::vector<EPARTS_FUNC_DATA> points;
    std::vector<PartPicture> pictures;
};

struct PointWord {
    const char* word;
    EPARTS_FUNC_KIND kind;
};
constexpr PointWord kPointWords[] = {
    {"people", kFuncPeople},
    {"door", kFuncDoor},
    {"fire", kFuncFire},
    {"smoke", kFuncSmoke},
    {"glow", kFuncGlow},
    {"animate", kFuncObjAnime},
    {"camera", kFuncCamera},
    {"timer", kFuncTimer},
    {"opens_right", kFuncDoorRight},
    {"opens_left", kFuncDoorLeft},
    {"flame", kFuncFlame},
    {"light", kFuncLight},
    {"candle", kFuncCandle},
    {"door_camera", kFuncDoorCamera},
    {"box", kFuncItemBox},
    {"area", kFuncEventArea},
    {"ladder_foot", kFuncLadderFoot},
    {"ladder_head", kFuncLadderHead},
    {"sound", kFuncSound},
};

// A word fills up to `count` places of Part::models from `first` on, so the four levels of `model`
// must be neighbours in PartsModel.
struct ModelWord {
    const char* word;
    PartsModel first;
    int count;
};
constexpr ModelWord kModelWords[] = {
    {"model", kModelLevel0, 4}, {"shadow", kModelShadow, 1}, {"collision", kModelCollision, 1},
    {"shade", kModelShade, 1},  {"water", kModelWater, 1},   {"camera_collision", kModelCameraCollision, 1},
};

// Good for one Read(), which moves the part out. `text` is the source being read at the moment; an
// include swaps another one in for a while.
class PartParser {
public:
    PartParser(SourceText source, bool withModels) : text(std::move(source)), withModels(withModels) {}

    Part Read() {
        ReadText();
        return std::move(part);
    }

private:
    // Runs until `text` has no more lines. ReadInclude calls it again for the inner source, and
    // both fill the same part: points and elements add up, while a later `cells` or `value`
    // replaces an earlier one. A `place` without an angle keeps the turn read before.
    void ReadText() {
        while (text.NextLine()) {
            const std::string word = text.Word();
            if (word == "include") {
                ReadInclude();
            } else if (word == "cells") {
                ReadCells();
            } else if (word == "value") {
                part.value = text.Whole(0);
            } else if (word == "place") {
                part.place = text.Point();
                if (text.HasMore()) part.turn = text.Number() * kDegree;
            } else if (word == "element") {
                ReadElement();
            } else if (!ReadModels(word)) {
                // ReadModels takes nothing from the line unless the word is its own, so the rest
                // is still there for ReadPoint.
                ReadPoint(word);
            }
        }
    }

    // include FILE [X Y Z [SIZE [ANGLE]]]: its points come as if it stood there.
    void ReadInclude() {
        SourceText inner = text.Include(text.Word());
        const Vector place = text.HasMore() ? text.Point() : Vector{};
        const float size = text.HasMore() ? text.Number() : 1;
        const float angle = text.HasMore() ? text.Number() * kDegree : 0;
        // Points from here on are the inner source's, and only they are moved. With includes
        // inside includes, the innermost points are moved first by their own line, then by the
        // outer ones.
        const size_t first = part.points.size();
        // The rest of the include line has to be read before this, because from here on `text` is
        // the inner source. The second swap gives the outer one back.
        std::swap(text, inner);
        ReadText();
        std::swap(text, inner);
        for (EPARTS_FUNC_DATA& point : std::span(part.points).subspan(first)) Move(point, place, size, angle);
    }

    // Scales, turns about the y axis, then shifts. With size 2 and a quarter turn, a point at 1 0
    // 0 comes to lie at the place plus 0 0 -2.
    static void Move(EPARTS_FUNC_DATA& point, const Vector& place, float size, float angle) {
        // ReadAnimation keeps two choices in pos, which a move would garble, and ReadCamera keeps
        // its eye in the matrix.
        if (point.kind == kFuncObjAnime || point.kind == kFuncCamera) return;  // they have no place of their own
        // A copy, since z is worked out from the old x after x has been overwritten.
        const Vector at = point.pos;
        const float sine = std::sin(angle), cosine = std::cos(angle);
        point.pos.x = place.x + (at.x * cosine + at.z * sine) * size;
        point.pos.y = place.y + at.y * size;
        point.pos.z = place.z + (at.z * cosine - at.x * sine) * size;
        point.rot.y += angle;
    }

    void ReadCells() {
        const int width = text.Whole(0);
        const int height = text.Whole(0);
        // ReadPartShape knows nothing of the source, so its error goes through Fail(), like the
        // others found in the text.
        try {
            part.shape = ReadPartShape(width, height, text.Word());
        } catch (const std::runtime_error& error) {
            text.Fail(error.what());
        }
    }

    void ReadElement() {
        // MakeInfo gives each element a fixed slot in the header, and one too many would be
        // written outside of them.
        if (part.elements.size() == kPartsElements) text.Fail("a part has up to six elements");
        Part::Element element{.value = text.Whole(0), .names = {}};
        while (text.HasMore()) {
            if (!element.names.empty()) element.names += ' ';
            element.names += text.Word();
        }
        part.elements.push_back(element);
    }

    ByteVector ReadPartModel(const fs::path& file) {
        const SourceModel model = ReadModel(file, text.Values());
        // Kept for NotePart, which ConvertPart calls when the whole part has been read.
        for (const std::string& name : PicturesOf(model)) part.pictures.push_back({file, name});
        return MakeModelFile(model, file);
    }

    bool ReadModels(const std::string& word) {
        const auto found = std::ranges::find(kModelWords, word, &ModelWord::word);
        if (found == std::end(kModelWords)) return false;
        // The first file is a must, the others are not: `model a b` fills two levels and leaves
        // two empty.
        for (int i = 0; i < found->count && (i == 0 || text.HasMore()); i++) {
            const fs::path file = text.Beside(text.Word());
            // Without models the names are still read, so the line is used up in the same way.
            if (withModels) part.models[found->first + i] = ReadPartModel(file);
        }
        return true;
    }

    void ReadPoint(const std::string& word) {
        const auto found = std::ranges::find(kPointWords, word, &PointWord::word);
        if (found == std::end(kPointWords)) text.Fail("unknown word \"" + word + "\"");
        EPARTS_FUNC_DATA point{};
        point.kind = found->kind;
        // Stays 1 unless the line says `set`.
        point.flag_init = 1;
        point.matrix = kUnitMatrix;
        if (point.kind == kFuncObjAnime) {
            ReadAnimation(point);
        } else if (point.kind == kFuncCamera) {
            ReadCamera(point);
        } else {
            // The number of those that have one comes first.
            const bool isEffect = point.kind == kFuncTimer || point.kind == kFuncSound || IsFire(point.kind);
            // After `fire`, a number would be taken for a detail and fail as an unknown word.
            if (!isEffect) ReadNumber(point);
        }
        while (text.HasMore()) ReadDetail(point);
        // Looked at after all details, because `frame` can stand anywhere among them.
        const std::string_view frame = point.frame;
        if (point.kind == kFuncTimer && (frame == "win1" || frame == "win2"))
            text.Fail(
                "win1 and win2 change by themselves at 21 and 3 o'clock: for other hours, name the frame otherwise");
        // Added only now, so ReadNumber compares the point with earlier ones and not with itself.
        part.points.push_back(point);
    }

    // Two with the same number are one too many: the game finds one of them. An area can have several corners.
    void ReadNumber(EPARTS_FUNC_DATA& point) {
        constexpr int kPeople = 20;  // of a town
        point.id = text.Whole(0);
        // People go from 0 to 19; for the other kinds only negative numbers are refused.
        if (point.id < 0 || (point.kind == kFuncPeople && point.id >= kPeople))
            text.Fail("there is nobody with the number " + std::to_string(point.id));
        // Door 3 and box 3 can both be there, since kind and number must agree. Points from
        // includes count too, as they are in the same list.
        const bool isThere = std::ranges::any_of(part.points, [&](const EPARTS_FUNC_DATA& other) {
            return other.kind == point.kind && other.id == point.id;
        });
        if (isThere && point.kind != kFuncEventArea)
            text.Fail("there is another one with the number " + std::to_string(point.id));
    }

    static bool IsFire(int kind) {
        return kind == kFuncFire || kind == kFuncSmoke || kind == kFuncGlow || kind == kFuncFlame ||
               kind == kFuncGlow2 || kind == kFuncLight || kind == kFuncCandle;
    }

    // Up to four numbers.
    void ReadNumbers(Vector& out) {
        out[0] = text.Number();
        // `size 2 3 at` takes 2 and 3 and leaves `at` to ReadDetail; the last two numbers stay as
        // they were.
        for (int i = 1; i < 4 && text.HasMore() && IsNumber(); i++) out[i] = text.Number();
    }
    // Goes by the first letter alone. HasMore() has to be asked before, because strchr also finds
    // the zero that ends its string.
    bool IsNumber() { return std::strchr("-.0123456789", text.Peek()) != nullptr; }

    // Takes one word and what belongs to it. ReadPoint calls it until the line is used up, so
    // details can come in any order.
    void ReadDetail(EPARTS_FUNC_DATA& point) {
        const std::string word = text.Word();
        if (word == "at") {
            point.pos = text.Point();
        } else if (word == "turn") {
            point.rot.y = text.Number() * kDegree;
        } else if (word == "size") {
            ReadNumbers(point.size);
        } else if (word == "value") {
            ReadNumbers(point.value);
        } else if (word == "hours") {
            point.time_on = text.Number();
            point.time_off = text.Number();
            // Each hour is checked by itself, so `hours 20 4` passes although the first is the
            // later one.
            for (const float hour : {point.time_on, point.time_off}) {
                if (hour < 0 || hour > 24) text.Fail("hours go from 0 to 24");
            }
        } else if (word == "frame") {
            const std::string name = text.Word();
            // copy() adds no zero at the end, so the name must be shorter than the field to leave
            // one behind it.
            if (name.size() >= sizeof point.frame) text.Fail("the name " + name + " is too long");
            name.copy(point.frame, name.size());
        } else if (word == "flag") {
            point.flag = text.Whole(0);
        } else if (word == "set") {  // the flag, in a new game
            point.flag_init = 0;
        } else {
            text.Fail("unknown word \"" + word + "\"");
        }
    }

    // Gives the place of the word in the list, counted from 0, or fails.
    template <size_t N>
    int Choose(const char* const (&words)[N]) {
        const std::string word = text.Word();
        const auto found = std::ranges::find(words, word);
        if (found == std::end(words)) text.Fail("unknown word \"" + word + "\"");
        return static_cast<int>(found - words);
    }

    // animate turn loop FRAMES from X Y Z to X Y Z
    void ReadAnimation(EPARTS_FUNC_DATA& point) {
        static constexpr const char* kWhat[] = {"turn", "move", "scale", "color"};
        static constexpr const char* kPatterns[] = {"on",     "loop",   "swing", "once",
                                                    "random", "wander", "grey",  "flicker"};
        // The file holds these places as numbers: `turn loop` gives 0 and 1. A word put in
        // anywhere but at the end would change what the later ones stand for.
        point.pos.x = static_cast<float>(Choose(kWhat));
        point.pos.y = static_cast<float>(Choose(kPatterns));
        const float frames = text.Number();
        // Both words must be there, in this order.
        for (const auto& [word, target] : {std::pair("from", &point.rot), std::pair("to", &point.value)}) {
            if (text.Word() != word) text.Fail(std::string("here \"") + word + "\" is missing");
            *target = text.Point();
            target->w = 0;
        }
        // The change in one frame: from 0 to 90 in 30 frames makes 3. With 0 frames or fewer the
        // steps stay as they were, and nothing is divided by zero.
        for (int axis = 0; axis < 3 && frames > 0; axis++)
            point.size[axis] = (point.value[axis] - point.rot[axis]) / frames;
    }

    // camera NUMBER EYE MIN MAX: the eye, and the box in which the hero is seen from there.
    void ReadCamera(EPARTS_FUNC_DATA& point) {
        point.id = text.Whole(0);
        const Vector eye = text.Point();
        const Vector min = text.Point();
        const Vector max = text.Point();
        point.matrix[3] = eye;
        // The box is kept relative to the eye: with the eye at x 10, a box from 4 to 16 becomes -6
        // to 6.
        point.size = min - eye;
        point.value = max - eye;
    }

    SourceText text;
    bool withModels;
    Part part;
};

// Writes three numbers, 4 bytes apart, and leaves w out.
void PutVector(Writer& out, size_t at, const Vector& v) {
    for (size_t axis = 0; axis < 3; axis++) out.Set(at + 4 * axis, v[static_cast<int>(axis)]);
}

// The header is put down as zeros and filled in as the places become known. They count from the
// start of this section, not of the part's file.
ByteVector MakeInfo(const Part& part) {
    Writer out;
    out.Zeros(PartInfo::kHeaderSize);
    const auto here = [&] { return static_cast<uint32_t>(out.Size()); };
    out.Set<uint32_t>(PartInfo::kOwnSize, PartInfo::kHeaderSize);
    // Without a `cells` line both sides are 0, whatever the shape holds, to agree with the empty
    // list of cells.
    out.Set<int32_t>(PartInfo::kWidth, part.shape.cells.empty() ? 0 : part.shape.width);
    out.Set<int32_t>(PartInfo::kHeight, part.shape.cells.empty() ? 0 : part.shape.height);
    out.Set<int32_t>(PartInfo::kValue, part.value);
    PutVector(out, PartInfo::kPosition, part.place);
    PutVector(out, PartInfo::kRotation, {0, part.turn, 0, 0});
    out.Set(PartInfo::kCells, here());
    out.PutBytes(std::as_bytes(std::span(part.shape.cells)));
    for (size_t i = 0; i < part.elements.size(); i++) {
        out.Set<int32_t>(PartInfo::kElementValues + 4 * i, part.elements[i].value);
        out.Set(PartInfo::kElementNames + 4 * i, here());
        // Two bytes more than the names are long, so "a bc" takes 6.
        out.PutText(part.elements[i].names, part.elements[i].names.size() + 2);
    }
    // Names can end anywhere. MakePartFile puts the section itself at a multiple of 16, so the
    // points lie at one in the file too.
    out.Align(16);
    out.Set(PartInfo::kPoints, here());
    out.Set<uint32_t>(PartInfo::kPointCount, static_cast<uint32_t>(part.points.size()));
    out.PutBytes(std::as_bytes(std::span(part.points)));
    out.Set(PartInfo::kTotalSize, here());
    return out.Take();
}

}  // namespace

static ByteVector MakePartFile(const Part& part) {
    Writer out;
    out.Zeros(PartFile::kHeaderSize);
    // Puts a section at the next multiple of 16 and gives its start: after 100 bytes it begins at
    // 112.
    const auto put = [&](const ByteVector& section) {
        out.Align(16);
        const auto start = static_cast<uint32_t>(out.Size());
        out.PutBytes(section);
        return start;
    };
    out.Set(PartFile::kInfo, put(MakeInfo(part)));
    for (size_t i = 0; i < kPartsModels; i++) {
        // Offset and size of a model that isn't there stay 0 from the header's zeros.
        if (part.models[i].empty()) continue;
        out.Set(PartFile::kModels[i].offset, put(part.models[i]));
        out.Set(PartFile::kModels[i].size, static_cast<uint32_t>(part.models[i].size()));
    }
    return out.Take();
}

ByteVector ConvertPart(const fs::path& source) {
    const Part part = PartParser(SourceText(source), true).Read();
    // Doors from includes are among them, and a set holds each number once.
    std::set<int> doors;
    for (const EPARTS_FUNC_DATA& point : part.points) {
        if (point.kind == kFuncDoor) doors.insert(point.id);
    }
    NotePart(source, part.pictures, doors);
    return MakePartFile(part);
}

// For models that are made already: they replace whatever the text names for the first level and
// the collision, and its other models stay. NotePart isn't called on this way.
ByteVector ConvertPart(SourceText text, const ByteVector& model, const ByteVector& collision) {
    Part part = PartParser(std::move(text), true).Read();
    part.models[kModelLevel0] = model;
    part.models[kModelCollision] = collision;
    return MakePartFile(part);
}

// Goes through the whole source, so a mistake in any line fails here too, even one that has
// nothing to do with the cells.
PartShape ReadPartShape(const fs::path& source) { return PartParser(SourceText(source), false).Read().shape; }

ByteVector MakeScene(const fs::path& folder, const std::vector<NamedFile>& parts) {
    Writer out;
    // Room for the whole table comes first, so entries can be filled by their index while the data
    // grows behind them.
    out.Zeros(PartsTable::kEntries + parts.size() * PartsTable::kEntrySize);
    out.Set<uint32_t>(PartsTable::kCount, static_cast<uint32_t>(parts.size()));
    for (size_t i = 0; i < parts.size(); i++) {
        const fs::path name = parts[i].name;
        if (name.extension() != ".pts") throw SourceError(folder, parts[i].name + " isn't a part");
        const std::string stem = name.stem().string();
        // The name must be shorter than its field, so a zero is left behind it.
        if (stem.size() >= PartsTable::kNameSize) throw SourceError(folder, "the name " + stem + " is too long");
        const size_t entry = PartsTable::kEntries + i * PartsTable::kEntrySize;
        // Has to come before the offset is taken, or the entry would point at the padding instead
        // of the data.
        out.Align(16);
        out.SetText(entry, stem);
        out.Set(entry + PartsTable::kData, static_cast<uint32_t>(out.Size()));
        out.PutBytes(parts[i].data);
    }
    return out.Take();
}
