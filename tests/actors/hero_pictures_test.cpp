/*
 * Steps the hero through 210 frames of a scripted stick with a wind blowing, draws him and his
 * shadow in each, and saves the collected pictures as one strip for people to judge.
 */
#include <gtest/gtest.h>

#include "support/hero.h"
#include "support/picture_strip.h"

// Standing, setting off, running and stopping: a picture every ten frames, for people.
TEST(HeroPictures, WalksRunsAndStops) {
    Garden garden;
    static CMainChara chara;
    Hero hero(chara);
    CWind wind;
    wind.SetDir({1, 0, 0.4f, 0});
    wind.SetVelocity(0.05f);
    chara.wind = &wind;
    chara.SetPosition(-77, 0.5f, 84);
    chara.SetRotation(0, kPi / 2, 0);
    hero.chara.ClothStep(-1);

    PictureStrip strip(190, 280, 7);
    for (int frame = 0; frame < 210; frame++) {
        // At rest for 30 frames, half out for 60, fully out for 70, then let go for the last 50.
        const float stick = frame < 30 ? 0 : frame < 90 ? 0.5f : frame < 160 ? 1 : 0;
        wind.Step();
        hero.Step(stick);
        const Vector& place = chara.GetPosition();
        const float turn = 0.4f - static_cast<float>(frame) * 0.004f;
        garden.Look({place.x + 60 * std::sin(turn), 32, place.z + 60 * std::cos(turn), 1}, {place.x, 10, place.z, 1});
        MGBeginFrame();
        garden.DrawGround();
        garden.BeginShadows();
        chara.DrawShadow();
        garden.EndShadows();
        hero.Draw();
        MGEndFrame();
        // Taken after frames 9, 19 and so on up to 209, which makes 21 pictures.
        if (frame % 10 == 9) strip.Add();
    }
    strip.Save("hero_strip");
}
