#pragma once
#include <string>
#include <string_view>

// Turns the name of an enumerator into words: "Skill master" for ("PARTY_ROLE_SKILL_MASTER", "PARTY_ROLE_").
std::string ReadableName(std::string_view enumerator, std::string_view prefix);
