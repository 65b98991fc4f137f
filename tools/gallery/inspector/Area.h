#pragma once
#include "ui/LiveView.h"

// Turns the name of an enumerator into words: "Skill master" for ("PARTY_ROLE_SKILL_MASTER", "PARTY_ROLE_").
std::string ReadableName(std::string_view enumerator, std::string_view prefix);

// Register the components of the inspector's areas, each of which shows one model.
void RegisterCharacterAreas();
void RegisterTalkAreas();
void RegisterPeopleAreas();
