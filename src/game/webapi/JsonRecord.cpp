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
    const auto* text = from.As<std::string>();
    if (!text || !ParseIso(*text)) return false; // a damaged time zone is refused, too
    constexpr size_t DateLength = 10;            // "2025-03-01"; a time zone may follow
    const std::string_view withoutZone = std::string_view(*text).substr(0, text->find_first_of("Zz+-", DateLength));
    value = *ParseIso(withoutZone);
    return true;
}

std::string JsonRecord::TypeErrorText(std::string_view name, const Json& value)
{
    return fmt::format("\"{}\" can't be {}", name, JsonTreeUtil::KindName(value));
}
}
