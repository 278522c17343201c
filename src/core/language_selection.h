// The choice of a language, as a mode of its own.

#pragma once

void LangsetInit();
int LangsetLoop();
