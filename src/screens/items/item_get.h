// A page of the development menu: gives the party any item, and shows its data and its model.

#pragma once

void InitDebugItemGet();
int DebugItemGetKey();  // -1: leave the page
void DebugItemGetDraw();
