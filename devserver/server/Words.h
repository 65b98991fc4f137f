#pragma once
#include "text/Json.h"
#include <initializer_list>
#include <string>
#include <string_view>

namespace DevServer
{
using namespace Platform;

// What a program looks up in its player's language: the key of a quest text, and what is filled in.
std::string Token(std::string_view key, std::initializer_list<std::string> arguments = {});

// Answers of web services are shown as they come: here the tokens become texts of the language, such as "de".
std::string Translate(std::string text, const std::string& language);
Json Translate(const Json& answer, const std::string& language);
}
