// What message windows look like, on the textures of the demo disc.

#include "core/archive.h"
#include "core/drawing.h"
#include "core/framebuffer.h"
#include "disc/message_writer.h"
#include "platform/disc.h"
#include "platform/display.h"
#include "script/message_window.h"

class MessageDrawing : public Drawing {
protected:
    void SetUp() override {
        Drawing::SetUp();
        ASSERT_TRUE(OpenDisc(BUILD_DIR "/disc"));
        InitCDFile();
        LoadMessageTextures(read_buffer);
        int size = 0;
        LoadFile("commenu/a_usa/stayframe.img", read_buffer, &size);
        TexManager.EnterFixTextureZ(read_buffer.first(static_cast<size_t>(size)));
    }

    void Open(const std::string& text) {
        file = MakeMessageFile({{1, text, "test", 1}});
        window.SetBuff(file);
        window.MakeMesWin(-1);
        window.MakeMesWin(1);
    }

    // Runs the window and saves the picture that a person sees.
    void Show(const std::string& name, int frames) {
        for (int i = 0; i < frames; i++) {
            Frame([&](sceVif1Packet*) {
                MGFillBox({0, 0, 640 * 16, 224 * 16}, 70, 104, 84, 128);
                window.Step();
                window.DrawMesWin();
            });
        }
        SaveShown(name);
    }

    ClsMes window;
    ByteVector file;
};

TEST_F(MessageDrawing, Look) {
    window.SetMesFukidashi(0);
    window.openStep = 0.1f;
    window.baseRevealSpeed = window.revealSpeed = 0;
    const struct {
        const char* name;
        const char* text;
        MesPoint speaker;
    } shapes[] = {
        {"balloon_bumps",
         "Good evening! Did you hear\nthe {gold}bell{plain} tonight? It is 12 o'clock,\nand nobody rang it...",
         {320, 300}},
        {"balloon_spikes", "{spikes}Who rang the {alarm}bell{plain}?", {100, 300}},
        {"balloon_thought", "{thought}Nobody, I think.\nNobody at all.", {500, 350}},
        {"balloon_shout", "{shout}Hello, is anybody there?\nPress {cross} or {start}!", {320, 100}}};
    for (const auto& s : shapes) {
        Open(s.text);
        window.AutoSet(s.speaker, {s.speaker.x + 60, s.speaker.y});
        Show(s.name, 30);
    }
    window.SetMesFukidashi(3);
    window.anchor = 8;
    window.selectedLine = 1;
    Open("Shall we go on?\n* Yes, let's go\n* No, {violet}wait{plain} a little");
    Show("frame_choice", 30);
}
