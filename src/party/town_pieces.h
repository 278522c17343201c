// The pieces that towns are built of, by their number: 0 to 23 parts, from 40 on what belongs into them.

#pragma once

// The system message that names a piece of a town; 999 for none.
int GetAtraMsgNo(int town, int piece);
