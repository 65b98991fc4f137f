#include "core/TextExtensions.h"
#include "data/SkillData.h"
#include "locale/TR.h"
#include <charconv>

namespace GameMain
{
namespace
{
constexpr size_t MaxTextBytes = 64 * 1024; // longer results keep their tokens or placeholders

std::string WithoutLineEnds(std::string_view text) { return ReplaceAll(std::string(text), "[ENTER]", " "); }

// Returns the position of the ">" that ends the token at the start of the text.
size_t FindTokenEnd(std::string_view text, bool checkScope)
{
    int depth = 0;
    for (size_t i = 0; i < text.size(); ++i)
    {
        if (text[i] == '<') ++depth;
        if (text[i] != '>') continue;
        --depth;
        if (depth == 0 || !checkScope) return i;
    }
    return std::string_view::npos;
}

std::string_view TrimNul(std::string_view text) // removes padding, which would be displayed
{
    const size_t first = text.find_first_not_of('\0');
    return first == std::string_view::npos ? "" : text.substr(first, text.find_last_not_of('\0') + 1 - first);
}
}

std::string LocalizationManager::ParseLocalized(std::string_view text, bool checkScope)
{
    if (IsBlank(text)) return {};
    std::string result;
    while (!text.empty())
    {
        const size_t begin = std::min(text.find('<'), text.size());
        result += text.substr(0, begin);
        text.remove_prefix(begin);
        const size_t end = FindTokenEnd(text, checkScope);
        if (end == std::string_view::npos) // it never ends, so the rest stays as it is, even with tokens in it
        {
            result += text;
            break;
        }
        const std::string_view token = text.substr(0, end + 1);
        std::string translated(token);
        constexpr size_t BorderLength = 2; // of "<{" and "}>", which are removed unchecked
        if (const size_t length = Length(token); length >= 2 * BorderLength)
        {
            const std::string packed = Substring(token, BorderLength, length - 2 * BorderLength);
            translated = TrimNul(UnpackLocalized(WithoutLineEnds(packed)));
        }
        if (result.size() + translated.size() > MaxTextBytes) // nested texts may multiply their length
        {
            result += text;
            break;
        }
        result += translated;
        text.remove_prefix(end + 1);
    }
    return WithoutLineEnds(result);
}

std::string LocalizationManager::UnpackLocalized(std::string_view packed)
{
    constexpr std::string_view Separator = "}{";
    size_t end = packed.find(Separator);
    std::string text = GetLocalizedStringFromKey(packed.substr(0, end));
    if (end == std::string_view::npos) return text;
    std::vector<FormatArg> args;
    while (end != std::string_view::npos)
    {
        packed.remove_prefix(end + Separator.size());
        end = packed.find(Separator);
        args.emplace_back(ParseSegment(ParseLocalized(packed.substr(0, end))));
    }
    size_t maxArgLength = 0;
    for (const FormatArg& arg : args)
        maxArgLength = std::max(maxArgLength, arg.Write().size());
    const auto placeholderCount = size_t(std::ranges::count(text, '{'));
    return text.size() + placeholderCount * maxArgLength > MaxTextBytes ? text : Format(text, args);
}

std::string LocalizationManager::ParseSegment(std::string_view segment)
{
    if (segment.starts_with("s|"))
    {
        int32_t id = 0;
        const auto parsed = std::from_chars(segment.begin() + 2, segment.end(), id);
        const bool isNumber = parsed.ec == std::errc() && parsed.ptr == segment.end();
        const auto* skill = isNumber ? MetaData::SkillData::GetEntityByKeySkillData_Key_Id(id) : nullptr;
        constexpr int32_t LowestGrade = 0;
        return skill ? TR::LocalizeSkill(skill->GetNameLocalizedKey(LowestGrade)) : std::string(segment);
    }
    constexpr size_t MobIdBegin = 11; // after "[MOB" and seven unused characters
    const size_t length = Length(segment);
    if (segment.starts_with("[MOB") && length > MobIdBegin + 1)
        return TR::LocalizeMob(Substring(segment, MobIdBegin, length - MobIdBegin - 1)); // without the last "]"
    return std::string(segment);
}

std::string LocalizationManager::GetLocalizedStringFromKey(std::string_view key)
{
    // The only key of a server text that isn't in the table of quests.
    return key == "UITT_MSG_CLOSE" ? TR::LocalizeInterface("CLOSE") : WithoutLineEnds(TR::LocalizeQuest(key));
}
}
