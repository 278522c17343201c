/*
 * Keeps a fixed table of the people of each story town and looks them up by two numbers. A
 * person's number is their position in the town's row, so entries can't be moved or removed
 * without changing who the later numbers mean. The name doesn't identify anybody: p47a is in the
 * first town twice.
 */
#include "town/people/town_people.h"

#include "core/map_numbers.h"
#include "core/numbers.h"

static constexpr int kPeople = 20;

// Shorter rows are filled up with the defaults of TOWN_PERSON: the first town has 16 entries, so
// its numbers 16 to 19 are nobody.
static constexpr TOWN_PERSON kTownPeople[kStoryTowns][kPeople] = {
    {{"p47a", 0, 4, 0},
     {"p12a", 4, 5, 1},
     {"p07a", 1, 5, 1},
     {"p01a", 1, 4, 1},
     {"p13a", 5, 5, 1},
     {"p06a", 3, 4, 1},
     {"p09a", 3, 5, 1},
     {"p08a", 6, 4, 1},
     {"p05a", 6, 3, 1},
     {"p03a", 2, 5, 1},
     {"p04a", 2, 4, 1},
     {"p02a", 7, 3, 0},
     {"p10a", 0, 3, 1},
     {"p14a", -1, -1, 0},
     {"c04cat", 0, 5, 0},
     {"p47a", 6, 5, 0}},
    {{"p27a", 4, 4, 1},
     {"p30a", 2, 4, 1},
     {"p29a", 2, 5, 1},
     {"p28a", 1, 5, 1},
     {"p31a", 5, 3, 1},
     {"p25a", 6, 4, 1},
     {"p59a", 14, 4, 1},
     {"p24a", 0, 4, 1},
     {"p26a", 3, 4, 0},
     {"p23a", 3, 5, 0},
     {"p21a", 7, 4, 0},
     {"p22a", 7, 5, 0},
     {"p32a"}},  // has a stall
    {{"p49a", 3, 5, 1},
     {"p35a", 0, 3, 0},
     {"p37a", 2, 3, 0},
     {"p36a", 1, 4, 0},
     {"p41a", 4, 4, 1},
     {"p39a", 7, 5, 1},
     {"p33a", 8, 5, 1},
     {"p40a", 8, 4, 1},
     {"p43a", 8, 3, 1},
     {"p45a", 5, 2, 1},
     {"p44a", 9, 5, 1},
     {"p34a", 9, 4, 1},
     {"p42a", 6, 3, 1}},
    {{"p48a", 0, 3, 1},
     {"p46a", 1, 4, 0},
     {"p50a", 2, 4, 0},
     {"p51a", 3, 5, 1},
     {"p52a", 3, 3, 1},
     {"p53a", 3, 4, 1},
     {"p54a", 5, 5, 1},
     {"p55a", 4, 3, 1},
     {"p56a", 6, 3, 0},
     {"p57a", 7, 3, 1},
     {"p58a", 7, 4, 1}},
    {{"p64a", 3, 3, 0},
     {"p62a", 4, 3, 0},
     {"p63a", 9, 1, 0},
     {"p61a", 10, 1, 0},
     {"p75a"},    // has a stall
     {"p74a"}},  // and a cellar
};

const TOWN_PERSON& GetEditCharaData(int town, int person) {
    // Static, as the caller gets a reference to it.
    static constexpr TOWN_PERSON kNobody;
    return Within(town, kStoryTowns) && Within(person, kPeople) ? kTownPeople[town][person] : kNobody;
}
