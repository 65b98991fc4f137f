#pragma once
#include "runtime/Object.h"

// Pages of effects, projectiles and sounds. A single effect: `gallery --page effect/hit/gwantong.mse`.
void RegisterEffectPages();
void ShowEffect(const std::string& address, Platform::Ref<Platform::Object> page);
void BuildEffectSheet(Platform::Ref<Platform::Object> page);
void BuildEffectSheetByNight(Platform::Ref<Platform::Object> page);
void BuildFlights(Platform::Ref<Platform::Object> page);
void BuildSounds(Platform::Ref<Platform::Object> page);
