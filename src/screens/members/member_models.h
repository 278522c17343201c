// A member takes over in the dungeon: which files that needs, and what becomes of them.
//
// Whoever changes the member reads the files in its own way, and hands them over here: menus in the background (below),
// the dungeon at once (dungeon/member_change.h).

#pragma once

#include <array>
#include <string>

#include "platform/reader.h"

enum MemberFile { kMemberBody, kFirstWeaponFile, kSecondWeaponFile, kFileInHand, kShotsFile, kMemberFiles };
using MemberFiles = std::array<Bytes, kMemberFiles>;

// Of a member with what he fights with. Empty: he shoots nothing.
std::string MemberFilePath(int member, int file);
void BuildMember(int member, const MemberFiles& files);
// The same without the body: what he fights with has changed.
void BuildWeapons(int member, const MemberFiles& files);

// In the background, by menus.
int CharaChangeInitToGL(Bytes buffer, int member);  // starts to load
void BtMenuLoadChara();
void CharaChangeInitToGL2();  // the voice
void BtMenuLoad2();
