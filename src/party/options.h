// What the player has chosen in the options. Together with the game's record the memory card keeps them.

#pragma once

// By their index in CSaveData::GetConfigData(). Each fits in a signed byte.
enum ConfigOption {
    kTownClockHidden = 2,
    kTownTimeSpeed = 3,
    kMessageSpeed = 4,
    kMonoSound = 5,
    kDepthOfField = 6,
    kVibrationOff = 7,
    kMonsterNamesHidden = 8,
    kMemberDamageHidden = 9,
    kMonsterDamageHidden = 10,
    kHealingHidden = 11,
    kGameClear = 14,
    kMiniMapMode = 15,       // a copy of the party status's
    kForgetMenuCursor = 16,  // a copy of the menu cursors'
    kLastSaveFile = 17,      // 0 to 11
    kConfigOptions = 18,
};
int Config(ConfigOption option);
// How fast people speak: letters a frame.
float SpeechSpeed();
