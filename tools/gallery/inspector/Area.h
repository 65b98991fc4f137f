#pragma once
#include "ui/LiveView.h"

// "Skill master" for ("PARTY_ROLE_SKILL_MASTER", "PARTY_ROLE_").
std::string ReadableName(std::string_view member, std::string_view prefix);

// These register the parts of the inspector for layouts. Each part shows one model.
void RegisterCharacterAreas();
void RegisterTalkAreas();
void RegisterPeopleAreas();
