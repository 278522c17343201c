/*
 * Checks the global save record both through its methods and as the raw bytes that end up on the
 * memory card. The fixture initializes that shared record before every test, so no test depends on
 * what another left there. Offsets and bit positions are part of the stored format, which is why
 * they are written out as numbers and not taken from the struct. The remaining tests cover the
 * rules for limits, for indexes outside the tables and for options read back from a card.
 */
#include "party/save_data.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <memory>

class SaveRecord : public testing::Test {
protected:
    SaveRecord() { record.Initialize(); }
    // What the memory card would see.
    template <typename T>
    T Stored(size_t offset) const {
        // The copy avoids reading through a wrongly typed or unaligned pointer. T has to be as
        // wide as the stored field, or neighbouring bytes get into the value.
        T value;
        std::memcpy(&value, reinterpret_cast<const std::byte*>(&record) + offset, sizeof value);
        return value;
    }

    CSaveData& record = save_data;
};

TEST_F(SaveRecord, ANewGameHasItsStatedBytes) {
    const struct {
        const char* name;
        size_t offset;
        int16_t value;
    } cases[] = {
        {"first option", 0, 0},
        {"word after the map", 460, -1},
        {"first villager", 1660 + 2760, 0},
        {"placed part of the last town", 1660 + 5 * 3000 + 680, -1},
        {"last chip", 19660 + 1534, -1},
        {"member 4's life", 21516 + 0x0012 + 8, 110},
        {"last piece slot", 21516 + 0x2078 - 4, -1},
        {"mini map", 21516 + 0x433C, 1},
        {"bag's capacity and count", 21516 + 0x4360, 50},
        {"last bag slot", 21516 + 0x4360 + 14 + 204, -1},
        {"first weapon", 21516 + 0x450C, 258},
        {"its magic", 21516 + 0x450C + 10, 2},
        {"second weapon", 21516 + 0x450C + 248, -1},
        {"last attachment", 21516 + 0x84FC + 42 * 32, -1},
        {"first stored item", 57512, 0},
        {"last word", 78270, 0},
    };
    for (const auto& c : cases) EXPECT_EQ(Stored<int16_t>(c.offset), c.value) << c.name;
    EXPECT_EQ(Stored<float>(21516 + 0x4304), 30);
    EXPECT_EQ(Stored<float>(21516 + 0x450C + 16), 48);  // the weapon's durability
}

TEST_F(SaveRecord, FlagsLieInTheirBitsAndOutsideThereAreNone) {
    // Any value but zero sets the one bit. Flag 8191 is bit 31 of word 255, and 255 * 4 gives the
    // 1020 below.
    record.SetGameFlag(8191, 5);
    // A map has 64 bytes of flags, and flag 33 is bit 1 of its second word, hence the 4 and the
    // value 2. After 80 maps the init flags begin at 67304 + 80 * 64 = 72424.
    record.SetMapFlag(79, 33, 1);
    record.SetMapInitFlag(0, 0, 1);
    EXPECT_EQ(Stored<uint32_t>(66152 + 1020), 0x80000000);
    EXPECT_EQ(Stored<uint32_t>(67304 + 79 * 64 + 4), 2u);
    EXPECT_EQ(Stored<uint32_t>(72424), 1u);
    EXPECT_EQ(record.GetGameFlag(8191), 1);
    record.SetGameFlag(8191, 0);
    EXPECT_EQ(record.GetGameFlag(8191), 0);

    // A copy of the whole record shows a stray write wherever it lands, even in a field that has
    // nothing to do with the flags. It lies on the heap because it takes more than 78000 bytes.
    const auto before = std::make_unique<CSaveData>(record);
    for (const int outside : {-1, 8192}) {
        record.SetGameFlag(outside, 1);
        record.SetGameIntFlag(outside, 1);
        record.SetMapFlag(outside, 0, 1);
        record.SetMapInitFlag(0, outside, 1);
        EXPECT_EQ(record.VisitMap(outside, 1), 0);
        EXPECT_EQ(record.QuestDungeon(outside, 1), 0);
        EXPECT_EQ(record.GetGameFlag(outside), 0);
        EXPECT_EQ(record.GetCharaName(outside), nullptr);
        EXPECT_EQ(record.GetEditPartsInfo(outside, 0), nullptr);
        EXPECT_EQ(record.GetEditPartsInfo(0, outside), nullptr);
        EXPECT_EQ(record.GetGrdNPCData(0, outside), nullptr);
        EXPECT_EQ(record.GetFishingRank(outside), nullptr);
    }
    EXPECT_EQ(std::memcmp(before.get(), &record, sizeof record), 0);
}

TEST_F(SaveRecord, TheClockCountsDays) {
    const struct {
        float from, by, to;
        int days;
    } cases[] = {{8, 1, 9, 1}, {11.5f, 1, 0.5f, 0}, {8.5f, 0.5f, 9, 0}, {0.5f, -1, 11.5f, 0}, {8, 4.5f, 0.5f, 1}};
    for (const auto& c : cases) {
        record.SetDay(0);
        record.SetNowTime(c.from);
        record.AddNowTime(c.by);
        EXPECT_EQ(record.GetNowTime(), c.to);
        EXPECT_EQ(record.GetDay(), c.days) << c.from;
    }
    record.SetDay(9998);
    // A sum beyond the limit is dropped as a whole and not cut to the highest day.
    record.AddDay(5);
    EXPECT_EQ(record.GetDay(), 9998);
}

TEST_F(SaveRecord, FishAreKeptBySize) {
    // 37 and 64 share no factor, so the sizes 10 to 73 come once each and out of order. The table
    // is then full, and the 10 is what the last fish replaces, which leaves 11 in the place before
    // it.
    for (int i = 0; i < 64; i++) record.SetFishingRank(i, static_cast<float>(10 + (i * 37) % 64));
    record.SetFishingRank(99, 1);  // takes the smallest one's place
    EXPECT_EQ(record.GetFishingRank(0)->size, 73);
    for (int i = 1; i < 64; i++) EXPECT_GE(record.GetFishingRank(i - 1)->size, record.GetFishingRank(i)->size);
    EXPECT_EQ(record.GetFishingRank(63)->kind, 99);
    EXPECT_EQ(record.GetFishingRank(62)->size, 11);
}

TEST_F(SaveRecord, TownsKnowWhatThePlayerFound) {
    EXPECT_EQ(record.AtraPartsGet(0, 0), 1);
    EXPECT_EQ(record.AtraPartsGet(0, 0), 0);  // there is only one
    // The third call still succeeds, although the count stays at its limit of 10.
    for (const int held : {5, 10, 10}) {      // ten of the next, five at a time
        EXPECT_EQ(record.AtraPartsGet(0, 13), 1);
        EXPECT_EQ(record.GetEditPartsInfo(0, 13)->count, held);
    }
    for (int i = 0; i < 128; i++) EXPECT_EQ(record.AtraChipGet(5, i), 1);
    EXPECT_EQ(record.AtraChipGet(5, 1), 0);
    EXPECT_EQ(record.GetElemData(5)[127], 127);

    // Starts at a count that cannot be right, so the 0 below proves that the call wrote it.
    int count = -1;
    record.GetParts(1, &count);
    EXPECT_EQ(count, 0);
    for (SV_PLACED_PARTS& parts : record.GetGrdData(1)->placed) parts.kind = 3;
    record.GetParts(1, &count);
    EXPECT_EQ(count, 130);
    EXPECT_EQ(record.GetGrdNPCData(42, 7), &record.subMapVillager[4]);
    EXPECT_EQ(record.GetGrdNPCData(12, 0), nullptr);
}

TEST_F(SaveRecord, OptionsComeBackFromTheCardUnlessDamaged) {
    SV_CONFIG_SYS card;
    record.config[kMessageSpeed] = 1;
    record.config[kLastSaveFile] = 11;
    record.dngStatus.miniMapMode = 3;
    record.menuCursor.forget = 1;
    record.ConvertConfig(&card);

    record.Initialize();
    // The card was written with forget set, so this position must not survive the loading.
    record.menuCursor.position[1] = 9;
    ASSERT_EQ(record.InvertConfig(&card), 1);
    EXPECT_EQ(record.config[kMessageSpeed], 1);
    EXPECT_EQ(record.config[kLastSaveFile], 11);
    EXPECT_EQ(record.dngStatus.miniMapMode, 3);
    EXPECT_EQ(record.menuCursor.position[1], 0);

    SV_CONFIG_SYS damaged = card;
    // Zero could pass for a real setting. Only the disagreement with the other copies gives the
    // damage away, and then the current options stay as they were.
    damaged.option[2][kMessageSpeed] = 0;
    EXPECT_EQ(record.InvertConfig(&damaged), 0);
    EXPECT_EQ(record.config[kMessageSpeed], 1);
    // Damaged alike in all copies: nothing that would lead out of a table.
    for (auto& copy : damaged.option) std::ranges::fill(copy, 100);
    EXPECT_EQ(record.InvertConfig(&damaged), 1);
    EXPECT_EQ(record.config[kLastSaveFile], 0);
    EXPECT_EQ(record.dngStatus.miniMapMode, 1);
}
