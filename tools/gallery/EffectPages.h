#pragma once
#include "runtime/Object.h"

// What burns, flies and sounds. Any effect alone: `gallery --page effect/hit/gwantong.mse`.
void RegisterEffectPages();
void ShowEffect(const std::string& address, Platform::Ref<Platform::Object> page);
void BuildEffectSheet(Platform::Ref<Platform::Object> page);
void BuildEffectSheetByNight(Platform::Ref<Platform::Object> page);
void BuildFlights(Platform::Ref<Platform::Object> page);
void BuildSounds(Platform::Ref<Platform::Object> page);
