// The pieces that towns are built of.

#pragma once

// The system message that names a piece of a town; 999 for none.
int GetAtraMsgNo(int town, int piece);
