// Names over monsters.

#include <gtest/gtest.h>

#include "battle/monster_record.h"
#include "monster/monster_unit.h"
#include "screens/name_tags.h"
#include "support/dungeon_run.h"
#include "support/pictures.h"

TEST(NameTags, WhoIsKeptInViewHasAName) {
    DungeonRun below;
    TakePictures();
    below.Frames(40);
    MainMonstorUnit.CleanViewMonstor(0);
    const Vector& hero = CharaMain.GetPosition();
    const float heading = CharaMain.GetRotation().y;
    // The monster is put 40 units ahead of the hero: at heading 0 the sine is 0 and the cosine 1,
    // so only z grows.
    SetupViewMonstor(0, {hero.x + 40 * std::sin(heading), hero.y, hero.z + 40 * std::cos(heading), 1}, -1);
    below.Frames(2);
    EXPECT_FALSE(GetMonsterNameDrawFlag());

    // Being in view is not enough for a name; it appears once circle has locked on to the monster.
    SetPadInput(0, {.buttons = kPadCircle});
    below.Frames(2);
    SetPadInput(0, {});
    below.Frames(20);
    ASSERT_EQ(BtActStatus.lockTarget, 0);
    EXPECT_TRUE(GetMonsterNameDrawFlag());
    SaveShown("name_of_monster");
}
