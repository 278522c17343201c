// The fishing counter, where points become things, and the list of the largest fish.

#pragma once

#include <span>

void InitFishingExchange(std::span<const int> blocks);
int FishingExchangeLoop();  // a frame; 1: closed

void InitFishRecordView(std::span<const int> blocks);
int FishRecordViewLoop();  // a frame; 1: closed
