#pragma once
#include "ui/LiveView.h"

// "Skill master" for ("PARTY_ROLE_SKILL_MASTER", "PARTY_ROLE_").
std::string ReadableName(std::string_view member, std::string_view prefix);

// The parts of the inspector, each of which shows one model. Makes them known to layouts.
void RegisterCharacterAreas();
void RegisterTalkAreas();
void RegisterPeopleAreas();
