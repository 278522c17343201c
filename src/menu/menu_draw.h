// What all menu screens draw with: sprites, fills, the stilled picture of the world, frames, the hand, numbers.
//
// Everything goes into the frame's list at once. Destinations count a 640 x 448 screen, sources texels; colours and
// alpha: 128 is neutral. A missing texture draws nothing. Item icons and those of the main menu: menu_icons.h.

#pragma once

#include <initializer_list>
#include <span>

#include "core/gamepad.h"
#include "graphics/mglib.h"
#include "sound/effects.h"

struct CTexture;

inline constexpr RECT MenuDispRc{0, 0, 640, 448};

// The textures that several screens share, null while they aren't loaded. EnterMenuTextures() looks them up.
extern CTexture* StayTex;        // "stayframe": frames, hands, digits, icons of the main menu
extern CTexture* WepIcon;        // "wepicon": weapons and attachments
extern CTexture* ItemIcon;       // "itemicon"
extern CTexture* PerBoardTex;    // "perbrd": the personal board
extern CTexture* WepStatus;      // "wepstatus"
extern CTexture* BtStatus;       // "btstatus2"
extern CTexture* MenuCharaFace;  // "charaface": the six, 106 x 106, and small signs (menu_icons.h)
extern CTexture* CharaStatus;    // "status": plates and bars
extern CTexture* VillageName;
extern CTexture* VillageBar;
void FindMenuTextures();

// --- Sprites and fills

void DrawMenu2DSprite(const CTexture* texture, const RECT& destination, const RECT& source, int alpha);
void DrawMenu2DSprite(const CTexture* texture, const RECT& destination, const RECT& source, int r, int g, int b,
                      int alpha);
// A colour for each corner: top left, top right, bottom left, bottom right.
void DrawMenu2DSprite(const CTexture* texture, const RECT& destination, const RECT& source, const spRGBA& c0,
                      const spRGBA& c1, const spRGBA& c2, const spRGBA& c3);
void DrawMenuColorGradation(const RECT& rectangle, const spRGBA& c0, const spRGBA& c1, const spRGBA& c2,
                            const spRGBA& c3);
void DrawMenuSideGradation(const RECT& rectangle, const spRGBA& left, const spRGBA& right);
void AllFillBoxForMenu(int r, int g, int b, int alpha);
void AllFadeForMenu(int alpha);  // black over the whole screen: 128 hides it

void MenuTextureReload(int block);                // before its textures are drawn. "stayframe" is always there
void MenuTextureReload(const CTexture* texture);  // the block that it lies in
// Deletes texture blocks and moves the rest together.
void MenuTextureDelete(std::span<const int> blocks);
void MenuTextureDelete(std::initializer_list<int> blocks);

// Cuts a sprite of height h at y, whose texture begins at row v, to the rows from `top` to before `bottom`.
void MenuTextureClip(int& y, int& v, int& h, int top, int bottom);

// --- The picture behind the menus

// The stilled picture of the world ("frame_image"): 128 as it was, 64 dimmed.
void FrameImageDraw(int bright, int alpha);
// Covers what was drawn by a part of it, dimmed; alphas are those of the upper and the lower edge.
void FrameImageCover(const RECT& place, const RECT& source, int topAlpha, int bottomAlpha);
void DrawFullSizePicture(const CTexture* texture, int x, int y, int alpha);
// A picture over the whole screen that is transparent between leftEnd + leftWidth and rightStart, with soft edges.
// mode 1: the edges stay half opaque.
void FadeTexX(int leftEnd, int leftWidth, int rightStart, int rightWidth, const char* name, int mode);

// --- Sounds

// kSoundCursor, kSoundDecide and kSoundCancel (also a refusal) stand in sound/effects.h. Negative: none.
inline constexpr int kSoundPutIn = 5;
inline constexpr int kSoundTakeOut = 6;
void ComMenuSePlay(int sound);

// --- The controller

// While a screen is open the left stick gives directions, and held ones repeat, every `interval` frames.
void MenuPadOn(int buttons = kPadDirections, int interval = 5);
void MenuPadOff();
void TitlePadOn();  // the title has a column of lines

// --- The hand, and whatever else moves a little

// A quarter of the way, each frame. True: it was less than `near` away, and is there now.
bool Glide(float& value, float target, int near = 1);

// The phase of all that wobbles. A menu sets it to 0 when it opens and calls StepCursorVibe() once a frame.
extern int CursorVibeCnt;
void StepCursorVibe();

void DrawObjectVibe(int x, int y, const CTexture* texture, const RECT& source, int bright, int alpha);
enum MenuHand { kHandPoints = 64, kHandOverThing = 96, kHandHolds = 128 };
void DrawMenuObjectVibe(int x, int y, int shadow, int hand);

// --- Frames

// The dark window of help texts. Its middle is 16 x wScale by 22 x hScale; around it lie 24 at the sides, 22 above and
// below.
void MenuHelpWinDraw(int x, int y, float wScale, float hScale, int alpha);
void MenuHelpWinDraw(int x, int y, float wScale, float hScale, int alpha, int u, int v, const CTexture* texture);
void MenuHelpWinDraw2(int x, int y, float width, float height, int alpha, int u, int v, const CTexture* texture);

// Four corners that close in on a rectangle. `kind` 0: small ones, 1: large ones.
void DrawMenuWaku(float x, float y, int w, int h, int kind, const CTexture* texture, int alpha);
// An empty frame with the caption "nothing".
void DrawMenuNothing(int x, int y, int w, int h, const char* texture, int alpha);
void DrawDngYesNoDialog(int x, int y, int alpha);
// The hand beside one of the two, 0 or 1. It glides from one to the other; with handY 0 it begins where it points.
void DrawYesNoHand(int x, int y, int answer, float& handY);

// Colours of the corners of filled boxes, 0 to 25.
const spRGBA (&GetGradationColorInfo2(int i))[4];

// Two arrows that pulse at both ends, for L1 and R1.
void DrawBtlMenuLRCursor(int x, int y, int width, int alpha);

// A bar that is filled by now / most, 16 high. `gradation` is that of its filling.
enum BarColour { kBarLife = 22, kBarLowLife = 23, kBarLeastLife = 24, kBarWeapon = 25 };
void DrawStatusBar(int x, int y, int length, float now, float most, int gradation, int alpha);
int LifeColour(float now, float most);

// --- Numbers

int GetNumberKeta(int n);  // how many digits
// Right-aligned. `digit` is the cell of the 0, the others follow to its right. Returns the left edge.
int DrawMenuNumber(int n, int x, int y, const CTexture* texture, const RECT& digit, int spacing, int alpha);
int DrawMenuNumber(int n, int x, int y, const RECT& digit, const CTexture* texture, int spacing, int clipTop,
                   int clipBottom, int alpha);
int DrawMenuNumber(int n, int x, int y, const RECT& digit, const CTexture* texture, int spacing, int r, int g, int b,
                   int alpha);
// "12/50", ending at x. Below 30 percent in the warning colour.
void DrawStatusNumberNowAndMax(int now, int most, int x, int y, int spacing, int alpha);
