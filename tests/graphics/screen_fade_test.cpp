/*
 * Watches two kinds of screen fade through the colour of finished frames. The EdFade functions
 * keep one global state that EdFadeInOut moves on and draws, while CDispCtrl is an object whose
 * FadeOut and FadeIn advance with each call. A fade covers the whole screen evenly, so a single
 * colour per frame is enough to judge it.
 */
#include "graphics/screen_fade.h"

#include <algorithm>

#include "graphics/drawing.h"
#include "graphics/render_state.h"

class ScreenFades : public Drawing {
protected:
    void SetUp() override {
        Drawing::SetUp();
        // On white, the cover's colour and strength can be read straight from the picture.
        MGSetBGColor(255, 255, 255, 128);
        EdFadeInit();
    }

    // The frame's colour, which is the same everywhere: 0xRRGGBB.
    template <typename Draw>
    uint32_t Colour(Draw draw) {
        Frame([&](sceVif1Packet* packet) { draw(packet); });
        // Compares the number of pixels like the first one with the number of all pixels, so a
        // cover that misses a part fails here.
        EXPECT_EQ(std::ranges::count(picture, picture[0]), static_cast<ptrdiff_t>(picture.size()));
        return At(0, 0);
    }
    uint32_t NextFrame() {
        return Colour([](sceVif1Packet*) { EdFadeInOut(); });
    }
    // The strength of the cover, from 0 for none to 128 for full.
    static float Level() {
        Vector colour;
        EdGetFadeColor(colour);
        return colour.w;
    }
};

TEST_F(ScreenFades, OutStaysUntilSomebodyFadesIn) {
    EXPECT_EQ(NextFrame(), 0xFFFFFFu);
    EdFadeOut(32, 200, 100, 50);
    for (int i = 1; i <= 32; i++) {
        // Asked before the frame is drawn: the fade still runs until the 32nd frame is done.
        EXPECT_EQ(EdFadeOutCheck(), 0) << i;
        NextFrame();
    }
    EXPECT_EQ(EdFadeOutCheck(), 1);
    for (int i = 0; i < 3; i++) EXPECT_EQ(NextFrame(), 0xC86432u);

    EdFadeIn(4, 200, 100, 50);
    // In spite of its name, the check tells that no fade is running, in either direction.
    EXPECT_EQ(EdFadeOutCheck(), 0);
    // The first frame of fading in still shows the full cover, so the four steps end with the
    // white frame after them.
    EXPECT_EQ(NextFrame(), 0xC86432u);
    for (int i = 0; i < 3; i++) NextFrame();
    EXPECT_EQ(EdFadeOutCheck(), 1);
    EXPECT_EQ(NextFrame(), 0xFFFFFFu);
}

TEST_F(ScreenFades, ChangesOfMind) {
    EdFadeOut(8, 0, 0, 0);
    for (int i = 0; i < 3; i++) NextFrame();
    // 3 steps of 128 / 8 = 16.
    EXPECT_EQ(Level(), 48);
    EdFadeIn(8, 0, 0, 0);  // from there
    EXPECT_EQ(Level(), 48);

    // A negative length fills the cover to 128 and never finishes, so the check stays 0 until
    // another fade is started.
    EdFadeIn(-1, 0, 0, 0);  // a cover that stays
    for (int i = 0; i < 200; i++) EdFadeInOut();
    EXPECT_EQ(Level(), 128);
    EXPECT_EQ(EdFadeOutCheck(), 0);

    EdFadeIn(0, 0, 0, 0);
    NextFrame();
    EXPECT_EQ(EdFadeOutCheck(), 1);
}

TEST_F(ScreenFades, OfTheDungeonGoByCalls) {
    CDispCtrl fade;
    // The cover is black over white, so the three channels are equal and the lowest is enough.
    const auto brightness = [&](auto draw) { return static_cast<int>(Colour(draw) & 0xFF); };
    const auto fadeOut = [&](sceVif1Packet* packet) { fade.FadeOut(packet); };
    const auto fadeIn = [&](sceVif1Packet* packet) { fade.FadeIn(packet); };

    fade.FadeOutStart(8);
    // The argument is the step per call, not a length: 128 / 8 = 16 calls. The first gives 255 *
    // 15 / 16 = 239, and calls 17 and 18 show that the end is held.
    for (int i = 1; i <= 18; i++) EXPECT_NEAR(brightness(fadeOut), 255 * std::max(16 - i, 0) / 16, 1) << i;
    EXPECT_EQ(fade.GetRate(), 128);
    // FadeIn draws no cover before FadeInStart, although the rate still stands at 128.
    EXPECT_EQ(brightness(fadeIn), 255);  // isn't running
    fade.FadeInStart(8);
    for (int i = 1; i <= 18; i++) EXPECT_NEAR(brightness(fadeIn), 255 * std::min(i, 16) / 16, 1) << i;
    EXPECT_EQ(fade.GetRate(), 0);
}
