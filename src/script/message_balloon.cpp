// Speech balloons: drawn as a mask into the texture "fukidashibase", filled with paper, and laid over the screen with
// an outline and a shadow.

#include <algorithm>
#include <cmath>

#include "core/numbers.h"
#include "graphics/framebuffer.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/vecmath.h"
#include "script/formats.h"
#include "script/message_window.h"

using namespace MessageFile;

namespace {

struct Area {
    int left, top, right, bottom;

    void AddPos(int x, int y) {
        left = std::min(left, x);
        top = std::min(top, y);
        right = std::max(right, x);
        bottom = std::max(bottom, y);
    }
};

// All that the balloon covers once it is open, with a little room for its soft edge.
Area AreaOf(const ClsMes& window) {
    constexpr int kEdge = 2;
    const RECT& frame = window.frame;
    // The tips of jagged balloons reach out of the frame.
    const bool isJagged = window.balloonShape > kThought;
    const int tipsX = isJagged ? frame.w / 12 : 0;
    const int tipsY = isJagged ? frame.h / 12 : 0;
    Area area{frame.x - tipsX, frame.y - tipsY, frame.x + frame.w + tipsX, frame.y + frame.h + tipsY};
    area.AddPos(window.scaleCentre.x, window.scaleCentre.y);
    if (window.tailOn) {
        const int radius = window.balloonShape == kThought ? 5 : 0;
        area.AddPos(window.tailTip.x - radius, window.tailTip.y - radius);
        area.AddPos(window.tailTip.x + radius, window.tailTip.y + radius);
        for (const MesPoint& corner : window.tailCorner) area.AddPos(corner.x, corner.y);
    }
    return {area.left - kEdge, area.top - kEdge, area.right + kEdge, area.bottom + kEdge};
}

// Towards the point that the balloon grows from.
float LinerInterpolation(int from, float to, float scale) {
    return static_cast<float>(from) + (to - static_cast<float>(from)) * scale;
}

// Where a line of the screen lies in the mask: the balloon starts at its top. The mask has 224 lines; balloons that are
// taller are drawn at half their height.
struct MaskRows {
    int top;
    int lines;  // of the screen, for a line of the mask

    explicit MaskRows(const Area& area) : top(area.top), lines(area.bottom - area.top > kFieldHeight ? 2 : 1) {}
};

using Box = CRect<float>;

struct EdgePoint {
    float width, height;
    float next;
};

class MaskPen {
public:
    MaskPen(GsRegisterWriter& gs, const ClsMes& window, const MaskRows& rows) : gs(gs), window(window), rows(rows) {}

    void BeginFan() { gs.Add(kGsPRIM, kPrimTriangleFan); }
    void Point(float x, float y) {
        x = LinerInterpolation(window.scaleCentre.x, x, window.scale);
        y = LinerInterpolation(window.scaleCentre.y, y, window.scale) - static_cast<float>(rows.top);
        gs.Add(kGsXYZ2, GsXyz(kScreenX + ToInt(x * 16), kScreenY + ToInt(y * 16 / static_cast<float>(rows.lines)), 0));
    }

    // A fan around the middle of a box. `edge` gives for each of its points how far it lies from the middle, as a part
    // of the box, and how far the next one is, in 128ths of a turn.
    template <typename Edge>
    void Round(const Box& box, Edge edge) {
        constexpr int kMostPoints = 64;
        constexpr float kTurn = 128;
        const auto point = [&](const EdgePoint& at, float angle) {
            const float turn = angle * (2 * kPi) / kTurn;
            Point(box.x + (0.5f + at.width * std::cos(turn)) * box.w,
                  box.y + (0.5f + at.height * std::sin(turn)) * box.h);
        };
        BeginFan();
        Point(box.x + box.w / 2, box.y + box.h / 2);
        float angle = 0;
        for (int i = 0; i < kMostPoints && angle < kTurn; i++) {
            const EdgePoint at = edge(i);
            point(at, angle);
            angle += at.next;
        }
        point(edge(0), 0);
    }
    void Ellipse(const Box& box) {
        Round(box, [](int) { return EdgePoint{0.5f, 0.5f, 4}; });
    }

private:
    GsRegisterWriter& gs;
    const ClsMes& window;
    const MaskRows& rows;
};

// A cloud with soft bumps. `variant` 0 to 3 turns it over.
void DrawBumps(MaskPen& pen, const Box& box, int variant) {
    static constexpr struct {
        float x, y;
    } kOutline[] = {{0.5f, 0.5f},   {0.02f, 0.29f}, {0.22f, 0.03f}, {0.51f, 0.06f}, {0.73f, 0.0f},
                    {0.92f, 0.1f},  {0.98f, 0.36f}, {0.98f, 0.74f}, {0.9f, 0.91f},  {0.7f, 0.99f},
                    {0.43f, 0.91f}, {0.2f, 0.97f},  {0.03f, 0.8f},  {0.0f, 0.52f},  {0.02f, 0.29f}};
    pen.BeginFan();
    for (const auto& [x, y] : kOutline) {
        pen.Point(box.x + (variant & 1 ? 1 - x : x) * box.w, box.y + (variant & 2 ? 1 - y : y) * box.h);
    }
}

void DrawTail(MaskPen& pen, const ClsMes& window) {
    const auto [tipX, tipY] = window.tailTip;
    if (window.balloonShape == kThought) {  // two small circles
        const auto circle = [&](int x, int y, int size) {
            const auto f = [](int value) { return static_cast<float>(value); };
            pen.Ellipse({f(x) - f(size) / 2, f(y) - f(size) / 2, f(size), f(size)});
        };
        circle((window.tailBase.x + tipX) / 2, (window.tailBase.y + tipY) / 2, 20);
        circle(tipX, tipY, 10);
        return;
    }
    pen.BeginFan();
    for (const MesPoint& point : {window.tailTip, window.tailCorner[0], window.tailCorner[1]}) {
        pen.Point(static_cast<float>(point.x), static_cast<float>(point.y));
    }
}

void DrawShape(MaskPen& pen, const ClsMes& window) {
    const Box box{static_cast<float>(window.frame.x), static_cast<float>(window.frame.y),
                  static_cast<float>(window.frame.w), static_cast<float>(window.frame.h)};
    const auto& step = window.outlineStep;
    const auto& radius = window.outlineRadius;
    switch (window.balloonShape) {
        case kBumps: DrawBumps(pen, box, ToInt(step[0])); break;
        case kSpikes:
            pen.Round(box, [&](int i) {
                return i % 2 ? EdgePoint{0.45f, 0.425f, step[i]} : EdgePoint{0.5f, 0.5f, step[i]};
            });
            break;
        case kThought: {
            const auto shift = static_cast<float>(window.charWidth);
            const float height = box.h / 2 + 1.5f * static_cast<float>(window.linePitch);
            pen.Ellipse({box.x, box.y, box.w - shift, height});
            pen.Ellipse({box.x + shift, box.y + box.h - height, box.w - shift, height});
            break;
        }
        default: pen.Round(box, [&](int i) { return EdgePoint{radius[i], radius[i], step[i]}; });
    }
    if (window.tailOn) DrawTail(pen, window);
}

// The paper covers the balloon's part of the mask, but shows only where the shape has been drawn.
void FillWithPaper(GsRegisterWriter& gs, const CTexture& paper, const Area& part, uint8_t alpha) {
    constexpr int kTile = 128;
    sceGsTest insideShape = kTestNone;
    insideShape.DATE = 1;
    insideShape.DATM = 1;
    gs.Add(kGsTEST_1, insideShape);
    gs.Add(kGsTEX1_1, kFilterSmooth);
    gs.Add(kGsTEX0_1, paper.tex0);
    gs.Add(kGsPRIM, kPrimSprite | kPrimTextured | kPrimUV);
    gs.Add(kGsRGBAQ, GsRgbaq(128, 128, 128, alpha));
    for (int y = 0; y < part.bottom; y += kTile) {
        for (int x = part.left / kTile * kTile; x < part.right; x += kTile) {
            gs.Add(kGsUV, GsUv(0, 0));
            gs.Add(kGsXYZ2, GsXyz(kScreenX + x * 16, kScreenY + y * 16, 0));
            gs.Add(kGsUV, GsUv(kTile * 16, kTile * 16));
            gs.Add(kGsXYZ2, GsXyz(kScreenX + (x + kTile) * 16, kScreenY + (y + kTile) * 16, 0));
        }
    }
}

void MakeFukidashi(const ClsMes& window, const CTexture& target, const Area& whole, const MaskRows& rows,
                   uint8_t alpha) {
    // With a pixel more, for the filter.
    const Area part{std::max(whole.left - 1, 0), -1, std::min(whole.right + 1, kFieldWidth),
                    std::min((whole.bottom - whole.top) / rows.lines + 1, kFieldHeight)};
    const CTexture* paper = TexManager.GetTexture("fuki256", -1);
    sceGsTex0 screen;
    MGGetFBuffTex(&screen);
    GsFlatWriter gs(GetVif1Packet());
    gs.Add(kGsCLAMP_1, kClampBoth);  // ground repeats its textures
    gs.Add(kGsFRAME_1, FrameFromTex0(target.tex0));
    gs.Add(kGsPRIM, kPrimSprite);
    gs.Add(kGsRGBAQ, GsRgbaq(0, 0, 0, 0));
    gs.Add(kGsXYZ2, GsXyz(kScreenX + part.left * 16, kScreenY + part.top * 16, 0));
    gs.Add(kGsXYZ2, GsXyz(kScreenX + part.right * 16, kScreenY + (part.bottom + 1) * 16, 0));
    gs.Add(kGsRGBAQ, GsRgbaq(0xBF, 0xBF, 0xBF, 0x80));
    MaskPen pen(gs, window, rows);
    DrawShape(pen, window);
    if (paper) FillWithPaper(gs, *paper, part, alpha);
    gs.Add(kGsFRAME_1, FrameFromTex0(screen));
    gs.Add(kGsTEXFLUSH, 0);
}

// Lays a part of the mask over the part of the screen that it was drawn for.
class Compositor {
public:
    Compositor(const CTexture& mask, const MaskRows& rows) : mask(mask), rows(rows) {}

    void Shadow(const Area& area, int dx, int dy, uint8_t alpha) const {
        set2DSprite(GetVif1Packet(), &mask, {area.left + dx, area.top + dy, Width(area), Height(area)}, SourceOf(area),
                    0, 0, 0, alpha);
    }
    // The corners' brightness: top-left, top-right, bottom-left, bottom-right.
    void Paper(const Area& area, uint8_t c0, uint8_t c1, uint8_t c2, uint8_t c3) const {
        if (Width(area) <= 0 || Height(area) <= 0) return;
        const spRGBA corner[] = {{c0, c0, c0, 128}, {c1, c1, c1, 128}, {c2, c2, c2, 128}, {c3, c3, c3, 128}};
        set2DSprite(GetVif1Packet(), &mask, {area.left, area.top, Width(area), Height(area)}, SourceOf(area),
                    &corner[0], &corner[1], &corner[2], &corner[3], 0);
    }

private:
    static int Width(const Area& area) { return area.right - area.left; }
    static int Height(const Area& area) { return area.bottom - area.top; }
    RECT SourceOf(const Area& area) const {
        return {area.left, (area.top - rows.top) / rows.lines, Width(area), Height(area) / rows.lines};
    }

    const CTexture& mask;
    const MaskRows& rows;
};

}  // namespace

void ClsMes::DrawBalloon() const {
    const CTexture* target = TexManager.GetTexture("fukidashibase", -1);
    if (!target || scale <= 0) return;
    const auto opacity = static_cast<uint8_t>(std::clamp(alpha, 0, 128));
    const Area whole = AreaOf(*this);
    const MaskRows rows(whole);
    MakeFukidashi(*this, *target, whole, rows, opacity);

    // What the balloon covers now, as far as the mask has it.
    const auto grown = [&](int centre, int at) {
        return ToInt(LinerInterpolation(centre, static_cast<float>(at), scale));
    };
    const auto growX = [&](int x) { return std::clamp(grown(scaleCentre.x, x), 0, kFieldWidth); };
    const auto growY = [&](int y) {
        return std::clamp(grown(scaleCentre.y, y), rows.top, rows.top + kFieldHeight * rows.lines);
    };
    const Area now{growX(whole.left), growY(whole.top), growX(whole.right), growY(whole.bottom)};

    setbilinear(1);
    const Compositor compositor(*target, rows);
    static constexpr MesPoint kShadows[] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}, {5, 5}};
    for (const MesPoint& offset : kShadows) compositor.Shadow(now, offset.x, offset.y, opacity);

    // Darker towards the edge.
    constexpr uint8_t kEdge = 96, kMiddle = 128;
    compositor.Paper(now, kEdge, kEdge, kEdge, kEdge);
    const int x[] = {now.left, growX(frame.x + frame.w / 6), growX(frame.x + frame.w * 5 / 6), now.right};
    const int y[] = {now.top, growY(frame.y + frame.h / 6), growY(frame.y + frame.h * 5 / 6), now.bottom};
    const auto brightness = [](int column, int row) { return column % 3 == 0 || row % 3 == 0 ? kEdge : kMiddle; };
    for (int row = 0; row < 3; row++) {
        for (int column = 0; column < 3; column++) {
            compositor.Paper({x[column], y[row], x[column + 1], y[row + 1]}, brightness(column, row),
                             brightness(column + 1, row), brightness(column, row + 1), brightness(column + 1, row + 1));
        }
    }
}
