// What demo/gifts.rows lists, for runs that look after it.

#pragma once

#include <string>
#include <utility>
#include <vector>

// What demo/gifts.rows can say: rows.words tells what it means.
enum class GiftWord {
    thing,
    member,
    move,
    room,
    road,
    when,
    has,
    flag,
    great,
    party,
    whole,
    lives,
    hour,
    by,
    scene,
    hole,
    talk,
    feast,
    floor,
    at,
    told
};

struct Gift {
    std::string place, who;
    std::vector<std::pair<GiftWord, int>> gives = {}, when = {};
    GiftWord by = GiftWord::by;
    int number = -1;     // of the scene, person, house or floor
    int scene = -1;      // whose flag says that it was given
    float x = 0, z = 0;  // where it is on that floor; 0: one only has to come

    bool IsBelow() const { return place[0] == 'd'; }
    // As the game counts them: "e01" is 0, "s04" is 14.
    int Map() const {
        const int place_ = std::stoi(place.substr(1));
        return place[0] == 's' ? place_ + 10 : place_ - 1;
    }
};
void PrintTo(const Gift& gift, std::ostream* out);

std::vector<Gift> ReadGifts();

// In the bag, in any tool and with any member.
int CountAll(int thing);
