/*
 * Answers the calls for member and weapon models, and owns the one MenuCharaFrame object that they
 * share. Each function ignores its arguments and passes its own name to NotBuilt; those with a
 * result also pass a value and return what comes back.
 */
#include "screens/weapon_models.h"

#include "core/not_built.h"

constinit CCharacter MenuCharaFrame;

// The 0 given here and the 0 in StartLoadCharaMDS mean opposite things: here a file can't be
// queued, there it is.
int StartReadWepMDS(Bytes, int) { return NotBuilt("StartReadWepMDS", 0); }
int EnterWeaponModel(int, int, int) { return NotBuilt("EnterWeaponModel", 1); }
CCharacter* GetMenuWeaponModelData(int) {
    return NotBuilt("GetMenuWeaponModelData", static_cast<CCharacter*>(nullptr));
}
int StartLoadCharaMDS(Bytes, int, int) { return NotBuilt("StartLoadCharaMDS", 0); }
void MenuCharaMDSBuild2(int, int) { NotBuilt("MenuCharaMDSBuild2"); }
void SetNowCharaMotionNo(int) { NotBuilt("SetNowCharaMotionNo"); }
void SetItemMenuColor(int) { NotBuilt("SetItemMenuColor"); }
void SetItemMenuOldAmbient() { NotBuilt("SetItemMenuOldAmbient"); }
int CharaChangeInitToGL(Bytes, int) { return NotBuilt("CharaChangeInitToGL", 0); }
void BtMenuLoadChara() { NotBuilt("BtMenuLoadChara"); }
void CharaChangeInitToGL2(int) { NotBuilt("CharaChangeInitToGL2"); }
void BtMenuLoad2(int) { NotBuilt("BtMenuLoad2"); }
