#include "core/TextExtensions.h"
#include "data/SkillData.h"
#include "locale/TR.h"
#include <charconv>

namespace GameMain
{
namespace
{
constexpr size_t LongestText = 64 * 1024; // bytes; longer results keep their tokens or placeholders

std::string WithoutLineEnds(std::string_view text) { return ReplaceAll(std::string(text), "[ENTER]", " "); }

// Returns the end of the token at the start of the text.
size_t FindEnd(std::string_view text, bool checkScope)
{
    int depth = 0;
    for (size_t i = 0; i < text.size(); ++i)
        if (text[i] == '<')
            ++depth;
        else if (text[i] == '>' && (--depth == 0 || !checkScope))
            return i;
    return std::string_view::npos;
}

std::string_view TrimNul(std::string_view text)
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
        const size_t end = FindEnd(text, checkScope);
        if (end == std::string_view::npos) // not a token, so there are none after it, either
        {
            result += text;
            break;
        }
        const std::string_view token = text.substr(0, end + 1);
        std::string shown(token);
        if (const size_t length = Length(token); length >= 4)
            // Removes the outer "<{" and "}>" unchecked.
            shown = TrimNul(UnpackLocalized(WithoutLineEnds(Cut(token, 2, length - 4))));
        if (result.size() + shown.size() > LongestText) // nested texts may multiply their length
        {
            result += text;
            break;
        }
        result += shown;
        text.remove_prefix(end + 1);
    }
    return WithoutLineEnds(result);
}

std::string LocalizationManager::UnpackLocalized(std::string_view packed)
{
    constexpr std::string_view Border = "}{";
    size_t end = packed.find(Border);
    std::string text = GetLocalizedStringFromKey(packed.substr(0, end));
    if (end == std::string_view::npos) return text;
    std::vector<FormatArg> args;
    while (end != std::string_view::npos)
    {
        packed.remove_prefix(end + Border.size());
        end = packed.find(Border);
        args.emplace_back(ParseSegment(ParseLocalized(packed.substr(0, end))));
    }
    size_t longest = 0;
    for (const FormatArg& arg : args)
        longest = std::max(longest, arg.Write().size());
    const auto places = size_t(std::ranges::count(text, '{'));
    return text.size() + places * longest > LongestText ? text : Format(text, args);
}

std::string LocalizationManager::ParseSegment(std::string_view segment)
{
    constexpr size_t MobBegin = 11; // "[MOB" and seven unused characters
    if (segment.starts_with("s|"))
    {
        int32_t id = 0;
        const auto read = std::from_chars(segment.begin() + 2, segment.end(), id);
        const auto* skill = read.ec == std::errc() && read.ptr == segment.end()
                                ? MetaData::SkillData::GetEntityByKeySkillData_Key_Id(id)
                                : nullptr;
        if (skill) return TR::LocalizeSkill(skill->GetNameLocalizedKey(-1));
    }
    else if (const size_t length = Length(segment); segment.starts_with("[MOB") && length > MobBegin + 1)
        return TR::LocalizeMob(Cut(segment, MobBegin, length - MobBegin - 1));
    return std::string(segment);
}

std::string LocalizationManager::GetLocalizedStringFromKey(std::string_view key)
{
    return key == "UITT_MSG_CLOSE" ? TR::LocalizeInterface("CLOSE") : WithoutLineEnds(TR::LocalizeQuest(key));
}
}
