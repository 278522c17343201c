#include <gtest/gtest.h>

#include <filesystem>

#include "platform/display.h"
#include "platform/picture_file.h"
#include "support/hero.h"

namespace {

// Pictures side by side, one cut out of each frame.
class Strip {
public:
    static constexpr int kWidth = 190, kHeight = 280, kColumns = 7;

    void Add(std::span<const uint32_t> picture) {
        const size_t row = static_cast<size_t>(count / kColumns), column = static_cast<size_t>(count % kColumns);
        count++;
        pixels.resize((row + 1) * kHeight * kColumns * kWidth, 0xFF000000);
        for (size_t y = 0; y < kHeight; y++) {
            const auto* from =
                &picture[(y + (kPictureHeight - kHeight) / 2) * kFieldWidth + (kFieldWidth - kWidth) / 2];
            std::copy_n(from, kWidth, &pixels[((row * kHeight + y) * kColumns + column) * kWidth]);
        }
    }
    void Save(const char* name) const {
        std::filesystem::create_directories(PICTURE_DIR);
        const int width = kColumns * kWidth;
        WritePng(std::string(PICTURE_DIR "/") + name, pixels, width, static_cast<int>(pixels.size()) / width);
    }

private:
    std::vector<uint32_t> pixels;
    int count = 0;
};

}  // namespace

// Standing, setting off, running and stopping: a picture every ten frames, for people.
TEST(HeroPictures, WalksRunsAndStops) {
    Garden garden;
    static CMainChara chara;
    Hero hero(chara);
    CWind wind;
    wind.SetDir({1, 0, 0.4f, 0});
    wind.SetVelocity(0.05f);
    chara.wind = &wind;
    chara.SetPosition(-64, 0.5f, 84);
    chara.SetRotation(0, kPi / 2, 0);
    hero.chara.ClothStep(-1);

    Strip strip;
    for (int frame = 0; frame < 210; frame++) {
        const float stick = frame < 30 ? 0 : frame < 90 ? 0.5f : frame < 160 ? 1 : 0;
        wind.Step();
        hero.Step(stick);
        const Vector& place = chara.GetPosition();
        const float turn = 0.4f - static_cast<float>(frame) * 0.004f;
        garden.Look({place.x + 70 * std::sin(turn), 20, place.z + 70 * std::cos(turn), 1}, {place.x, 11, place.z, 1});
        MGBeginFrame();
        garden.DrawGround();
        garden.BeginShadows();
        chara.DrawShadow();
        garden.EndShadows();
        hero.Draw();
        MGEndFrame();
        if (frame % 10 == 9) strip.Add(ShownPicture());
    }
    strip.Save("hero_strip.png");
}
