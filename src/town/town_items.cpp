// What the party gets in town, and the item box that it lay in.

#include <algorithm>

#include "core/numbers.h"
#include "graphics/frame.h"
#include "graphics/render_state.h"
#include "graphics/vecmath.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "script/event_functions.h"
#include "script/system_notices.h"
#include "town/town_menus.h"

void EdGetItem(int item, int times, int value) {
    const int number = TransWepNo(item);
    if (number < 0) return;
    // A negative number of times counts as once, while 0 gives nothing. A negative value is taken
    // as 0.
    for (int i = 0; i < (times < 0 ? 1 : times); i++) Party().GetItem(number, std::max(value, 0));
}

int EdAddMaxItem(int more) { return Party().GrowBag(more); }

int EdCheckItemOver() { return Party().bagFull; }
void EdClearItemOverFlag() { Party().bagFull = 0; }

int EdCheckItem(int item) {
    const int number = TransWepNo(item);
    // An item without a number gives -1 here but 0 in EdCheckGetItem, so the two results can't be
    // tested alike.
    return number < 0 ? -1 : Party().SearchItemIndexNo(number);
}
int EdCheckGetItem(int item) {
    const int number = TransWepNo(item);
    return number < 0 ? 0 : Party().CheckItemGet(number);
}

void EdItemGetMes(int item, int value, int frames) { ItemGetMes(item, value, frames, 1); }

// --- For scripts

// 702 SITEM_GET(item)
int EventFunctions::_SITEM_GET(const CScriptArgs& args) {
    EdGetItem(args.Int(0), 1, GetAddAttachItem(args.Int(0)) ? 3 : 0);
    return 1;
}

// 707 SITEM_CHECK(item) -> int
int EventFunctions::_SITEM_CHECK(const CScriptArgs& args) {
    args.Return(1, EdCheckItem(args.Int(0)));
    return 1;
}

// 717 SADD_MAXITEM(amount)
int EventFunctions::_SADD_MAXITEM(const CScriptArgs& args) {
    EdAddMaxItem(args.Int(0));
    return 1;
}

// --- Item boxes

namespace {

// The box that was opened last: its lid swings up in the first half of the time, then it fades.
// Frames above 0 mean that it is seen, and they are only set if there is a model.
struct OpenItemBox {
    static constexpr int kFrames = 40;
    static constexpr int kFading = 20;  // of them, at the end

    CFrameVu1* model = nullptr;
    int frames = 0;  // left
    Vector pos{};
    Vector rot{};

    void Place() {
        model->SetPosition(pos);
        model->SetRotation(rot.x, rot.y, rot.z);
    }
};

}  // namespace

static constinit OpenItemBox box;

// The model is kept as a pointer and not copied, so it has to stay loaded for as long as a box may
// be shown.
void EdInitOpenItemBox(CFrameVu1* openBox) {
    box = {};
    box.model = openBox;
}

void EdSetOpenItemBox(const Vector& pos, const Vector& rot) {
    // There is only one box: a second one takes the place of the first, even halfway.
    if (box.model) box = {box.model, OpenItemBox::kFrames, pos, rot};
}

void EdStepOpenItemBox() {
    // A box that is over stays at 0. The step that reaches 0 moves nothing any more, as it won't
    // be drawn again.
    if (box.frames == 0 || --box.frames == 0) return;
    box.Place();
    CFrame* const lid = box.model->SearchFrame("top");
    if (!lid || box.frames <= OpenItemBox::kFading) return;
    // Goes from 1 down towards 0 while the lid opens: with 30 frames left it is 0.5, and the lid
    // stands at 45 degrees. From 20 on, the lid keeps its last angle.
    const float closed = static_cast<float>(box.frames - OpenItemBox::kFading) / OpenItemBox::kFading;
    lid->SetRotType(2);
    lid->SetRotation(-kPi / 2 * (1 - closed), 0, 0);
}

void EdDrawOpenItemBox() {
    if (box.frames == 0) return;
    box.Place();
    Vector ambient;
    MGGetAmbient(ambient);
    // Full at 128 until 20 frames are left, then falling evenly: 10 frames give 64.
    const float alpha = std::min(static_cast<float>(box.frames) * 128 / OpenItemBox::kFading, 128.0f);
    MGSetAmbient({ambient.x, ambient.y, ambient.z, alpha});
    MGDraw(box.model);
    // The ambient light is shared, so its old alpha has to come back, or whatever is drawn next
    // would fade as well.
    MGSetAmbient(ambient);
}
