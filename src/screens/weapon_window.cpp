/*
 * Holds the shared MenuMes, whose methods leave mode at 0, hidden, and alpha at 128 from its
 * constant initialisation.
 */
#include "screens/weapon_window.h"

#include "core/not_built.h"

constinit MenuClsMes MenuMes;

void MenuClsMes::SetBuffInfo(ConstBytes) { NotBuilt("MenuClsMes::SetBuffInfo"); }
void MenuClsMes::InitData() { NotBuilt("MenuClsMes::InitData"); }
void MenuClsMes::Step(const WEAPON_HAVE*) { NotBuilt("MenuClsMes::Step"); }
void MenuClsMes::Draw1(int, int, int) { NotBuilt("MenuClsMes::Draw1"); }
