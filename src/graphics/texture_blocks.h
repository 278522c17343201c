// Which pictures lie in which texture block (texture.h): the plan of each mode, with all its numbers.
//
// The pictures of a block are sent to graphics memory together. Whatever is loaded into a block takes the place of what
// was there. Blocks without a name here are those of menus, which get theirs from the mode that opens them.

#pragma once

// In all modes.
inline constexpr int kMessageBlock = 26;

// Outside the world: the title, the opening's book, saving, and all that development lists.
namespace TitleBlock {
enum { kPicture = 0, kMenu = 1 };
}

// Of events, wherever they take place.
namespace EventBlock {
enum {
    kItem = 39,         // what somebody holds up
    kSprites = 45,      // before the scene
    kBackSprites = 46,  // behind it
    kSpritesEnd = 50,
    kTimedButtons = kSprites,
};
}

// In towns and their houses.
namespace TownBlock {
enum {
    kGround = 1,
    kBuildings = 2,
    kSky = 3,  // of the first quarter of the day; the others' follow
    kSun = 7,
    kHero = 8,  // with his rod and line
    kRoom = 15,
    kMenu = 16,
    kFrame = 19,  // the last picture, behind a menu
    kSigns = 20,
    kWater = 21,
    kShadows = 22,
    kFlare = 23,
    kEffects = 24,
    kMotionParts = 27,  // the first one's
    kFont = 31,
    kRoomParts = 50,  // the first one's
    kActors = 54,     // the first one's
    kFish = 54,
    kBait = 56,
    kActorsEnd = 64,
};
inline constexpr int kMenus[] = {kMenu, 17, 18, 25, 32};
}  // namespace TownBlock

// On a floor of a dungeon.
namespace DungeonBlock {
enum {
    kShadows = 0,
    kWater = 1,  // "water_buff", the picture that shows through water
    kFont = 2,
    kFloor = 3,
    kFire = 14,  // with the render target of fires
    kDisplay = 16,
    kHero = 17,
    kMenu = 18,
    kQuestion = 23,  // the way home; who takes over
    kChoice = 24,    // of a thing
    kScene = 28,     // what is found
    kFirstWeapon = 29,
    kWeapon = 30,
    kMiniMap = 31,
    kActors = 32,  // the first one's; there are six
    kIcons = 40,
    kBattle = 41,
    kMonsters = 42,
    kMonsterShots = 43,
    kCursor = 44,
    kHeroShot = 50,
    kJars = 51,          // the first one's; there are five
    kThingsAtHand = 56,  // the first one's
    kPeople = 64,        // the first one's
    kPeopleEnd = 68,
    kSplash = 68,
    kSwarm = 70,
    kRing = 71,
};
inline constexpr int kMenus[] = {kMenu, 19, 20, 21, 22};
}  // namespace DungeonBlock
