/*
 * Both pairs of Save and Load only pass a name to NotBuilt; overloads share one text.
 */
#include "core/not_built.h"
#include "town/edit_ground.h"

void CEditGround::Save() { NotBuilt("CEditGround::Save"); }
void CEditGround::Load(ConstBytes) { NotBuilt("CEditGround::Load"); }
void CEditGround::Save(int, CSaveData*) { NotBuilt("CEditGround::Save"); }
void CEditGround::Load(int, CSaveData*) { NotBuilt("CEditGround::Load"); }
