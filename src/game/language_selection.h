// The choice of a language, as a mode of its own: five lines over a picture. It sets LanguageCode.

#pragma once

void LangsetInit();
// Not 0: a language is chosen and the screen is black.
int LangsetLoop();
