#include "battle/heal_effect.h"

#include "core/not_built.h"

constinit CHealEffect HealEffect;

void CHealEffect::Set(const Vector&) { NotBuilt("CHealEffect::Set"); }
void CHealEffect::Step() {}
void CHealEffect::Draw() {}
