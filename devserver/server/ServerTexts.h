#pragma once
#include "text/Json.h"
#include <initializer_list>
#include <string>
#include <string_view>

namespace DevServer
{
using namespace Platform;

// Returns a token that clients replace by a text in the player's language: the key of a quest text, and its arguments.
// Token("SAY_DUEL", {"Arven"}) is "<{SAY_DUEL}{Arven}>".
std::string Token(std::string_view key, std::initializer_list<std::string> arguments = {});

// Replaces tokens by texts of a language such as "de". Web services need this, as clients show their texts unchanged.
// Only tokens without arguments are possible; others are removed.
std::string Translate(std::string text, const std::string& language);
Json Translate(const Json& data, const std::string& language); // in all texts of the data
}
