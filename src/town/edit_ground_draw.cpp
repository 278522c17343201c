// The passes in which the ground and what stands on it are drawn.

#include "core/not_built.h"
#include "town/edit_ground.h"

// The parameters have no names because no body here reads them: each pass gives NotBuilt a text
// with its own name and does nothing else.
void CPartsCursor::Draw(const Vector&, int, int) const { NotBuilt("CPartsCursor::Draw"); }
void CEditGround::DrawBaseGround() { NotBuilt("DrawBaseGround"); }
void CEditGround::Draw(float, int, int, int, int, int) { NotBuilt("CEditGround::Draw"); }
void CEditGround::DrawPartsCursor(int, Vector&, Vector&, int, Vector&, int) { NotBuilt("DrawPartsCursor"); }
void CEditGround::StepWater() { NotBuilt("StepWater"); }
void CEditGround::DrawWater(int) { NotBuilt("DrawWater"); }
void CEditGround::DrawWaterSurface(const CCamera&) { NotBuilt("DrawWaterSurface"); }
void CEditGround::DrawRipple(int) { NotBuilt("DrawRipple"); }
// The text carries the class, which tells this pass from the DrawShadow that characters have.
void CEditGround::DrawShadow(int, float, float) { NotBuilt("CEditGround::DrawShadow"); }
void CEditGround::DrawEffect(const CCamera&, float, CEffectGroup*) { NotBuilt("CEditGround::DrawEffect"); }
