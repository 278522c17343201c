// The twenty largest fish.

#include <algorithm>

#include "core/development.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "graphics/sprite.h"
#include "menu/menu_draw.h"
#include "menu/menu_messages.h"
#include "party/rare_fish.h"
#include "party/save_data.h"
#include "screens/shops/fish_list_local.h"
#include "screens/shops/fishing_counter.h"

static constinit FISH_LIST records;

// last is set after Open, which puts every field back to its default. 19 is the index of the
// twentieth line.
void InitFishRecordView(std::span<const int> blocks) {
    records.Open("fishrec.pak", blocks[0]);
    records.last = 19;
}

static void ShowLines() {
    int names[FISH_LIST::kLines];
    for (int i = 0; i < FISH_LIST::kLines; i++) {
        // A place without a record gives a null pointer; message 0 then leaves its name out.
        const SV_FISHING_RANK* rank = SaveData->GetFishingRank(records.top + i);
        names[i] = rank ? GetFishMsgNo(rank->kind) : 0;
    }
    records.ShowNames(names);
}

// 1: it has closed.
static int FishRecordViewKey() {
    switch (records.state) {
        case FISH_LIST::kOpens:
            records.Load("fishrec.img", "fprecbrd");
            // Counts on while the files are still loading. If they come after frame 32, the board
            // appears at full strength at once, and HasOpened waits for both.
            records.frame++;
            if (records.HasOpened()) records.state = FISH_LIST::kChooses;
            break;
        case FISH_LIST::kCloses: records.frame++; return records.HasClosed();
        default:
            records.MoveCursor();
            if (GamePad.Down(kPadCircle)) {
                records.state = FISH_LIST::kCloses;
                // The count still stands at 33 or more from the opening; without the reset
                // HasClosed would be true in the next frame.
                records.frame = 0;
            }
            if (DebugMode && GamePad.Down2(kPadCross)) {
                const int fish = GameRand() % 18;
                SaveData->SetFishingRank(fish, static_cast<float>(GameRand() % 20));
            }
    }
    // Comes after the cursor has moved, so the names fit the top line that is drawn in this frame.
    if (records.loaded) ShowLines();
    return 0;
}

static void DrawLine(int x, int y, int index, int alpha) {
    const bool chosen = index == records.cursor;
    // The first place keeps its own badge even under the cursor; the others change theirs.
    const int badge = index == 0 ? 352 : chosen ? 416 : 384;
    const RECT digit{344, chosen ? 238 : 220, 14, 18};
    DrawMenu2DSprite(records.board, {x + 34, y + 20, 32, 26}, {badge, 0, 32, 27}, alpha);
    const int number = index + 1;
    // Index 8 is number 9 and goes to x + 54; index 9 is number 10, has two digits and goes to x +
    // 61.
    DrawMenuNumber(number, x + (GetNumberKeta(number) > 1 ? 61 : 54), y + 24, records.board, digit, 0, alpha);
    const SV_FISHING_RANK* rank = SaveData->GetFishingRank(index);
    const int size = rank ? ToInt(rank->size) : 0;
    // Without a record, or with a size that comes out as 0, the line shows only its badge and
    // number.
    if (size <= 0) return;
    DrawMenuNumber(size, x + 272, y + 24, records.board, digit, 0, alpha);
    // This picture lies right behind the ten digits in the texture: 10 times 14 is the 140 added
    // here.
    DrawMenu2DSprite(records.board, {x + 272, y + 22, 28, 18}, {digit.x + 140, digit.y, 28, 18}, alpha);
}

static void DrawBoard(int alpha) {
    const int x = FISH_LIST::kBoardX, y = FISH_LIST::kBoardY;
    const auto draw = [&](int dx, int dy, const RECT& source, int height) {
        DrawMenu2DSprite(records.board, {x + dx, y + dy, source.w, height}, source, alpha);
    };
    draw(0, 0, {0, 0, 352, 208}, 208);
    draw(16, -14, {352, 26, 68, 28}, 27);
    draw(100, -14, {352, 54, 68, 28}, 27);
    draw(190, -14, {352, 82, 116, 28}, 27);
    // top runs from 0 to 15, so the thumb moves down by 94.5 at most, before ToInt. With its two
    // ends it is 31 tall.
    records.DrawThumb(x + 324, y + 42 + ToInt(6.3f * static_cast<float>(records.top)), 272, 23, alpha);
    for (int i = 0; i < FISH_LIST::kLines; i++) {
        const int lineY = y + 6 + FISH_LIST::kPitch * i;
        DrawLine(x, lineY, records.top + i, alpha);
        // FishRecordViewDraw draws the names after this board, so their positions have to be set
        // here first.
        AtoraNameMes.linePosition[i] = {x + 80, lineY + 20};
    }
    // The last 40 is the height; the fade still comes from the captured alpha.
    if (GetVostelTirevunFlag()) draw(308, 182, {472, 180, 40, 40}, 40);
}

static void FishRecordViewDraw() {
    setbilinear(0);
    records.DrawBehind();
    StepCursorVibe();
    if (records.loaded) {
        const int alpha = records.Alpha();
        records.DrawTitle(268, alpha);
        DrawBoard(alpha);
        AtoraNameMes.alpha = alpha;
        AtoraNameMes.Step();
        AtoraNameMes.DrawMesWin();
        records.DrawHand(FISH_LIST::kBoardX - 6,
                         FISH_LIST::kBoardY + 20 + FISH_LIST::kPitch * (records.cursor - records.top));
    }
    setbilinear(1);
}

int FishRecordViewLoop() {
    const int closed = FishRecordViewKey();
    FishRecordViewDraw();
    // The textures go only after the last picture has been drawn with them.
    if (closed) records.Close();
    return closed;
}
