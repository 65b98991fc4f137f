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
struct MaterialRequest
{
    uint32_t npcId;
    size_t firstRecipe;
};
std::map<uint32_t, std::vector<CubeItem>> recipesByNpc;
std::deque<MaterialRequest> pendingRequests; // the oldest first

auto Split(std::string_view text, char separator)
{
    return text | std::views::split(separator) |
           std::views::transform([](auto part) { return std::string_view(part.begin(), part.end()); });
}

// Reads "ITEM,COUNT". Returns nullopt if the text is malformed.
std::optional<CubeMaterial> ReadMaterial(std::string_view text)
{
    const size_t comma = text.find(',');
    if (comma == text.npos) return {};
    CubeMaterial material;
    const bool isValid =
        ReadField(text.substr(0, comma), material.ItemId) && ReadField(text.substr(comma + 1), material.ItemCount);
    return isValid ? std::optional(material) : std::nullopt;
}

// Reads materials and gold, such as "27002,1&90023,1|90024,1/500": one 27002, one 90023 or 90024, and 500 gold. Returns
// nullopt if the text is malformed.
std::optional<CubeItemRequirement> ReadRequirement(std::string_view text)
{
    CubeItemRequirement requirement;
    const size_t slash = text.find('/');
    if (slash != text.npos && !ReadField(text.substr(slash + 1), requirement.Gold)) return {};
    for (const std::string_view part : Split(text.substr(0, slash), '&'))
    {
        const bool hasAlternatives = part.find('|') != part.npos;
        auto& materials = hasAlternatives ? requirement.ComplicatedMaterials : requirement.Materials;
        for (const std::string_view materialText : Split(part, '|'))
        {
            const std::optional<CubeMaterial> material = ReadMaterial(materialText);
            if (!material) return {};
            materials.push_back(*material);
        }
    }
    return requirement;
}
}

const std::vector<CubeItem>* CubeRecipes::Of(uint32_t npcId) { return FindIn(recipesByNpc, npcId); }

std::vector<std::string> CubeRecipes::MakeRequests(uint32_t npcId)
{
    const std::vector<CubeItem>* list = Of(npcId);
    if (!list) return {"/cube r_info"}; // requests the list first, without materials
    std::vector<std::string> commands;
    for (size_t start = 0; start < list->size(); start += BlockSize)
    {
        const auto block = std::span(*list).subspan(start, std::min(BlockSize, list->size() - start));
        if (std::ranges::all_of(block, &CubeItem::HasMaterials)) continue;
        pendingRequests.push_back({.npcId = npcId, .firstRecipe = start});
        commands.push_back(fmt::format("/cube r_info {} {}", start, block.size()));
    }
    return commands;
}

void CubeRecipes::StoreList(uint32_t npcId, std::string_view result)
{
    std::vector<CubeItem>& list = recipesByNpc[npcId] = {};
    for (const std::string_view entry : Split(result, '/'))
    {
        const CubeMaterial product = ReadMaterial(entry).value_or(CubeMaterial{});
        list.push_back({.ItemId = product.ItemId, .ItemCount = product.ItemCount, .Requirement = {}});
    }
}

void CubeRecipes::StoreMaterials(uint32_t requestStartIndex, std::string_view result)
{
    const auto request = std::ranges::find(pendingRequests, requestStartIndex, &MaterialRequest::firstRecipe);
    if (request == pendingRequests.end()) return;
    std::vector<CubeItem>& list = recipesByNpc[request->npcId];
    // Replies arrive in order, so requests before this one won't be answered any more.
    pendingRequests.erase(pendingRequests.begin(), request + 1);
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

void CubeRecipes::DropPendingRequests() { pendingRequests.clear(); }
void CubeRecipes::Clear()
{
    pendingRequests.clear();
    recipesByNpc.clear();
}
}
