/*
 * Defines the one texture manager that the header declares.
 */
#include "core/texture.h"

CTextureManager TexManager;
