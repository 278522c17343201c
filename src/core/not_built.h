// Functions whose subsystem isn't there yet.

#pragma once

void ReportNotBuilt(const char* name);

// Prints the name once and gives the value on which the caller goes on:
//     int InitMenuSave(int, int, Bytes) { return NotBuilt("InitMenuSave", 0); }
template <typename T>
T NotBuilt(const char* name, T value) {
    ReportNotBuilt(name);
    return value;
}
inline void NotBuilt(const char* name) { ReportNotBuilt(name); }
