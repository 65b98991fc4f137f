#include "server/web/JsonFields.h"

namespace DevServer
{
int32_t Number(const Json& entry, std::string_view name)
{
    const Json* member = entry.Find(name);
    const auto* number = member ? member->As<int32_t>() : nullptr;
    return number ? *number : 0;
}

std::string Text(const Json& entry, std::string_view name)
{
    const Json* member = entry.Find(name);
    const auto* text = member ? member->As<std::string>() : nullptr;
    return text ? *text : "";
}

bool IsTrue(const Json& entry, std::string_view name)
{
    const Json* member = entry.Find(name);
    return member && *member == Json(true);
}

Json::Array& Entries(Json& list)
{
    if (!list.As<Json::Array>()) list = Json::Array{};
    return *list.As<Json::Array>();
}

Json Complete(std::string_view defaults, const Json& entry)
{
    Json completed = Json::Parse(defaults).value();
    if (const auto* members = entry.As<Json::Object>())
        for (const auto& [name, value] : *members)
            completed[name] = value;
    return completed;
}

Json CompleteList(Json& list, const std::function<Json(const Json& entry)>& complete)
{
    Json::Array completed;
    for (const Json& entry : Entries(list))
        completed.push_back(complete(entry));
    return completed;
}
}
