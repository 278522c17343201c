// What a thing does, in numbers, from its row: "Power 14, fire, timber". For the texts that explain things.

#pragma once

#include <string>
#include <vector>

// Short lines, written like those of messages. None: the thing's own text says all there is.
std::vector<std::string> FactsOf(int thing);
// The thing whose name is that message.
int ThingNamed(int message);
