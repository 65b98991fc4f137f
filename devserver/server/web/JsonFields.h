#pragma once
#include "text/Json.h"
#include <functional>
#include <string_view>

// Reads and completes JSON objects of the web services.
namespace DevServer
{
using Platform::Json;

int32_t Number(const Json& entry, std::string_view name);   // 0 if it is missing
std::string Text(const Json& entry, std::string_view name); // empty if it is missing
bool IsTrue(const Json& entry, std::string_view name);      // false if it is missing

Json::Array& Entries(Json& list); // turns anything but a list into an empty one

// Returns `entry` with the members that it lacks, taken from `defaults`: an object as JSON text.
Json Complete(std::string_view defaults, const Json& entry);
Json CompleteList(Json& list, const std::function<Json(const Json& entry)>& complete);
}
