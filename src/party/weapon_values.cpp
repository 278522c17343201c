/*
 * Works out what a weapon is worth in use. WeaponAllValueSet() adds up the attachments slot by
 * slot, adds the weapon's own values, multiplies by the rate for wear and applies the caps, all
 * into the record that its caller gives. The functions for the element take both records:
 * strengths are read from the effective one, the choice is written to the weapon, so the effective
 * one has to be made first. Options are bits that are merged, after which contradicting pairs drop
 * out.
 */
#include "party/weapon_values.h"

#include <algorithm>
#include <cstdio>

#include "core/numbers.h"
#include "graphics/frame.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "party/thing_rows.h"

static constexpr int kMostOfValue = 99;  // power and magic have caps of their own
static constexpr int kMessageOfNothing = 999;

static int Truncated(int value, float rate) { return ToInt(static_cast<float>(value) * rate); }

float GetNowWeaponRate(const WEAPON_HAVE* weapon) {
    static constexpr float kAlmostWornOut = 0.2f;
    if (weapon == nullptr || !HasTrait(weapon->number, WeaponTrait::shines_when_worn)) return 1;
    // With a maxDurability of 50, the rate is 1.5 from a durability of 10 downwards and 1 above
    // that.
    return weapon->durability <= static_cast<float>(weapon->maxDurability) * kAlmostWornOut ? 1.5f : 1;
}

void MenuWeaponSpSet(CFrame* model, const WEAPON_HAVE* weapon) {
    if (model == nullptr || weapon == nullptr || !HasTrait(weapon->number, WeaponTrait::shines_when_worn)) return;
    CFrame* rusty = model->SearchFrame("w15a");
    CFrame* bright = model->SearchFrame("w15b");
    // Both frames are looked up before either is changed, so a model that has only one of them
    // stays as it is.
    if (rusty == nullptr || bright == nullptr) return;
    const bool shines = GetNowWeaponRate(weapon) > 1;
    rusty->attr.drawState = shines ? kFrameNoChildren : kFrameOn;
    bright->attr.drawState = shines ? kFrameOn : kFrameNoChildren;
}

void PlusAttachmentVolume(ATTACH_LIST* sum, const ATTACH_LIST* add, float rate) {
    auto plus = [rate](auto& values, const auto& more) {
        for (size_t i = 0; i < std::size(values); i++) {
            // Each call converts back to whole numbers, so fractions don't carry over from one
            // attachment to the next.
            const float value = static_cast<float>(values[i]) + static_cast<float>(more[i]) * rate;
            values[i] = static_cast<std::decay_t<decltype(values[i])>>(ToInt(value));
        }
    };
    plus(sum->value, add->value);
    plus(sum->element, add->element);
    plus(sum->monster, add->monster);
}

void WeaponAllValueSet(const WEAPON_HAVE* weapon, WEAPON_HAVE* result, int ignoreRate) {
    const WEAPON_LIST* data = weapon ? GetWeaponData(weapon->number) : nullptr;
    if (data == nullptr) return;

    ATTACH_LIST sum{};
    for (int slot = 0; slot < data->slots; slot++) {
        // A doubled slot counts twice: an attachment worth 5 adds 10.
        PlusAttachmentVolume(&sum, &weapon->attach[slot], weapon->slotState[slot] == kDoubled ? 2 : 1);
    }

    const float rate = ignoreRate != 0 ? 1 : GetNowWeaponRate(weapon);
    // In the order of the values: the first and the last have caps from the weapon's table, which
    // grow with the rate; the two between stay at 99 even at 1.5.
    const int caps[kWeaponValues] = {Truncated(data->powerCap, rate), kMostOfValue, kMostOfValue,
                                     Truncated(data->magicCap, rate)};
    *result = *weapon;
    result->options = static_cast<uint16_t>(GetWeaponOptions(*weapon));
    for (int i = 0; i < kWeaponValues; i++) {
        // Own 40 and 10 from attachments make 75 at a rate of 1.5. A powerCap of 60 has become 90
        // by then, so the 75 stands. Only the top is limited here.
        result->value[i] = static_cast<int16_t>(std::min(Truncated(weapon->value[i] + sum.value[i], rate), caps[i]));
    }
    auto total = [rate](int own, int added) {
        // The clamp comes before the cast, because a sum may leave the range of 8 bits: 80 and 60
        // give 99 rather than a wrapped negative number. Negative totals stay negative.
        return static_cast<int8_t>(std::clamp(Truncated(own + added, rate), INT8_MIN, kMostOfValue));
    };
    for (int i = 0; i < kElements; i++) result->element[i] = total(weapon->element[i], sum.element[i]);
    for (int i = 0; i < kFamilies; i++) result->monster[i] = total(weapon->monster[i], sum.monster[i]);
}

void SetWeaponAttachStatus(WEAPON_HAVE* result) {
    const CDngStatusData& party = Party();
    if (result == nullptr || !Within(party.member, kMembers)) return;
    const int slot = party.equipped[party.member];
    // A slot out of range means that the member has nothing equipped; the caller's record then
    // keeps what it held.
    if (Within(slot, CDngStatusData::kWeaponSlots)) WeaponAllValueSet(&party.weapon[party.member][slot], result, 0);
}

int GetWeaponPower(int number, const WEAPON_HAVE* weapon) {
    // A record of some other weapon is ignored, and the table's plain power is returned.
    if (weapon && weapon->number == number) {
        WEAPON_HAVE effective{};
        WeaponAllValueSet(weapon, &effective, 0);
        return effective.value[kPower];
    }
    const WEAPON_LIST* const data = GetWeaponData(number);
    return data ? data->value[kPower] : 0;
}

int GetNowWeaponAttachNum(const WEAPON_HAVE* weapon) {
    if (weapon == nullptr) return 0;
    // Looks only at the holes that this weapon has; a number below kFirstAttachment counts as an
    // empty one.
    return static_cast<int>(std::count_if(weapon->attach, weapon->attach + GetWeaponHoleNum(weapon->number),
                                          [](const auto& fitted) { return fitted.number >= kFirstAttachment; }));
}

int GetAttachVolumeForMsg(const ATTACH_LIST* attachment) {
    if (attachment == nullptr) return 0;
    const int raised = GetThingRow(attachment->number).raises;
    if (raised >= 0) return attachment->value[raised];
    // A keepsake has its number in `message`, read as a signed byte: 0xFF gives -1.
    return IsKeepsake(attachment->number) ? static_cast<int8_t>(attachment->message) : 0;
}

int GetAttachIconNumber(const ATTACH_LIST& attachment) {
    return IsKeepsake(attachment.number) ? attachment.weapon : GetAttachVolumeForMsg(&attachment);
}

int GetWeaponMsgNo(const WEAPON_HAVE* weapon) {
    if (weapon == nullptr) return 0;
    return weapon->number < kFirstWeapon ? kMessageOfNothing : GetCommonItemDataSystemMsg(weapon->number);
}

int GetDispVolumeForFloat(float value) {
    const int whole = ToInt(value);
    return value > static_cast<float>(whole) ? whole + 1 : whole;
}

int CheckWeaponOptionStatus(int options) {
    // Bits 1 and 2, 3 and 4, 8 and 9, 10 and 11 exclude each other, and if both are set, both go:
    // 0xE becomes 0x8.
    for (const int pair : {0x6, 0x18, 0x300, 0xC00}) {
        if ((options & pair) == pair) options &= ~pair;
    }
    return options;
}

int GetWeaponOptions(const WEAPON_HAVE& weapon) {
    int options = weapon.options;
    for (const ATTACH_LIST& fitted : weapon.attach) {
        // The whole field is compared with kHasLearned, not a bit of it; such an attachment adds
        // no options. The pairs are checked after the merge, so an attachment can cancel an option
        // of the weapon itself.
        if (fitted.options != kHasLearned) options |= fitted.options;
    }
    return CheckWeaponOptionStatus(options);
}

int IsWeaponOptionGoodOrBad(int option) {
    static constexpr int kBad = 1 | kLessMoney | kThirstsForFights | kWearsFast;
    // `option` is a bit's number, not a mask. The range is tested first, so that the shift is
    // valid; a number out of range gives 0, as a bad option does.
    return Within(option, kWeaponOptions) && (kBad >> option & 1) == 0 ? 1 : 0;
}

int DefaultWeaponOptionSet(int weapon) {
    const WEAPON_LIST* data = GetWeaponData(weapon);
    return data ? data->options : 1;
}

void SetWeaponElementStatus(WEAPON_HAVE* weapon) {
    // Goes by the weapon's own elements, without attachments. Among equals the lowest index wins,
    // so all zeros give element 0.
    weapon->mainElement = static_cast<int8_t>(std::ranges::max_element(weapon->element) - weapon->element);
}

int EnableWeaponElemNone(int weapon) {
    if (WhoIsWeaponEquip(weapon) == kOsane) return 1;
    return HasTrait(weapon, WeaponTrait::burns) ? 2 : 0;
}

void WeaponMenuCheckElemValue(WEAPON_HAVE* weapon, const WEAPON_HAVE* effective) {
    // A reference, so that what SetWeaponElementStatus() writes to the weapon is also what the
    // lines below test and print.
    int8_t& element = weapon->mainElement;
    if (!Within(element, kElements) || effective->element[element] <= 0) element = kNoElement;
    if (element == kNoElement && EnableWeaponElemNone(weapon->number)) SetWeaponElementStatus(weapon);
    std::printf("now active elem = %d\n", element);
    if (Within(element, kElements)) std::printf("now active vol  = %d\n", effective->element[element]);
}

static ElementChoice ChooseElement(WEAPON_HAVE* weapon, const WEAPON_HAVE* effective, int element) {
    // Has to come before the test of strength: otherwise choosing the current element would just
    // set it again and never put it out.
    if (element == weapon->mainElement) {
        if (EnableWeaponElemNone(weapon->number)) return kElementMustStay;
        weapon->mainElement = kNoElement;
        return kElementChosen;
    }
    if (!Within(element, kElements) || effective->element[element] <= 0) return kElementNotThere;
    weapon->mainElement = static_cast<int8_t>(element);
    return kElementChosen;
}

ElementChoice WeaponMenuCheckEnableSetElem(WEAPON_HAVE* weapon, const WEAPON_HAVE* effective, int element) {
    const ElementChoice choice = ChooseElement(weapon, effective, element);
    const int now = weapon->mainElement;
    std::printf("now elem = %d\n", now);
    if (Within(now, kElements)) std::printf("now elem vol = %d\n", effective->element[now]);
    return choice;
}
