#include "screens/crafts/CubeRecipes.h"
#include "core/Namespaces.h"
#include "runtime/Fields.h"
#include "runtime/Find.h"
#include <deque>
#include <fmt/format.h>
#include <map>
#include <optional>
#include <ranges>
#include <span>

namespace GameMain
{
namespace
{
struct Question
{
    uint32_t npcId;
    size_t start;
};
std::map<uint32_t, std::vector<CubeItem>> _cubeItems;
std::deque<Question> questions; // pending requests, the oldest first

auto Split(std::string_view text, char between)
{
    return text | std::views::split(between) |
           std::views::transform([](auto part) { return std::string_view(part.begin(), part.end()); });
}

std::optional<CubeMaterial> ReadMaterial(std::string_view text) // "27001,5"
{
    const size_t comma = text.find(',');
    CubeMaterial read;
    if (comma == text.npos || !ReadField(text.substr(0, comma), read.ItemId) ||
        !ReadField(text.substr(comma + 1), read.ItemCount))
        return {};
    return read;
}

std::optional<CubeItemRequirement> ReadRequirement(std::string_view text) // "27002,1&90023,1|90024,1/500"
{
    CubeItemRequirement read;
    const size_t slash = text.find('/');
    if (slash != text.npos && !ReadField(text.substr(slash + 1), read.Gold)) return {};
    for (const std::string_view piece : Split(text.substr(0, slash), '&'))
    {
        auto& list = piece.find('|') != piece.npos ? read.ComplicatedMaterials : read.Materials;
        for (const std::string_view one : Split(piece, '|'))
        {
            const auto material = ReadMaterial(one);
            if (!material) return {};
            list.push_back(*material);
        }
    }
    return read;
}
}

const std::vector<CubeItem>* CubeRecipes::Of(uint32_t npcId) { return FindIn(_cubeItems, npcId); }

std::vector<std::string> CubeRecipes::MakeRequests(uint32_t npcId)
{
    const std::vector<CubeItem>* list = Of(npcId);
    if (!list) return {"/cube r_info"};
    std::vector<std::string> commands;
    for (size_t start = 0; start < list->size(); start += BlockSize)
    {
        const auto block = std::span(*list).subspan(start, std::min(BlockSize, list->size() - start));
        if (std::ranges::all_of(block, &CubeItem::HasMaterials)) continue;
        questions.push_back({npcId, start});
        commands.push_back(fmt::format("/cube r_info {} {}", start, block.size()));
    }
    return commands;
}

void CubeRecipes::StoreList(uint32_t npcId, std::string_view result)
{
    std::vector<CubeItem>& list = _cubeItems[npcId] = {};
    for (const std::string_view entry : Split(result, '/'))
    {
        const CubeMaterial product = ReadMaterial(entry).value_or(CubeMaterial{});
        list.push_back({.ItemId = product.ItemId, .ItemCount = product.ItemCount, .Requirement = {}});
    }
}

void CubeRecipes::StoreMaterials(uint32_t requestStartIndex, std::string_view result)
{
    const auto question = std::ranges::find(questions, requestStartIndex, &Question::start);
    if (question == questions.end()) return;
    std::vector<CubeItem>& list = _cubeItems[question->npcId];
    questions.erase(questions.begin(), question + 1); // requests before this one won't be answered any more
    size_t i = requestStartIndex;
    for (const std::string_view entry : Split(result, '@'))
    {
        if (i >= list.size()) return;
        CubeItem& recipe = list[i++];
        const auto requirement = ReadRequirement(entry);
        recipe.HasMaterials = true;
        recipe.IsMakeable = requirement && recipe.ItemId;
        recipe.Requirement = requirement.value_or(CubeItemRequirement{});
    }
}

void CubeRecipes::DropPendingRequests() { questions.clear(); }
void CubeRecipes::Clear()
{
    questions.clear();
    _cubeItems.clear();
}
}
