// Message windows.
//
// A window opens a numbered message of its message file: in a speech balloon that grows out of a point and whose tail
// points at the speaker, or in a frame, or without either. It writes the text letter by letter and waits at the end of
// each page. Its user calls Step() and DrawMesWin() once a frame and asks State(); the text goes on only while the
// window is drawn. A closed window costs nothing.
//
//     MesSetup setup{.text = {100, 322}, .lines = 4};
//     setup.SetStyle(kMesAloneWide);
//     window.OpenAfresh(100, setup);
//
// Whatever MesSetup holds can be changed while the window is open, too. To close it, clear `opening`: a balloon
// shrinks. MakeMesWin(-1) empties it at once.
//
// Its textures lie in a block of their own: "gaiji" (letters), "fuki256" (paper), "syst04" (page cursor) and the render
// target "fukidashibase" for balloons; frames are drawn from "stayframe". A missing texture draws nothing.

#pragma once

#include "graphics/mglib.h"
#include "graphics/texture_blocks.h"
#include "platform/reader.h"

class CCharacter;
struct CTexture;

// Loads its pictures and the target for balloons, by way of the buffer. Once for each mode that has windows.
void LoadMessageTextures(Bytes readBuffer);

enum MES_STATE { kMesClosed, kMesOpening, kMesWriting, kMesShown, kMesClosing, kMesPageEnd };

// Places on the 640 x 448 screen.
struct MesPoint {
    int x = 0, y = 0;
};

// Colours of text, as indices. Every other one up to 19 is grey.
enum MesColour : uint8_t {
    kMesDark = 1,
    kMesWhite = 2,
    kMesYellow = 3,
    kMesCyan = 4,
    kMesGreen = 5,
    kMesOpaqueDark = 6,
    kMesGold = 7,
    kMesViolet = 17,
    kMesAlarm = 255,  // red, blinking
};

enum MesOutline { kOutlineNone, kOutlineWhite, kOutlineBlack, kOutlineAround, kOutlineDeep };

enum MesFont { kFontByWidth, kFontLarge, kFontSmall };

// One letter, or another thing that takes its turn when the text appears.
struct MES_GLYPH {
    uint16_t code = 0;
    int16_t x = 0, y = 0;  // from the text's origin
    uint8_t colour = 0;
    uint8_t pause = 0;      // frames, once it has appeared
    bool inserted = false;  // a code of an inserted text that only takes room there
};

// The codes of one message (MessageFile::Code), without its end; false: there is no such message. It reads as ended
// where its file ends.
class MessageText {
public:
    MessageText() = default;
    explicit MessageText(ConstBytes codes) : codes(codes), found(true) {}
    explicit operator bool() const { return found; }
    uint16_t operator[](size_t i) const;

private:
    Reader codes;
    bool found = false;
};

// How a window looks and behaves, all at once: a style, or the user's own choice of fields.
enum MES_STYLE {
    kMesBalloon,
    kMesAlone,      // white letters without anything around them
    kMesFramed,     // white letters in a frame, without the sign that asks to go on
    kMesAloneWide,  // for books and titles
    kMesAloneDark,
};

struct MesSetup {
    static constexpr int kLinePositions = 10;

    // --- Letters and their room

    MesPoint text{100, 50};  // top left of the text
    int charWidth = 11;
    int linePitch = 20;
    int columns = 70;  // nominal size, in letters
    int lines = 10;
    MesFont fontMode = kFontByWidth;
    bool narrowSymbols = false;  // i, l and the apostrophe take 5 pixels
    int alpha = 128;
    MesColour defaultColour = kMesDark;
    MesColour colour = kMesDark;
    MesOutline outlineStyle = kOutlineDeep;
    bool verticalCentring = true;  // within `lines`, for windows without a balloon
    MesPoint linePosition[kLinePositions] = {
        {-1, -1}, {-1, -1}, {-1, -1}, {-1, -1}, {-1, -1},
        {-1, -1}, {-1, -1}, {-1, -1}, {-1, -1}, {-1, -1}};  // for each line a place of its own; -1: none
    int textureBlock = kMessageBlock;                       // sent again before the window is drawn

    // --- Balloon and frame

    bool animated = true;  // a balloon that grows and shrinks
    bool frameOn = false;  // a frame, for windows that aren't animated
    // 0: the best place. 1 to 9: a cell of the screen, from the top left to the bottom right. -1: stays where it is.
    int anchor = 0;
    int fixedFrameWidth = 0;  // 0: as wide as the text needs
    int fixedFrameHeight = 0;
    MesPoint scaleCentre{320, 224};  // the balloon grows from here
    float openStep = 0.01f;          // of `scale`, a frame
    bool tailOn = true;
    MesPoint tailTarget{320, 200};
    MesPoint tailBase{300, 200};
    int tailHalfWidth = 8;
    int tailLength = 64;

    // --- How the text appears

    float revealSpeed = 0.5f;      // letters a frame. 0: the rest of the page at once, then the base speed again
    float baseRevealSpeed = 0.5f;  // 0: all pages so
    bool autoPage = false;         // pages turn by themselves
    int autoPageLimit = 0;         // not before so many frames
    bool pageCursorOn = true;      // the sign that asks to go on
    bool cursorAlways = false;

    // --- Choices

    int selectedLine = -1;       // the cursor stands there; negative: there is none
    bool lineHighlight = false;  // true: the selected line is bright, false: all others

    // --- What messages insert

    int systemSlot[10] = {-1, -1, -1, -1, -1, -1, -1, -1, -1, -1};  // system messages; negative: none
    int valueSlot[8] = {};
    int value = 0;
    bool signOn = false;        // numbers above 0 get a plus sign,
    bool plainSlots = false;    // but not those of valueSlot
    bool showZero = true;       // false: 0 is left out
    bool narrowDigits = false;  // three quarters of a letter wide

    void SetStyle(MES_STYLE style);
    // The same by the numbers of scripts. 0: a balloon. 1: text at once. 3: in a frame. 2, 4, 5: text alone.
    void SetMesFukidashi(int variant);
    // Less than a style, by numbers of its own. 0: a balloon. 1: text at once, light grey. 2: as it is, but pages turn
    // by themselves. 4: at once, gold.
    void Preset(int style);
};

// What a window shows at the moment. To be read; only `opening` and `frame` are set from outside, too.
struct MesProgress {
    static constexpr int kGlyphs = 700;  // of a message: the rest is cut off

    int openMessage = -1;  // -1 makes the next MakeMesWin open anew
    bool opening = true;   // false: it closes
    bool closes = false;   // so that the next MakeMesWin opens anew: Close()
    float scale = 0;       // 0 closed, 1 open
    RECT frame{100, 50, 770, 200};
    int neededColumns = 70;
    int neededLines = 10;
    int textWidth = 0;  // pixels
    int textHeight = 0;
    int balloonShape = 0;  // MessageFile::kBumps...
    MES_GLYPH glyph[kGlyphs];
    int glyphCount = 0;
    int entryTotal = 0;  // of the last message that was found
    int revealedCount = 0;
    float revealPosition = 0;
    int pageFirst = 0;
    int nextPageFirst = 0;
    bool pageWait = false;  // at the end of a page
    int pauseCounter = 0;
    int frameTimer = 0;      // since the page began
    int cursorOffset = 0;    // of the choice cursor, which glides
    MesPoint tailCorner[2];  // of the tail as it is now
    MesPoint tailTip;
    float outlineStep[64] = {};  // the balloon's edge: no two are alike
    float outlineRadius[64] = {};
};

class ClsMes : public MesSetup, public MesProgress {
public:
    // --- Message files. They stay where they are.

    void SetBuff(ConstBytes file) { messages = file; }
    ConstBytes GetBuff() const { return messages; }
    // What messages insert by number: names of things, places and people.
    void SetBuff_system(ConstBytes file) { systemMessages = file; }
    MessageText GetTextLineDataTop(int number) const;
    MessageText GetTextLineDataTop_system(int number) const;

    // --- Running

    // Opens a message in a window as good as new: of its last user only the files are left.
    void OpenAfresh(int number, const MesSetup& setup = {});
    // Opens a message in the window as it is. The one that is open already turns its page. Negative: none. The result
    // is always 0.
    int MakeMesWin(int number);
    void Step();
    void DrawMesWin();
    MES_STATE State() const;
    void GoNextPage();  // when it waits at the end of a page
    // A balloon shrinks first. The same message opens afresh afterwards.
    void Close();
    // Closed and empty, without choices and inserted values. Place, size of letters, style, speed and files stay.
    void Reset();

    // --- Places

    // Where the window covers neither of two points and is far from both, or where `anchor` says. The tail points at
    // the first, the speaker. It covers as few of the faces as it can.
    void AutoSet(const MesPoint& speaker, const MesPoint& listener, std::span<const RECT> faces = {});
    // Only the tail, while the picture moves.
    void PointAt(const MesPoint& speaker);
    // The same with characters. With one of them missing the window stays where it is.
    void AutoSet(const CCharacter* speaker, const CCharacter* listener);

    // --- Sizes

    // Most letters in a line, most line breaks on a page, pixels of the widest line, pixels of the line breaks.
    void NeedMesWinWH(int number, int (&out)[4]) const;
    // Of the longer of the text's first two lines. Negative: no such text.
    int GetMesLen_system(int code) const;
    int GetMesWidth_system(int number) const;

private:
    static constexpr int kFewestColumns = 4;  // of a balloon; shorter texts stand in its middle

    // Layout (message_layout.cpp).
    void InitMesWinTbl();
    bool MakeMesWinTbl(int number);

    // Behaviour (message_window.cpp).
    void Open(int number);
    void MakeOutline();
    void PlaceText();
    void AimTail();
    void MyTextureMake();
    enum Revealed { kRevealedOne, kRevealedPage, kRevealedAll };
    Revealed MyTextureMake_sub();
    void TurnPageByItself();

    // Drawing (message_draw.cpp, message_balloon.cpp).
    void PlaceFrame(const MesPoint& centring);
    void DrawText(const MesPoint& centring) const;
    void DrawCursors(const MesPoint& centring);
    void DrawBalloon() const;

    ConstBytes messages;
    ConstBytes systemMessages;
};

// The windows that the whole game shares.
extern ClsMes CommonMenuMes2;  // help texts of the menus

extern int MesAbsDrawOff;  // not 0: windows aren't drawn; their texts go on

// Where the balloon's tail points: a character's head.
MesPoint GetScrPosFromChar(const CCharacter& character);

inline constexpr RECT kSafeArea{16, 16, 608, 416};  // what every television shows

// Moves a box to a cell of an area, as the anchors 1 to 9 count them. Other anchors leave it.
void GetPos_AbsPosSet(const RECT& area, int anchor, RECT& box);
// A frame drawn from a texture's part of 64 x 64: corners of 16 x 14, the rest stretched.
void MyMenuHelpWinDraw(const RECT& frame, int alpha, int u, int v, const CTexture* texture);
