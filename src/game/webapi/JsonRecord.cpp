#include "webapi/JsonRecord.h"
#include "text/Format.h"

namespace GameMain::API
{
bool JsonRecord::TryRead(const Json& from, bool& value)
{
    const bool* found = from.As<bool>();
    if (found) value = *found;
    return found;
}

bool JsonRecord::TryRead(const Json& from, std::string& value)
{
    const auto* found = from.As<std::string>();
    if (found) value = *found;
    return found;
}

bool JsonRecord::TryRead(const Json& from, LocalTime& value)
{
    constexpr size_t DateLength = 10;
    const auto* text = from.As<std::string>();
    if (!text || !ParseIso(*text)) return false;
    value = *ParseIso(std::string_view(*text).substr(0, text->find_first_of("Zz+-", DateLength)));
    return true;
}

std::string JsonRecord::Misfit(std::string_view name, const Json& value)
{
    return fmt::format("\"{}\" can't be {}", name, JsonTreeUtil::KindName(value));
}
}
