// Talking to villagers.
//
// A talk event says in TalkTopics what is spoken about, and returns kEventTalk. Then EdTalkMode() runs the talk, frame
// by frame: a list to choose from, or pages of text. The two turn to each other, and the camera to both.

#pragma once

#include <span>

class CCameraFollow;
class CCharacter;
class CNPCharacter;

enum TALK_KIND {
    kTalkMessages = 0,   // each entry shows its message
    kTalkShop = 1,       // the first entry opens a shop
    kTalkShopOther = 2,  // the same in its second form
    kTalkEvent = 3,      // the first entry starts an event
    kTalkShops = 4,      // entries 1 to 4 open shops
};

struct TALK_TOPICS {
    int kind = -1;       // TALK_KIND. Negative: no choice, the pages of the first message
    int mes[16] = {};    // up to the first negative one
    int select_mes = 0;  // the question over the choice
};
extern TALK_TOPICS TalkTopics;

enum TALK_RESULT {
    kTalkGoesOn = 0,
    kTalkOver = 1,
    kTalkOpensShop = 2,       // the shop is set
    kTalkOpensShopOther = 3,  // the same in its second form
    kTalkStartsEvent = 4,
};

// Whom the player can speak to from where he stands: an actor's number, or -1.
int EdSearchNearNPC(const CCharacter& player, std::span<CNPCharacter> actors);
// Before the talk event starts. The villager's number on the map may be -1: his own. 0: he has nothing to say.
int EdTalkModeInit(CNPCharacter* villager, int infoNumber);
// One frame, as TALK_RESULT. Rooms give no camera: the view stays as it is, and who sits may go on sitting. `byEyes`:
// the view is the player's own, and the choice stands in a frame.
int EdTalkMode(CCharacter* player, CCameraFollow* camera, int byEyes, int* event);

CNPCharacter* EdNowTalkChara();
int EdNowTalkCharaInfoID();

// Looks at both from one of three sides.
inline constexpr int kTalkViews = 3;
void PlaceTalkCamera(CCameraFollow& camera, const CCharacter& player, const CCharacter& villager, int view);
