// What scripts can do with things: show, move, turn and scale what an object handle holds, and hang one thing on
// another. Places and angles count as the thing itself counts them.

#include "actors/character.h"
#include "event/event_local.h"
#include "graphics/vecmath.h"
#include "script/event_functions.h"

// 330 HOBJ_CHARA(handle, who, text frame)
int EventFunctions::_HOBJ_CHARA(const CScriptArgs& args) {
    return SetObjHandle(args.Int(0, -1), GetChara(args.Int(1)), args.Text(2, ""));
}

// 336 HOBJ_ITEM(handle, slot)
int EventFunctions::_HOBJ_ITEM(const CScriptArgs& args) {
    return SetObjHandle(args.Int(0, -1), GetItemFrame(args.Int(1)));
}

// 323 OBJ_DRAW(on, handles...)
int EventFunctions::_OBJ_DRAW(const CScriptArgs& args) {
    for (int i = 1; i < args.Count(); i++) {
        if (OBJ_HANDLE* handle = GetObjHandle(args.Int(i))) obj_draw(*handle, args.Int(0));
    }
    return 1;
}

// 324 SET_OBJ_POS(handle, x, y, z)
int EventFunctions::_SET_OBJ_POS(const CScriptArgs& args) {
    OBJ_HANDLE* handle = GetObjHandle(args.Int(0, -1));
    if (!handle || !args.Has(3)) return 0;
    set_obj_pos(*handle, args.Xyz(1));
    return 1;
}

// 326 SET_OBJ_ROT(handle, x, y, z)
int EventFunctions::_SET_OBJ_ROT(const CScriptArgs& args) {
    OBJ_HANDLE* handle = GetObjHandle(args.Int(0, -1));
    if (!handle || !args.Has(3)) return 0;
    set_obj_rot(*handle, {AngleLimit(args.Float(1)), AngleLimit(args.Float(2)), AngleLimit(args.Float(3)), 0});
    return 1;
}

// 328 SET_OBJ_SCALE(handle, x, y, z)
int EventFunctions::_SET_OBJ_SCALE(const CScriptArgs& args) {
    OBJ_HANDLE* handle = GetObjHandle(args.Int(0, -1));
    if (!handle || !args.Has(3)) return 0;
    set_obj_scale(*handle, args.Xyz(1, 0));
    return 1;
}

static int ReturnVector(const CScriptArgs& args, Vector (*get)(const OBJ_HANDLE&)) {
    const OBJ_HANDLE* handle = GetObjHandle(args.Int(0, -1));
    if (!handle || !args.Has(3)) return 0;
    args.Return(1, get(*handle));
    return 1;
}

// 325 GET_OBJ_POS(handle, &float x, &float y, &float z)
int EventFunctions::_GET_OBJ_POS(const CScriptArgs& args) { return ReturnVector(args, get_obj_pos); }

// 327 GET_OBJ_ROT(handle, &float x, &float y, &float z)
int EventFunctions::_GET_OBJ_ROT(const CScriptArgs& args) { return ReturnVector(args, get_obj_rot); }

// 329 GET_OBJ_SCALE(handle, &float x, &float y, &float z)
int EventFunctions::_GET_OBJ_SCALE(const CScriptArgs& args) { return ReturnVector(args, get_obj_scale); }

// 333 SYNC_OBJ_OBJ(parent, child)
int EventFunctions::_SYNC_OBJ_OBJ(const CScriptArgs& args) {
    const OBJ_HANDLE* parent = GetObjHandle(args.Int(0, -1));
    const OBJ_HANDLE* child = GetObjHandle(args.Int(1, -1));
    if (!parent || !child) return 0;
    for (CFrame* frame : child->frame) {
        if (frame) frame->SetReference(parent->FirstFrame());
    }
    return 1;
}

// 334 RELEASE_OBJ_OBJ(handle)
int EventFunctions::_RELEASE_OBJ_OBJ(const CScriptArgs& args) {
    const OBJ_HANDLE* handle = GetObjHandle(args.Int(0, -1));
    if (!handle) return 0;
    for (CFrame* frame : handle->frame) {
        if (frame && frame->isReference) frame->DeleteReference();
    }
    return 1;
}

// 335 SET_OBJ_FOG(handle, on, withDescendants)
int EventFunctions::_SET_OBJ_FOG(const CScriptArgs& args) {
    const OBJ_HANDLE* handle = GetObjHandle(args.Int(0, -1));
    if (!handle) return 0;
    CFrameAttr attr;
    attr.fog = static_cast<uint8_t>(args.Int(1));
    for (CFrame* frame : handle->frame) {
        const bool takesPart = !handle->chara || frame == handle->chara->model;
        if (frame && takesPart) frame->SetAttr(attr, args.Int(2), kAttrFog);
    }
    return 1;
}
